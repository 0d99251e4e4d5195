import type { AccountId, LegacyUserId } from '@/lib/ids';
import { mayList, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';
import { mapRowToCard, type CardRow, type ChartCard } from './eventCharts';

/** A patient whom the user took in, and whose chart isn't completed. */
export interface UnfinishedChart extends Pick<
  ChartCard,
  'id' | 'patientName' | 'patientAge' | 'patientSex' | 'chiefComplaint' | 'triageLevel' | 'intakeTime'
> {
  /** The reviewers have sent it back. */
  isRevisionRequested: boolean;
  isMine: boolean;
}

export interface UnfinishedChartGroup {
  /** Null for charts that were made without an event. */
  eventId: string | null;
  eventName: string | null;
  eventStartDate: string | null;
  timeZone: string | null;
  venueName: string | null;
  /** Charts that reviewers have sent back come first, then the oldest. */
  charts: UnfinishedChart[];
}

export interface TreatmentNeedingNotes {
  chartId: string;
  treatmentId: string;
  treatmentType: string;
  patientName: string;
}

/** The charts in progress on whose care team the user is, the newest first; of one event if it is given. */
export const myActiveCharts = (userId: LegacyUserId, eventId?: string): Read<ChartCard[]> => ({
  name: ['charts', userId, 'active', eventId ?? null],
  load: () => fetchMyActiveCharts(userId, eventId),
  follows: [{ table: 'chart_cards', ...(eventId && { filter: `event_id=eq.${eventId}` }) }],
  // Changes of other patients' charts need no new load.
  take: (change) =>
    !(change.row as CardRow | null)?.care_team.includes(userId) &&
    !mayList<ChartCard>(myActiveCharts(userId, eventId).name, change, ({ id }) => id),
  isKept: true,
});

export async function fetchMyActiveCharts(userId: LegacyUserId, eventId?: string): Promise<ChartCard[]> {
  const cards = getDataClient()
    .from('chart_cards')
    .select('*')
    .contains('care_team', [userId])
    .eq('chart_status', 'in_progress');
  const { data } = await (eventId ? cards.eq('event_id', eventId) : cards)
    .order('intake_time', { ascending: false })
    .throwOnError();
  return data.map((row) => mapRowToCard(row, userId));
}

/** The user's unfinished charts by event, the latest event first. */
export const unfinishedCharts = (userId: LegacyUserId): Read<UnfinishedChartGroup[]> => ({
  name: ['charts', userId, 'unfinished'],
  load: fetchUnfinishedChartsForCareTeam,
  isKept: true,
});

export async function fetchUnfinishedChartsForCareTeam(): Promise<UnfinishedChartGroup[]> {
  const { data } = await getDataClient().rpc('get_my_open_charts').throwOnError();
  const events = await eventFacts([...new Set(data.flatMap(({ event_id: id }) => id ?? []))]);
  const groups = new Map<string | null, UnfinishedChartGroup>();
  for (const row of data) {
    const group = groups.get(row.event_id) ?? {
      eventId: row.event_id,
      eventName: row.event_name,
      eventStartDate: row.event_start,
      timeZone: events.get(row.event_id)?.timeZone ?? null,
      venueName: row.venue_name,
      charts: [],
    };
    groups.set(row.event_id, group);
    group.charts.push({
      id: row.id,
      patientName: row.patient_name ?? '',
      patientAge: row.patient_age,
      patientSex: row.patient_sex ?? '',
      chiefComplaint: row.chief_complaint ?? '',
      triageLevel: row.triage_level,
      intakeTime: row.intake_time,
      isRevisionRequested: row.revision_requested,
      isMine: row.on_care_team,
    });
  }
  for (const { charts } of groups.values()) {
    charts.sort((one, other) => Number(other.isRevisionRequested) - Number(one.isRevisionRequested));
  }
  return [...groups.values()].sort((one, other) => startOf(other) - startOf(one));
}

const startOf = ({ eventStartDate }: UnfinishedChartGroup) =>
  eventStartDate ? Date.parse(eventStartDate) : 0;

/** Only treatments that the user gave. */
export const treatmentsNeedingNotes = (userId: AccountId): Read<TreatmentNeedingNotes[]> => ({
  name: ['charts', userId, 'treatments needing notes'],
  load: fetchTreatmentsNeedingNotes,
  follows: [{ table: 'chart_treatments', filter: `performed_by=eq.${userId}` }],
  // A discharged patient's treatments need no notes, but the discharge isn't reported here.
  isToldInPart: true,
});

export async function fetchTreatmentsNeedingNotes(): Promise<TreatmentNeedingNotes[]> {
  const { data } = await getDataClient().rpc('get_treatments_needing_notes').throwOnError();
  return data.map((row) => ({
    chartId: row.chart_id,
    treatmentId: row.treatment_id,
    treatmentType: row.treatment_type,
    patientName: row.patient_name ?? 'Unknown',
  }));
}
