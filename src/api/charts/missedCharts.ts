import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import type { Read } from '@/services/data/reads';

import { eventFacts } from '../events/facts';
import { getUserShifts } from '../shifts/queries';
import type { Shift } from '../shifts/shift';

/** An event at which the provider had a shift, or has one now. */
export interface MissedChartEvent {
  eventId: string;
  eventName: string;
  /** From the first to the last of the provider's shifts there. */
  startDate: string;
  endDate: string;
  timeZone: string | null;
  isActive: boolean;
}

const MAX_CURRENT = 20;
const MAX_PAST = 100;

/** The provider's events: those that run now first, then the latest. */
export const missedChartEvents = (userId: LegacyUserId): Read<MissedChartEvent[]> => ({
  name: ['shifts', userId, 'events to chart'],
  load: () => fetchMissedChartEvents(userId),
  isKept: true,
});

async function fetchMissedChartEvents(userId: LegacyUserId): Promise<MissedChartEvent[]> {
  const [current, past] = await Promise.all([
    getUserShifts(userId, 'current', MAX_CURRENT),
    getUserShifts(userId, 'past', MAX_PAST),
  ]);
  const events = [...dedupeShiftsToEvents(current, true), ...dedupeShiftsToEvents(past, false)];
  const locked = await fetchLockedEvents([...new Set(events.map(({ eventId }) => eventId))]);
  return events.filter(({ eventId }) => !locked.has(eventId));
}

/** Events whose charts are being reviewed take no new ones. If these events can't be loaded, every event is offered. */
async function fetchLockedEvents(ids: string[]): Promise<ReadonlySet<string>> {
  try {
    const events = [...(await eventFacts(ids)).values()];
    return new Set(events.flatMap(({ eventId, isLocked }) => (isLocked ? [eventId] : [])));
  } catch (error) {
    console.warn('[MissedCharts] Locked events not known:', messageOf(error));
    return new Set();
  }
}

/** One entry for each event, the latest first. */
export function dedupeShiftsToEvents(
  shifts: Pick<Shift, 'eventId' | 'eventName' | 'startDate' | 'endDate' | 'timeZone'>[],
  isActive: boolean,
): MissedChartEvent[] {
  const events = new Map<string, MissedChartEvent>();
  for (const { eventId, eventName, startDate, endDate, timeZone } of shifts) {
    if (!eventId) continue;
    const known = events.get(eventId);
    events.set(eventId, {
      eventId,
      eventName: known?.eventName ?? eventName,
      startDate: known && known.startDate < startDate ? known.startDate : startDate,
      endDate: known && known.endDate > endDate ? known.endDate : endDate,
      timeZone,
      isActive,
    });
  }
  return [...events.values()].sort((a, b) => b.endDate.localeCompare(a.endDate));
}
