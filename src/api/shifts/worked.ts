import type { Shift } from './shift';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
/** Within this time after the schedule, nobody counts as late or extended. */
const LEEWAY_MS = MINUTE_MS;

/** "3h 5m left" until the scheduled end, and "12m over" from then on. */
export function formatTimeRemaining(ms: number): string {
  const hours = Math.floor(Math.abs(ms) / HOUR_MS);
  const minutes = Math.floor((Math.abs(ms) % HOUR_MS) / MINUTE_MS);
  return `${hours > 0 ? `${hours}h ` : ''}${minutes}m ${ms > 0 ? 'left' : 'over'}`;
}

/** "8h 30m", or null where the schedule can't be read. */
export function formatScheduledLength({ startDate, endDate }: Pick<Shift, 'startDate' | 'endDate'>) {
  const ms = Date.parse(endDate) - Date.parse(startDate);
  if (!(ms >= 0)) return null;
  return `${Math.floor(ms / HOUR_MS)}h ${Math.floor((ms % HOUR_MS) / MINUTE_MS)}m`;
}

/** Whether somebody clocked in after the scheduled start, or out after the scheduled end. */
export function isPastSchedule(clocked: string | undefined, scheduled: string): boolean {
  return Boolean(clocked) && Date.parse(clocked!) - Date.parse(scheduled) > LEEWAY_MS;
}
