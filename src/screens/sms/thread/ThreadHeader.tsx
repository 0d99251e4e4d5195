/*
 * Draws the bar above a text conversation: back button, contact with number and channel, state
 * marks, and a button for more actions. It holds no state and passes each press to its caller. The
 * contact block becomes pressable, with a pencil beside the name, only when `onName` is given.
 */
import type { SmsContact } from '@/api/texting/contacts';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { ConversationBar } from '@/components/conversation/ConversationBar';
import { PhonePicture } from '@/components/texting/PhonePicture';
import { nameOfPhone } from '@/components/texting/texts';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';

interface ThreadHeaderProps {
  phone: string;
  /** Null for an unknown number, undefined as long as nothing has loaded. */
  contact: SmsContact | null | undefined;
  /**
   * Without a leading '#', which is added on display: 'ops' shows as '#ops'.
   */
  channel: string;
  /**
   * Independent of `isSnoozed`; if both are true, both marks show.
   */
  isResolved: boolean;
  isSnoozed: boolean;
  onBack: () => void;
  /** Names the contact. Missing if the number can't be named. */
  onName?: () => void;
  onActions: () => void;
}

/** Shows the contact, the channel, and whether the conversation is resolved or snoozed. */
export function ThreadHeader({
  phone,
  contact,
  channel,
  onBack,
  onName,
  onActions,
  isResolved,
  isSnoozed,
}: ThreadHeaderProps) {
  // Worked out for null and undefined contacts too, and used for the picture, the heading and the
  // label of the naming button.
  const name = nameOfPhone(phone, contact);
  // Built once, because the same content goes into either a pressable or a plain column below. The
  // number gets its own line only if the contact has a display name.
  const title = (
    <Row gap="sm">
      <PhonePicture name={name} contact={contact} size={36} />
      <Column fill gap={2}>
        <Row gap={6}>
          <Text
            shrink
            size="action"
            weight="semiBold"
            numberOfLines={1}
            heading={1}
            maxFontSizeMultiplier={1.5}
          >
            {name}
          </Text>
          {onName && <Icon name="pencil" size={14} color="textQuiet" />}
        </Row>
        <Row wrap gap={6}>
          {contact?.displayName && (
            <Text size="caption" color="textQuiet" maxFontSizeMultiplier={1.5}>
              {formatPhoneNumber(phone)}
            </Text>
          )}
          <Text size="caption" weight="semiBold" color="textSecondary" maxFontSizeMultiplier={1.5}>
            {`#${channel}`}
          </Text>
          {contact?.isCandidate && <Badge label="Candidate" tone="warning" />}
        </Row>
      </Column>
    </Row>
  );
  // Both wrappers fill the free width, so the marks and the actions button stay at the right edge
  // whether or not the contact can be named.
  return (
    <ConversationBar>
      <IconButton icon="arrow-back" label="Back" color="textPrimary" onPress={onBack} />
      {onName ? (
        <Touchable accessibilityLabel={`Name ${name}`} onPress={onName} style={{ flex: 1 }}>
          {title}
        </Touchable>
      ) : (
        <Column fill>{title}</Column>
      )}
      {/* A screen reader reads out these marks when a colleague sets them. */}
      <Row gap={6} aria-live="polite">
        {isResolved && <Mark icon="checkmark-circle" color="success" says="Resolved" />}
        {isSnoozed && <Mark icon="time" color="alert" says="Snoozed" />}
      </Row>
      <IconButton icon="ellipsis-vertical" label="Conversation actions" onPress={onActions} />
    </ConversationBar>
  );
}

/**
 * The unions allow just the icons and colors of the two marks above; another mark means widening
 * them.
 */
interface MarkProps {
  icon: 'checkmark-circle' | 'time';
  color: 'success' | 'alert';
  says: string;
}

/**
 * Grouped as a single accessible image, so that `says` is read out in place of the icon.
 */
function Mark({ icon, color, says }: MarkProps) {
  return (
    <Row accessible accessibilityRole="image" accessibilityLabel={says}>
      <Icon name={icon} size={16} color={color} />
    </Row>
  );
}
