/*
 * Draws one timesheet as a pressable row, with either Reject and Approve buttons or a status badge
 * beside it. `EntryRow` works out whether the entry is pending and whether the reviewer is
 * selecting, and those two answers decide which controls appear and whether a press is accepted.
 * `Facts` gets the finished title and pending state and adds the lines of text that apply to the
 * entry. No state is kept here and the entry isn't changed: presses go out through the callbacks,
 * and the parent decides what they do.
 */
import { formatDuration } from '@/api/timesheets/duration';
import { isPendingStatus } from '@/api/timesheets/status';
import { parseRejectionReason, type Timesheet } from '@/api/timesheets/timesheet';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { type ColorValue, useColor, useStatusInk } from '@/components/basics/useColor';
import { EntryIcon } from '@/components/timesheets/EntryIcon';
import { entryHint, entryTimes, entryTitle, firstLine } from '@/components/timesheets/entryTexts';
import { FlagChips, StatusBadge } from '@/components/timesheets/StatusBadge';
import { PENDING_COLOR, statusLookOf } from '@/components/timesheets/statusLooks';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { Dot } from '@/components/timesheets/WeekStrip';
import { tint } from '@/theme/tint';
import { colors, radii } from '@/theme/tokens';

import { writtenAbout } from './reviewQueue';

interface EntryRowProps {
  entry: Timesheet;
  /** Whether the entry is selected. Undefined while the reviewer isn't selecting entries. */
  isSelected?: boolean;
  /**
   * Called for a press on the row's text in both modes. The parent decides whether that opens the
   * entry or toggles its selection.
   */
  onPress: () => void;
  /**
   * Reachable only while the entry is pending and the reviewer isn't selecting, as the buttons
   * aren't drawn otherwise. The same holds for `onReject`.
   */
  onApprove: () => void;
  onReject: () => void;
}

/** One entry on the card of its provider, with the decision beside it. */
export function EntryRow({ entry, isSelected, onPress, onApprove, onReject }: EntryRowProps) {
  const textRoom = useTextRoom(150);
  const isPending = isPendingStatus(entry.status);
  // Tested against undefined and not for truth, because false also means selecting. False gives
  // "not selected" and an empty check box, while undefined gives "view detail" and the decision
  // buttons.
  const isSelecting = isSelected !== undefined;
  const title = titleOf(entry);
  const state = isSelecting ? (isSelected ? 'selected' : 'not selected') : 'view detail';
  // Tints the whole row whatever the status is. The same flag is also in `SHOWN_FLAGS`.
  const isOverride = entry.flags.includes('admin_override');
  return (
    <Row
      testID={entry.id}
      wrap
      gap="xs"
      padX={12}
      padY="xs"
      background={isOverride ? tint(colors.destructive, '0E') : undefined}
    >
      <Touchable
        accessibilityLabel={`${title} ${state}`}
        accessibilityHint={entryHint(entry)}
        disabled={isSelecting && !isPending}
        disabledOpacity={1}
        pressedOpacity={isPending ? 0.75 : 0.5}
        onPress={onPress}
        style={textRoom}
      >
        <Row gap={10} align="start" padY="xs">
          {isSelecting && isPending && <CheckBox isChecked={isSelected} />}
          <Column style={!isPending && { opacity: 0.55 }}>
            <EntryIcon entry={entry} />
          </Column>
          <Facts entry={entry} title={title} isPending={isPending} />
        </Row>
      </Touchable>
      {!isSelecting &&
        (isPending ? (
          <Row gap="sm" style={{ marginLeft: 'auto' }}>
            <Decision icon="close" label="Reject" onPress={onReject} />
            <Decision icon="checkmark" label="Approve" isMain onPress={onApprove} />
          </Row>
        ) : (
          <StatusBadge status={entry.status} />
        ))}
    </Row>
  );
}

interface FactsProps {
  entry: Timesheet;
  /**
   * Worked out by `EntryRow`, which needs the same text for the accessibility label.
   */
  title: string;
  isPending: boolean;
}

/**
 * Collects the optional lines first and then draws those that have text. Null or an empty string
 * leaves a line out, so the height of a row depends on its entry.
 */
