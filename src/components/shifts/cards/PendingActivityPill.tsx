import { Badge } from '@/components/basics/Badge';
import { countOf } from '@/lib/text/countOf';

interface PendingActivityPillProps {
  kind: 'interest' | 'trade';
  count: number | null | undefined;
}

/** How many people wait for a scheduler's answer about a shift. */
export function PendingActivityPill({ kind, count }: PendingActivityPillProps) {
  if (!count || count < 0) return null;
  return kind === 'interest' ? (
    <Badge icon="people" label={`${count} interested`} tone="alert" />
  ) : (
    <Badge icon="swap-horizontal" label={countOf(count, 'trade')} tone="alert" />
  );
}
