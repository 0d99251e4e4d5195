import type { LegacyUserId } from '@/lib/ids';
import { isBefore } from '@/lib/time/instants';
import { serverNow, serverTime } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';
import { fetchPendingRollover } from './rollovers';

/** The server has reminded the provider that they are still clocked in on a shift that is over. Times are ISO texts. */
export interface ShiftNudge {
  shiftBubbleId: string;
  /** The scheduled end, or until when the provider last said that they work on. */
  shiftEndIso: string;
  clockInIso: string | null;
  lastNudgedIso: string;
  eventName: string;
  eventTimeZone: string | null;
}

const MINUTE_MS = 60_000;
const QUARTER_MS = 15 * MINUTE_MS;

export async function fetchShiftNudge(providerId: LegacyUserId): Promise<ShiftNudge | null> {
  const now = serverNow();
  const { data } = await getDataClient()
    .from('shifts')
    .select('bubble_id, shift_end_date, last_extended_at, last_nudged_at, clock_in, event')
    .eq('provider', providerId)
    .is('clock_out', null)
    .not('last_nudged_at', 'is', null)
    .lt('shift_end_date', now)
    .throwOnError();
  // Providers who still have to confirm that they are on site at all are asked that first.
  const question = data.length > 0 ? await fetchPendingRollover() : null;
  const row = data.find(
    ({ bubble_id, last_extended_at, last_nudged_at }) =>
      bubble_id !== question?.next_shift_id &&
      (!last_extended_at || (isBefore(last_extended_at, now) && !isBefore(last_nudged_at, last_extended_at))),
  );
  if (!row) return null;

  const events = await eventFacts([row.event]).catch(() => null);
  const event = events?.get(row.event);
  const [end, extended] = [row.shift_end_date!, row.last_extended_at];
  return {
    shiftBubbleId: row.bubble_id,
    shiftEndIso: extended && isBefore(end, extended) ? extended : end,
    clockInIso: row.clock_in,
    lastNudgedIso: row.last_nudged_at!,
    eventName: event?.eventName ?? 'your shift',
    eventTimeZone: event?.timeZone ?? null,
  };
}

/** The latest time to finish at: when the reminder came, rounded up to a quarter of an hour. */
export function latestFinish({ lastNudgedIso }: ShiftNudge): Date {
  return roundUpTo15(new Date(lastNudgedIso));
}

export function roundUpTo15(time: Date): Date {
  return new Date(Math.ceil(time.getTime() / QUARTER_MS) * QUARTER_MS);
}

/** The picked minute. Nobody finishes before they came, nor later than the reminder allows, unless another limit is given. */
export function possibleFinish(nudge: ShiftNudge, picked: Date, latest = latestFinish(nudge)): Date {
  const minute = Math.floor(picked.getTime() / MINUTE_MS) * MINUTE_MS;
  const earliest = nudge.clockInIso ? Date.parse(nudge.clockInIso) : -Infinity;
  return new Date(Math.min(Math.max(minute, earliest), latest.getTime()));
}

/** "2h 5m ago"; nothing for what is still to come. */
export function formatElapsed(time: Date, now = serverTime()): string {
  const minutes = Math.floor((now - time.getTime()) / MINUTE_MS);
  if (minutes < 0) return '';
  const [hours, rest] = [Math.floor(minutes / 60), minutes % 60];
  return `${[hours > 0 && `${hours}h`, (rest > 0 || hours === 0) && `${rest}m`].filter(Boolean).join(' ')} ago`;
}
