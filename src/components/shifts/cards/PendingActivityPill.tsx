import { Pill } from '../Pill';

import { countOf } from './shiftFacts';

interface PendingActivityPillProps {
  kind: 'interest' | 'trade';
  count: number | null | undefined;
}

/** How many wait for a scheduler's answer about a shift. */
export function PendingActivityPill({ kind, count }: PendingActivityPillProps) {
  if (!count || count < 0) return null;
  return kind === 'interest' ? (
    <Pill icon="people" label={`${count} interested`} color="alert" />
  ) : (
    <Pill icon="swap-horizontal" label={countOf(count, 'trade')} color="alert" />
  );
}
