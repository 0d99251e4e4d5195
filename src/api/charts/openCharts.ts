import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** A filter that leaves out charts which somebody wants deleted: nobody has to discharge their patients. */
export const UNLESS_TO_GO = 'deletion_status.is.null,deletion_status.eq.rejected';

/** A patient of an event who hasn't been discharged. */
export interface OpenChart {
  id: string;
  /** The complaint, or else the patient's name. */
  title: string;
  intakeTime: string | null;
}

export interface OpenCharts {
  /** Also counts charts that the user may not see. */
  count: number;
  charts: OpenChart[];
}

/** The event's open charts, whoever documents them: none may be left open at the end of a shift. */
export const openCharts = (eventId: string): Read<OpenCharts> => ({
  name: ['charts', eventId, 'open'],
  load: () => getOpenCharts(eventId),
  follows: [{ table: 'chart_cards', filter: `event_id=eq.${eventId}` }],
});

/**
 * How many charts in progress at the event have the provider on their care team. Charts that somebody wants deleted don't
 * count.
 */
export const myOpenCharts = (userId: LegacyUserId, eventId: string): Read<number> => ({
  name: ['charts', eventId, 'open', userId],
  load: () => countMyOpenCharts(userId, eventId),
});

async function getOpenCharts(eventId: string): Promise<OpenCharts> {
  const [{ data: count }, { data: cards }] = await Promise.all([
    getDataClient().rpc('count_open_event_charts', { p_event: eventId }).throwOnError(),
    getDataClient()
      .from('chart_cards')
      .select('id, chief_complaint, patient_name, intake_time')
      .eq('event_id', eventId)
      .is('discharge_time', null)
      .or(UNLESS_TO_GO)
      .order('intake_time', { ascending: false })
      .throwOnError(),
  ]);
  const charts = cards.map((card) => ({
    id: card.id,
    title: card.chief_complaint?.trim() || card.patient_name?.trim() || 'Patient',
    intakeTime: card.intake_time,
  }));
  return { count, charts };
}

async function countMyOpenCharts(userId: LegacyUserId, eventId: string): Promise<number> {
  const { count } = await getDataClient()
    .from('chart_cards')
    .select('id', { count: 'exact', head: true })
    .contains('care_team', [userId])
    .eq('event_id', eventId)
    .eq('chart_status', 'in_progress')
    .or(UNLESS_TO_GO)
    .throwOnError();
  return count ?? 0;
}

/** The name of the event's patient who wears this wristband. */
export async function wearerOf(wristbandId: string, eventId: string): Promise<string | null> {
  const { data } = await getDataClient()
    .from('chart_cards')
    .select('patient_name')
    .match({ event_id: eventId, wristband_id: wristbandId })
    .is('discharge_time', null)
    .maybeSingle()
    .throwOnError();
  return data?.patient_name || null;
}
