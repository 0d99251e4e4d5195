/*
 * Shows a provider's timesheets as one card whose heading opens and closes the list of entries.
 * The entries are boiled down to one count with a label for each status, and the same counts feed
 * both the badges and the text for screen readers. The card's single piece of state decides
 * whether the entries are mounted at all, and the arrow in the heading turns to follow it.
 */
import { useEffect, useState } from 'react';
import { Animated, LayoutAnimation } from 'react-native';

import { formatDuration } from '@/api/timesheets/duration';
import type { ProviderSummary } from '@/api/timesheets/providers';
import type { TimesheetStatus } from '@/api/timesheets/status';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { Badge } from '@/components/basics/Badge';

import { Column, Row } from '../basics/Box';
import { Divider } from '../basics/Divider';
import { Icon } from '../basics/Icon';
import { Touchable } from '../basics/Touchable';
import { EntryCard } from './EntryCard';
import { countEntries, ProviderHeading } from './ProviderHeading';
import { statusLookOf } from './statusLooks';

interface ProviderStackCardProps {
  provider: ProviderSummary;
  entries: readonly Timesheet[];
  /**
   * Shown as it is given; it isn't added up from the entries here.
   */
  totalSeconds: number;
  initialExpanded?: boolean;
  onEntryPress: (entry: Timesheet) => void;
}

/** A provider's entries behind one row that opens them. */
export function ProviderStackCard({
  provider,
  entries,
  totalSeconds,
  initialExpanded = false,
  onEntryPress,
}: ProviderStackCardProps) {
  // initialExpanded counts only at the first render. A later change of it neither opens nor closes
  // the card.
  const [isOpen, setOpen] = useState(initialExpanded);
  const counts = countStatuses(entries);
  const facts = [provider.name, countEntries(entries.length), formatDuration(totalSeconds)].join(', ');

  function toggle() {
    // This animates the layout change that comes next, so it has to be set up before the state
    // changes.
    LayoutAnimation.configureNext(LayoutAnimation.Presets.easeInEaseOut);
    setOpen(!isOpen);
  }

  return (
    <Column background="card" border radius="md" style={{ overflow: 'hidden' }}>
      <Touchable
        accessibilityLabel={`${facts}. ${counts.map(({ text }) => text).join(', ')}`}
        aria-expanded={isOpen}
        onPress={toggle}
      >
        <ProviderHeading
          provider={provider}
          entryCount={entries.length}
          totalSeconds={totalSeconds}
          accessory={<Chevron isOpen={isOpen} />}
        >
          {counts.length > 0 && (
            <Row wrap gap="xs">
              {counts.map(({ text, color }) => (
                <Badge key={text} label={text} tone={color} icon="ellipse" />
              ))}
            </Row>
          )}
        </ProviderHeading>
      </Touchable>
      {isOpen &&
        entries.map((entry) => (
          <Column key={entry.id} style={{ paddingLeft: 12 }}>
            <Divider inset={0} />
            <EntryCard flat entry={entry} onPress={() => onEntryPress(entry)} />
          </Column>
        ))}
    </Column>
  );
}

/**
 * Typed as plain strings so that indexOf takes any status, while satisfies still checks each entry
 * against TimesheetStatus.
 */
const STATUS_ORDER: readonly string[] = [
  'In Progress',
  'Pending',
  'Ready to Submit',
  'Submitted',
  'Rejected',
  'Approved',
  'Exported for Payout',
  'Discarded',
] satisfies TimesheetStatus[];

function countStatuses(entries: readonly Timesheet[]) {
  // Holds each status once. Without entries there are no counts, and the heading then gets no row
  // of badges.
  const present = new Set(entries.map(({ status }) => status));
  // For a status that isn't listed, indexOf gives -1, which >>> 0 turns into 4294967295. It so
  // comes after Discarded at 7, not before In Progress at 0.
  const rankOf = (status: string) => STATUS_ORDER.indexOf(status) >>> 0;
  return [...present]
    .sort((a, b) => rankOf(a) - rankOf(b))
    .map((status) => {
      const { label, color } = statusLookOf(status);
      const count = entries.filter((entry) => entry.status === status).length;
      return { text: `${count} ${label}`, color };
    });
}

function Chevron({ isOpen }: { isOpen: boolean }) {
  // Made once, with the state of the first render, so a card that begins open has its arrow turned
  // from the start.
  const [turn] = useState(() => new Animated.Value(Number(isOpen)));
  useEffect(() => {
    Animated.timing(turn, { toValue: Number(isOpen), duration: 200, useNativeDriver: true }).start();
  }, [turn, isOpen]);
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '90deg'] });
  return (
    <Animated.View style={{ transform: [{ rotate }] }}>
      <Icon name="chevron-forward" color="textQuiet" />
    </Animated.View>
  );
}
