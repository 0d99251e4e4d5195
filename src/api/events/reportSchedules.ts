import type { Database } from '@sentrova/api';

import { readWallClock, type Zone, zonedWallTimeToUtc } from '@/lib/time/zoneTime';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { zoneOfEvent } from './facts';
import { parseRecipients } from './settings';

/** When a report is sent, and about which period. Events go by their hosted ids here. */
export type ProgressReportSchedule = Database['public']['Tables']['event_progress_report_schedules']['Row'];

export type ScheduleEntry = Pick<
  ProgressReportSchedule,
  'label' | 'period_start_at' | 'period_end_at' | 'enabled'
>;

const TOPIC = 'report schedules';
const table = () => getDataClient().from('event_progress_report_schedules');

/** An event's schedules. The one whose period ends first comes first. */
export const reportSchedules = (eventId: string): Read<ProgressReportSchedule[]> => ({
  name: [TOPIC, eventId],
  async load() {
    const { data } = await table()
      .select('id, event_id, label, period_start_at, period_end_at, enabled, next_run_at, last_run_at')
      .eq('event_id', eventId)
      .order('period_end_at')
      .throwOnError();
    return data;
  },
  follows: [{ table: 'event_progress_report_schedules', filter: `event_id=eq.${eventId}` }],
});

export async function addSchedule(id: string, eventId: string, entry: ScheduleEntry): Promise<void> {
  // If this is sent again after a lost answer, the stored schedule stays as it is by now.
  await table()
    .upsert({ ...entry, id, event_id: eventId }, { onConflict: 'id', ignoreDuplicates: true })
    .throwOnError();
  changed(TOPIC, eventId);
}

export async function changeSchedule(
  { id, event_id }: Pick<ProgressReportSchedule, 'id' | 'event_id'>,
  entry: Partial<ScheduleEntry>,
): Promise<void> {
  const { data } = await sendAgainIfLost(() =>
    table()
      .update({ ...entry, event_id })
      .eq('id', id)
      .select('id')
      .throwOnError(),
  );
  changed(TOPIC, event_id);
  if (data.length === 0) throw new Error("This schedule no longer exists, or you can't change it.");
}

export async function removeSchedule({
  id,
  event_id,
}: Pick<ProgressReportSchedule, 'id' | 'event_id'>): Promise<void> {
  await sendAgainIfLost(() => table().delete().eq('id', id).throwOnError());
  changed(TOPIC, event_id);
}

/** When an event takes place, in which time zone, and whether anybody gets its reports. */
export interface ReportedEvent {
  startDate: string | null;
  endDate: string | null;
  timeZone: string | null;
  hasRecipients: boolean;
}

export const reportedEvent = (eventId: string): Read<ReportedEvent | null> => ({
  name: ['events', eventId, 'reported'],
  async load() {
    const { data } = await getDataClient()
      .from('events')
      .select(
        `start_date, end_date, start_time, end_time, time_zone, progress_report_recipients,
        venues!events_venue_fkey (time_zone)`,
      )
      .eq('id', eventId)
      .maybeSingle()
      .throwOnError();
    if (!data) return null;
    const timeZone = zoneOfEvent(data, data.venues);
    return {
      startDate: combineDateAndTime(data.start_date, data.start_time, timeZone),
      endDate: combineDateAndTime(data.end_date, data.end_time, timeZone),
      timeZone,
      hasRecipients: parseRecipients(data.progress_report_recipients).length > 0,
    };
  },
  follows: [{ table: 'events', filter: `id=eq.${eventId}` }],
});

const CLOCK = /^(\d{1,2}):(\d{2})/;

/** When an event begins or ends. Some events store the time of day separately, by the clocks of their place. */
export function combineDateAndTime(date: string | null, time: string | null, zone: Zone): string | null {
  const instant = Date.parse(date ?? '');
  if (Number.isNaN(instant)) return null;
  const [, hours, minutes] = CLOCK.exec(time ?? '') ?? [];
  if (hours === undefined) return new Date(instant).toISOString();
  const { year, month, day } = readWallClock(instant, zone);
  return zonedWallTimeToUtc(
    new Date(year, month - 1, day, Number(hours), Number(minutes)),
    zone,
  ).toISOString();
}
