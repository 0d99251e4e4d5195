import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** The event of a chart. */
export interface ChartEventInfo {
  bubbleId: string;
  eventName: string;
  startDate: string | null;
  venueName: string | null;
}

export interface EventCapabilities {
  useCad: boolean;
  useQrBands: boolean;
  /** How many tents it has. */
  facilityCount: number;
}

/** Null when the chart has none. */
export async function fetchEventForChart(eventId: string | null | undefined): Promise<ChartEventInfo | null> {
  if (!eventId) return null;
  const { data } = await getDataClient()
    .from('events')
    .select('bubble_id, event_name, start_date, venue:venues!events_venue_fkey (name)')
    .eq('bubble_id', eventId)
    .maybeSingle()
    .throwOnError();
  return (
    data && {
      bubbleId: data.bubble_id,
      eventName: data.event_name ?? '',
      startDate: data.start_date,
      venueName: data.venue?.name ?? null,
    }
  );
}

export async function fetchEventCapabilities(eventId: string | null | undefined): Promise<EventCapabilities> {
  if (!eventId) return { useCad: false, useQrBands: false, facilityCount: 0 };
  const [{ data }, { count }] = await Promise.all([
    getDataClient()
      .from('events')
      .select('use_cad, use_qr_bands')
      .eq('bubble_id', eventId)
      .maybeSingle()
      .throwOnError(),
    getDataClient()
      .from('medical_facilities')
      .select('id', { count: 'exact', head: true })
      .eq('event', eventId)
      .throwOnError(),
  ]);
  return {
    useCad: data?.use_cad ?? false,
    useQrBands: data?.use_qr_bands ?? false,
    facilityCount: count ?? 0,
  };
}

export const chartEvent = (eventId: string): Read<ChartEventInfo | null> => ({
  name: ['events', eventId, 'of a chart'],
  load: () => fetchEventForChart(eventId),
  isKept: true,
});

export const eventCapabilities = (eventId: string): Read<EventCapabilities> => ({
  name: ['events', eventId, 'capabilities'],
  load: () => fetchEventCapabilities(eventId),
  isKept: true,
});
