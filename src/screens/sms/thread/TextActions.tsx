/*
 * Shows a bottom sheet of things to do with one text message, and keeps track of which of its
 * views is open. A non-null `log` opens the sheet and mounts the stateful part; a null one
 * unmounts it, so the next opening starts again at the main list. From there the user copies,
 * forwards, or goes on to the channel list or the readers, and both of these lead back. Copying
 * and forwarding close the sheet at once, whereas a move closes it only after the caller reports
 * success.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';

import type { SmsChannelSummary } from '@/api/texting/channels';
import type { CommunicationLog } from '@/api/texting/logs';
import { Avatar } from '@/components/basics/Avatar';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { useServerNow } from '@/contexts/data/useServerNow';
import { withCount } from '@/lib/text/countOf';
import { shorten } from '@/lib/text/shorten';
import { formatDay } from '@/lib/time/days';
import { dayHeading } from '@/lib/time/dayHeading';
import { formatDateTime24Full, formatTime24 } from '@/lib/time/time24';

/**
 * The most letters of a body that `previewOf` asks `shorten` to keep. The frame also cuts its text
 * to two lines.
 */
const PREVIEW = 80;

interface TextActionsProps {
  /** The text whose actions show. Null while the sheet is closed. */
  log: CommunicationLog | null;
  /** How many automatic messages after this text would be moved with it. */
  movedWith: number;
  /** The channels to which the text can be moved. */
  channels: SmsChannelSummary[];
  /**
   * Resolves to true if the text was moved. On false the sheet stays open, so that another channel
   * can be tried.
   */
  onMove: (tag: string) => Promise<boolean>;
  onCopy: (text: string) => void;
  onForward: (text: string) => void;
  onClose: () => void;
}

/** What the user can do with a text. */
export function TextActions({ log, onClose, ...actions }: TextActionsProps) {
  return (
    <RisingSheet visible={log !== null} onClose={onClose}>
      {log && <OpenActions log={log} onClose={onClose} {...actions} />}
    </RisingSheet>
  );
}

/**
 * Only 'main' is shown without a way back; the other two return to it.
 */
type View = 'main' | 'move' | 'readers';

/**
 * Takes a `log` that is never null, because the parent mounts it only when there is one. Changing
 * from one log straight to another, without null in between, would keep the current view.
 */
function OpenActions({
  log,
  movedWith,
  channels,
  onMove,
  onCopy,
  onForward,
  onClose,
}: TextActionsProps & { log: CommunicationLog }) {
  const [view, setView] = useState<View>('main');
  // Disables all channels while a move runs, so that a second tap can't start another move.
  const [isMoving, setMoving] = useState(false);
  const { body, readers, direction, createdAt } = log;
  const now = useServerNow();
  // A body of spaces alone counts as empty, which hides copying and forwarding.
  const hasText = body.trim() !== '';
  // Builds a press handler that closes the sheet first and then passes on the whole body, not the
  // shortened preview.
  const then = (act: (text: string) => void) => () => {
    onClose();
    act(body);
  };
  async function move(tag: string) {
    setMoving(true);
    const isMoved = await onMove(tag);
    setMoving(false);
    if (isMoved) onClose();
  }

  if (view === 'readers') {
    return (
      <Frame title="Read by" text={hasText ? body : ''} onBack={() => setView('main')}>
        {readers.length === 0 && <Text color="textQuiet">No one has read this message yet</Text>}
        {readers.map(({ userId, displayName, avatarUrl, readAt }) => (
          <Row key={userId} gap={12} padY="sm">
            <Avatar name={displayName} photo={avatarUrl} size={36} />
            <Text fill weight="medium">
              {displayName}
            </Text>
            <Text size="note" color="textQuiet">
              {formatRead(readAt, now)}
            </Text>
          </Row>
        ))}
      </Frame>
    );
  }
  if (view === 'move') {
    // With `movedWith` at 2 this adds " (+2 related)"; at 0 it adds nothing. It is joined on after
    // the preview has been shortened, so `shorten` can't cut it off.
    const related = movedWith > 0 ? ` (+${movedWith} related)` : '';
    return (
      <Frame title="Move to Channel" text={previewOf(log) + related} onBack={() => setView('main')}>
        {channels.map(({ tag, label }) => (
          <Action
            key={tag}
            icon="folder-outline"
            label={label}
            disabled={isMoving}
            onPress={() => void move(tag)}
          />
        ))}
      </Frame>
    );
  }
  return (
    <Frame text={previewOf(log)}>
      {hasText && <Action icon="copy-outline" label="Copy Message" onPress={then(onCopy)} />}
      {hasText && <Action icon="arrow-redo-outline" label="Forward via SMS" onPress={then(onForward)} />}
      {channels.length > 0 && (
        <Action icon="folder-outline" label="Move to Channel" onPress={() => setView('move')} />
      )}
      {direction === 'inbound' && (
        <Action
          icon="eye-outline"
          label={withCount('Read by', readers.length)}
          onPress={() => setView('readers')}
        />
      )}
      <Row gap="md" padY="sm">
        <Icon name="time-outline" color="iconSecondary" />
        <Text color="textSecondary">{formatDateTime24Full(createdAt)}</Text>
      </Row>
    </Frame>
  );
}

interface FrameProps {
  title?: string;
  text: string;
  onBack?: () => void;
  children: React.ReactNode;
}

/**
 * Leaves out the heading when `onBack` is missing, even if a title is given, and leaves out the
 * text line when `text` is empty.
 */
function Frame({ title, text, onBack, children }: FrameProps) {
  return (
    <ScrollView style={{ flexShrink: 1 }}>
      <Column pad="md" gap="xs">
        {onBack && (
          <Touchable accessibilityLabel="Back to all actions" onPress={onBack}>
            <Row gap="sm">
              <Icon name="chevron-back" />
              <Text size="heading" weight="semiBold" heading={2}>
                {title}
              </Text>
            </Row>
          </Touchable>
        )}
        {text !== '' && (
          <Text color="textSecondary" numberOfLines={2}>
            {text}
          </Text>
        )}
        {children}
      </Column>
    </ScrollView>
  );
}

interface ActionProps {
  icon: IconName;
  label: string;
  disabled?: boolean;
  onPress: () => void;
}

function Action({ icon, label, disabled, onPress }: ActionProps) {
  return (
    <Touchable disabled={disabled} onPress={onPress} style={{ minHeight: 52 }}>
      <Row gap="md">
        <Icon name={icon} size={24} />
        <Text fill size="action">
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}

/**
 * Stands in for a blank body: '(attachment)' if there is at least one media file, otherwise
 * '(message)'.
 */
function previewOf({ body, media }: CommunicationLog): string {
  if (body.trim() === '') return media.length > 0 ? '(attachment)' : '(message)';
  return shorten(body, PREVIEW);
}

/**
 * Compares with the server's time passed in as `now`. Only the heading 'Today' is kept; for any
 * other day, yesterday included, the date from `formatDay` is used.
 */
function formatRead(instant: string, now: number): string {
  const day = dayHeading(instant, undefined, now) === 'Today' ? 'Today' : formatDay(instant, 'Jan 5');
  return `${day} at ${formatTime24(instant)}`;
}
