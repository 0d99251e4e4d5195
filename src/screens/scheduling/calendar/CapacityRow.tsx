/*
 * Sums up in one row how far a day is closed for new work, in words and as coloured dots. It loads
 * a whole range of days around the shown one and picks that day out of it. A press leads on to the
 * caller's action, or loads again if loading failed.
 */
import {
  buildCapacitySummary,
  SHOWN_STATES,
  stateCapacity,
  type DateCapacity,
} from '@/api/scheduling/boards/capacity';
import { Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { useLoaded } from '@/contexts/data/useLoaded';
import { dateKeyInTz } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';

import { addDays } from './days';

/** So many days before and after are loaded at once, so that not every step from day to day needs a request. */
const WINDOW_DAYS = 30;

/** Which states are closed on a day or nearly full. */
export function CapacityRow({ day, onPress }: { day: Date; onPress: () => void }) {
  // The middle moves in steps of 30 days, so neighbouring days ask for the same range. Day 100
  // since 2020 gives 100 / 30 ≈ 3.3, rounded 3, so the middle is day 90 and the range 60 to 120.
  // Day 104 still shares it, and day 105 moves on to 120.
  const middle = addDays(new Date(2020, 0, 1), Math.round(daysSince2020(day) / WINDOW_DAYS) * WINDOW_DAYS);
  const [from, to] = [-WINDOW_DAYS, WINDOW_DAYS].map((days) => dateKeyInTz(addDays(middle, days)));
  const { data, failed, refresh } = useLoaded(stateCapacity(from!, to!));
  // Undefined while loading, but also for a loaded day without an entry; the subtitle tells these
  // apart by data.
  const capacity = data?.[dateKeyInTz(day)];
  return (
    <RowGroup>
      <ListRow
        icon="lock-closed-outline"
        title="Manage capacity"
        subtitle={
          data
            ? buildCapacitySummary(capacity)
            : failed
              ? 'The restrictions didn’t load. Tap to try again.'
              : 'Loading…'
        }
        right={
          <Row gap="sm">
            <CapacityDotIndicators capacity={capacity} />
            <Icon name="chevron-forward" color="iconSecondary" />
          </Row>
        }
        onPress={failed ? refresh : onPress}
      />
    </RowGroup>
  );
}

/**
 * Can be a fraction, as days with a clock change aren't 24 hours long. The rounding above absorbs
 * that.
 */
const daysSince2020 = (day: Date) => (day.getTime() - new Date(2020, 0, 1).getTime()) / (24 * 60 * 60 * 1000);

function CapacityDotIndicators({ capacity }: { capacity: DateCapacity | undefined }) {
  if (!capacity) return null;
  // One red dot for each closed state up to the limit, but a single yellow one however many states
  // are filling up.
  const closed = capacity.blockedStates.slice(0, SHOWN_STATES);
  return (
    <Row gap="xs">
      {closed.map((state) => (
        <Disc key={state} size={8} background={colors.hvRed} />
      ))}
      {capacity.fillingUpStates.length > 0 && <Disc size={8} background="#FAB515" />}
    </Row>
  );
}
