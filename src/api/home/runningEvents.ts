import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** An event that runs now. */
export interface SodEvent {
  /** The key by which other records name the event. */
  bubbleId: string;
  eventName: string;
  startDate: string;
  endDate: string;
  timeZone: string | null;
  venueName: string | null;
}

/** Empty for users who don't run events. */
export const activeSodEvents: Read<SodEvent[]> = {
  name: ['events', 'running'],
  load: fetchActiveSodEvents,
  isKept: true,
};

export async function fetchActiveSodEvents(): Promise<SodEvent[]> {
  const { data } = await getDataClient().rpc('get_active_sod_events').throwOnError();
  return data.map((row) => ({
    bubbleId: row.bubble_id,
    eventName: row.event_name ?? '',
    startDate: row.start_date,
    endDate: row.end_date,
    timeZone: row.time_zone,
    venueName: row.venue_name,
  }));
}
