/*
 * Turns four numbers about a week into labelled figures, formatting the time and giving the two
 * review states their usual colours.
 */
import { formatDuration } from '@/api/timesheets/duration';
import { FiguresBar } from '@/components/timesheets/FiguresBar';
import { APPROVED_COLOR, PENDING_COLOR } from '@/components/timesheets/statusLooks';

interface KpiBarProps {
  pending: number;
  approved: number;
  providers: number;
  /**
   * In seconds. `formatDuration` makes the text, so callers pass the plain sum and don't round or
   * format it first.
   */
  totalSeconds: number;
}

/** How far the review of the week has come. */
export function KpiBar({ pending, approved, providers, totalSeconds }: KpiBarProps) {
  return (
    <FiguresBar
      figures={[
        { label: 'Pending', value: pending, color: PENDING_COLOR },
        { label: 'Approved', value: approved, color: APPROVED_COLOR },
        { label: 'Providers', value: providers },
        { label: 'Hours', value: formatDuration(totalSeconds) },
      ]}
    />
  );
}
