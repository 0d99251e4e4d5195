/*
 * Draws a provider's timesheets as a card, or just a slice of that card when a long list is cut
 * into pieces. `rowsOf` first puts all entries in order by day, and `piece` then selects a range
 * of those rows. The piece with the first row carries the heading, and the one that reaches the
 * last row carries the buttons for all pending entries. In bulk mode a press on a row toggles its
 * selection instead of opening it, and the buttons at the end disappear.
 */
import { Fragment } from 'react';

import { formatDuration, secondsOf } from '@/api/timesheets/duration';
import type { ProviderSummary } from '@/api/timesheets/providers';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Icon, type IconName } from '@/components/basics/Icon';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { entryDay } from '@/components/timesheets/entryTexts';
import { CardLine } from '@/components/lists/CardLine';
import { ProviderHeading } from '@/components/timesheets/ProviderHeading';
import { PENDING_COLOR, REVIEWED_COLOR } from '@/components/timesheets/statusLooks';
import { onceFor } from '@/lib/state/onceFor';
import { colors } from '@/theme/tokens';

import { pendingOf } from './reviewQueue';
import { EntryRow } from './EntryRow';

interface ProviderCardProps {
  provider: ProviderSummary;
  entries: readonly Timesheet[];
  totalSeconds: number;
  /** Whether the reviewer is selecting timesheets. */
  bulkMode?: boolean;
  /**
   * If this is left out in bulk mode, all rows count as not selected. They still get false and not
   * undefined, since undefined would make `EntryRow` leave its selecting mode.
   */
  selectedIds?: ReadonlySet<string>;
  /**
   * Takes the place of `onEntryPress` in bulk mode. Without it, a press in that mode does nothing.
   */
  onToggleSelect?: (entryId: string) => void;
  onEntryPress: (entry: Timesheet) => void;
  onApprove: (entry: Timesheet) => void;
  onReject: (entry: Timesheet) => void;
  /**
   * Gets no entries, so the caller has to know which group this card shows.
   */
  onApproveAll: () => void;
  onRejectAll: () => void;
  /** The part of the entries to show in a long list: the index of the first one, and how many. */
  piece?: { first: number; count: number };
}

/**
 * The default piece. With an infinite count it is both the first and the last piece, so heading
 * and buttons land on the same card.
 */
const WHOLE = { first: 0, count: Infinity };

/** A provider's timesheets of a week, with buttons to approve or reject them. */
export function ProviderCard({
  provider,
  entries,
  totalSeconds,
  bulkMode = false,
  selectedIds,
  onToggleSelect,
  onEntryPress,
  onApprove,
  onReject,
  onApproveAll,
  onRejectAll,
  piece = WHOLE,
}: ProviderCardProps) {
  // Counted over all entries and not just this piece, so the heading and the approve button speak
  // for the whole provider.
  const pending = pendingOf(entries);
  // The indexes in `piece` count in this grouped order. It differs from `entries` if the entries
  // of one day aren't next to each other.
  const rows = rowsOf(entries);
  const isFirst = piece.first === 0;
  // The count may run past the end. With 7 rows, a piece with first 5 and count 5 reaches 10, so
  // it is the last one, and the slice gives the 2 remaining rows.
  const isLast = piece.first + piece.count >= rows.length;
  return (
    <CardLine isPiece isFirst={isFirst} isLast={isLast}>
      {isFirst && (
        <ProviderHeading
          provider={provider}
          entryCount={entries.length}
          totalSeconds={totalSeconds}
          state={<State pending={pending.length} />}
        />
      )}
      {rows.slice(piece.first, piece.first + piece.count).map(({ entry, day }) => (
        <Fragment key={entry.id}>
          {day && <DayHeading day={day} />}
          <EntryRow
            entry={entry}
            isSelected={bulkMode ? (selectedIds?.has(entry.id) ?? false) : undefined}
            onPress={() => (bulkMode ? onToggleSelect?.(entry.id) : onEntryPress(entry))}
            onApprove={() => onApprove(entry)}
            onReject={() => onReject(entry)}
          />
        </Fragment>
      ))}
      {isLast && !bulkMode && pending.length > 0 && (
        <Row wrap gap="sm" pad={12} align="stretch">
          <ForAll icon="close-circle-outline" label="Reject all" onPress={onRejectAll} />
          <ForAll
            isMain
            icon="checkmark-circle"
            label={`Approve ${pending.length} · ${formatDuration(secondsOf(pending))}`}
            onPress={onApproveAll}
          />
        </Row>
      )}
    </CardLine>
  );
}

interface ForAllProps {
  icon: IconName;
  label: string;
  /**
   * The main button is filled and grows twice as fast as the other: of 90 spare points it takes 60
   * and the other 30.
   */
  isMain?: boolean;
  onPress: () => void;
}

/** A button for all of the provider's pending timesheets. Two of them fit beside each other on a phone. */
function ForAll({ icon, label, isMain = false, onPress }: ForAllProps) {
  const ink = isMain ? colors.white : 'textPrimary';
  return (
    <Touchable
      accessibilityLabel={label}
      onPress={onPress}
      style={{ flexGrow: isMain ? 2 : 1, flexShrink: 1 }}
    >
      <Row
        gap="xs"
        padX="sm"
        justify="center"
        radius="md"
        background={isMain ? colors.hvRed : 'card'}
        border={isMain ? colors.hvRed : true}
        style={{ minHeight: 56 }}
      >
        <Icon name={icon} color={ink} />
        <Text shrink size="label" weight="semiBold" color={ink} align="center">
          {label}
        </Text>
      </Row>
    </Touchable>
  );
}

/**
 * Gets a count and not the entries. At 0 it says "reviewed", whether the entries were approved or
 * rejected.
 */
function State({ pending }: { pending: number }) {
  const color = useStatusInk(pending > 0 ? PENDING_COLOR : REVIEWED_COLOR);
  return (
    <Text size="note" weight="semiBold" color={color}>
      {pending > 0 ? `${pending} pending` : 'reviewed'}
    </Text>
  );
}

const DayHeading = ({ day }: { day: string }) => (
  <>
    <Divider inset={0} />
    <Column padX={12} style={{ paddingTop: 8 }}>
      <SectionTitle title={day} />
    </Column>
  </>
);

/** The entries grouped by day. The first one of each day has a heading. All pieces of a card share this list. */
const rowsOf = onceFor((entries: readonly Timesheet[]): { entry: Timesheet; day?: string }[] => {
  // A Map keeps the order in which its keys were added, so the days appear in the order of their
  // first entries and no sorting takes place.
  const days = new Map<string, Timesheet[]>();
  for (const entry of entries) {
    // The fallback is applied after the capitals, so entries without a day share one group headed
    // "Unknown".
    const day = entryDay(entry).toUpperCase() || 'Unknown';
    days.set(day, [...(days.get(day) ?? []), entry]);
  }
  // Entries A on Monday, B on Tuesday and C on Monday become A with a heading, C without one, then
  // B with a heading. A piece that starts at C therefore shows no day heading.
  return [...days].flatMap(([day, ofDay]) =>
    ofDay.map((entry, index) => (index === 0 ? { entry, day } : { entry })),
  );
});
