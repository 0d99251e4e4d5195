import type { Json } from '@sentrova/api';
import type { QueryData } from '@supabase/supabase-js';

import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { zoneOfEvent } from './facts';

const selectSettings = () =>
  getDataClient()
    .from('events')
    .select(
      `id, bubble_id, event_name, start_date, end_date, venue, notes, event_notes, division_visibility, use_fast_track,
      use_web_requests, use_qr_bands, use_cad, use_progress_reports, use_wrap_up, wrap_up_offset_minutes, time_zone,
      project_id, project_label, needs_ambulance, needs_aed, needs_epi, needs_wheelchair, progress_report_recipients,
      use_hourly_count_sms, hourly_count_sms_recipients, hourly_count_sms_start_hour, hourly_count_sms_end_hour,
      hourly_count_sms_interval_hours, venues!events_venue_fkey (name, time_zone, report_recipients)`,
    );

type Row = Omit<QueryData<ReturnType<typeof selectSettings>>[number], 'venues' | 'time_zone'>;

/** An event's settings. Most are named like their columns, since they are changed by these names. */
export interface EventSettings extends Row, Record<EventText, string | null> {
  venueName: string | null;
  /** Who is suggested for the reports of events at the venue. */
  venueRecipients: string[];
  /** The time zone in which the event's days and hours are shown. */
  timeZone: string | null;
}

/**
 * The texts that people write about an event for those who work there. For a new text, the compiler names the places that
 * need it, except for its column and `scheduling.change_event`.
 */
export const EVENT_TEXTS = {
  notes: { label: 'Reporting Instructions', placeholder: 'Tap to add pre-shift instructions' },
  event_notes: { label: 'Shift Notes', placeholder: 'Tap to add day-of notes' },
};
export type EventText = keyof typeof EVENT_TEXTS;
export const EVENT_TEXT_KEYS = Object.keys(EVENT_TEXTS) as EventText[];

/** Null when there is no such event. */
export const eventSettings = (eventId: string): Read<EventSettings | null> => ({
  name: ['events', eventId, 'settings'],
  async load() {
    const { data } = await selectSettings().eq('bubble_id', eventId).maybeSingle().throwOnError();
    if (!data) return null;
    const { venues: venue, time_zone, ...row } = data;
    return {
      ...row,
      venueName: venue?.name ?? null,
      venueRecipients: parseRecipients(venue?.report_recipients),
      timeZone: zoneOfEvent({ time_zone }, venue),
    };
  },
  follows: [{ table: 'events', filter: `bubble_id=eq.${eventId}` }],
  isKept: true,
});

/** The mail addresses in a list of recipients, which older and newer records store in different ways. */
export const parseRecipients = (value: unknown): string[] =>
  entriesOf(value)
    .map(nameOf)
    .filter((address) => address.includes('@'));

/**
 * The recipients as they are stored `now`, with those that the user has added, and without those that the user has removed.
 */
export function mergeRecipients(before: Json, mine: Json, now: Json): Json[] {
  const [known, wanted, there] = [before, mine, now].map((list) => new Set(entriesOf(list).map(nameOf)));
  const isNew = (entry: Json) => !known!.has(nameOf(entry));
  return [
    ...entriesOf(now).filter((entry) => wanted!.has(nameOf(entry)) || isNew(entry)),
    ...entriesOf(mine).filter((entry) => isNew(entry) && !there!.has(nameOf(entry))),
  ];
}

const entriesOf = (list: unknown) => (Array.isArray(list) ? (list as Json[]) : []);

const nameOf = (entry: Json): string =>
  String((typeof entry === 'string' ? entry : (entry as { email?: Json } | null)?.email) ?? '');