function Facts({ entry, title, isPending }: FactsProps) {
  const { type, eventName, venueName, task, status, flags, questions } = entry;
  const place = type === 'shift' ? venueName : null;
  // The task gets its own line only if the event name has taken the title. A shift without an
  // event name is titled by `entryTitle` and has no role line.
  const role = type === 'shift' && eventName ? firstLine(task) : null;
  // Asked for on every entry, though only the rejection line uses it, because a hook can't be
  // called conditionally.
  const rejected = useStatusInk(statusLookOf('Rejected').color);
  // The reason for a rejection is kept inside the notes, so it has to be parsed out of them. Other
  // statuses skip this, and their notes aren't taken for a reason.
  const reason = status === 'Rejected' ? parseRejectionReason(entry.notes) : null;
  // An empty string means there is nothing to show, which is why the line below is tested against
  // '' and not against null.
  const written = isPending ? writtenAbout(entry) : '';
  return (
    <Column fill gap={2}>
      <Row gap={6} align="start">
        <Row wrap gap={6} style={{ flexShrink: 1 }}>
          <Text
            shrink
            weight="semiBold"
            color={isPending ? 'textPrimary' : 'textSecondary'}
            numberOfLines={2}
          >
            {title}
          </Text>
          <FlagChips flags={flags} only={SHOWN_FLAGS} />
          {entry.contractorDivision === 'Ostrel Safety' && <Badge label="Ostrel" tone="#7dd3fc" />}
        </Row>
        <Column center style={{ minHeight: 20 }}>
          <Dot color={isPending ? PENDING_COLOR : statusLookOf(status).color} />
        </Column>
      </Row>
      {[place, role].map((line) => (line ? <Line key={line} text={line} /> : null))}
      {reason && <Line text={reason} color={rejected} lines={3} />}
      {written !== '' && <Line text={written} color="textPrimary" lines={8} />}
      {isPending && questions.length > 0 && <Line text={questions.join('\n')} color="alert" lines={8} />}
      <Row wrap style={{ columnGap: 8 }}>
        <Text size="note" color="textQuiet">
          {entryTimes(entry)}
        </Text>
        <Text size="note" weight="bold">
          {formatDuration(entry.durationSeconds)}
        </Text>
      </Row>
    </Column>
  );
}

/**
 * Limits the chips in the row to these flags. It stands below `Facts` but is read only when that
 * draws, after the module has been set up.
 */
const SHOWN_FLAGS = ['missed', 'admin_override'];

/**
 * An empty event name falls through to `entryTitle`, as does an entry that isn't a shift. A shift
 * with the event name "Gala" is titled "Gala".
 */
function titleOf(entry: Timesheet): string {
  return (entry.type === 'shift' && entry.eventName) || entryTitle(entry);
}

interface LineProps {
  text: string;
  color?: ColorValue;
  /**
   * Text beyond this many lines is cut off. Place and role keep the default of 1, a rejection
   * reason gets 3, and written texts and questions get 8.
   */
  lines?: number;
}

const Line = ({ text, color = 'textQuiet', lines = 1 }: LineProps) => (
  <Text size="note" color={color} numberOfLines={lines}>
    {text}
  </Text>
);

interface DecisionProps {
  icon: IconName;
  label: string;
  isMain?: boolean;
  onPress: () => void;
}

/**
 * Shows just the icon. The label reaches screen readers only, so it has to name the action by
 * itself.
 */
function Decision({ icon, label, isMain = false, onPress }: DecisionProps) {
  const plain = useColor('card');
  const borderColor = useColor('inputBorder');
  return (
    <Touchable
      accessibilityLabel={label}
      hitSlop={4}
      onPress={onPress}
      style={[
        { alignItems: 'center', borderRadius: radii.sm },
        isMain ? { backgroundColor: colors.hvRed } : { backgroundColor: plain, borderWidth: 1, borderColor },
      ]}
    >
      <Icon name={icon} size={22} color={isMain ? colors.white : 'textPrimary'} />
    </Touchable>
  );
}

/**
 * Has no press handler of its own: it sits inside the row's `Touchable`, whose `onPress` does the
 * toggling.
 */
const CheckBox = ({ isChecked }: { isChecked: boolean }) => (
  <Icon
    name={isChecked ? 'checkbox' : 'square-outline'}
    size={24}
    color={isChecked ? colors.hvRed : 'textMuted'}
  />
);
