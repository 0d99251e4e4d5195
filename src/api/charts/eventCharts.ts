import type { Database } from '@sentrova/api';

import type { LegacyUserId } from '@/lib/ids';
import type { Feed } from '@/services/data/live';
import { liveStore, type LiveStore } from '@/services/data/liveStore';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import type { GuardianAuthorization } from './guardians';
import type { GuardianAnswer } from './rules/guardianState';

export type CardRow = Database['public']['Tables']['chart_cards']['Row'];

/** What lists and boards know of a patient. */
export interface ChartCard {
  id: string;
  patientName: string;
  patientAge: number | null;
  /** Only the first letter. */
  patientSex: string;
  chiefComplaint: string;
  triageLevel: string | null;
  /** The tent's legacy id. */
  treatmentFacility: string | null;
  intakeTime: string | null;
  dischargeTime: string | null;
  disposition: string | null;
  isCompleted: boolean;
  /** Somebody has asked to delete the chart. */
  isDeletionPending: boolean;
  isFastTrack: boolean;
  pendingTransport: boolean;
  transferRequested: boolean;
  consultRequested: boolean;
  alcoholInvolved: boolean;
  /** The user is on the care team. */
  isMine: boolean;
  isMinor: boolean;
  /** Null for adults, and if nobody has asked. */
  isAlert: boolean | null;
  /** Types of treatments that a minor's guardian must agree to; none for adults. */
  triggerTreatments: string[];
  /** The consent that counts, or the request for it. */
  guardian: (GuardianAnswer & Pick<GuardianAuthorization, 'completedAt'>) | null;
}

/** A card as the server sends it in a long list: without what is null, false or empty. */
interface ShortCard {
  id: string;
  name?: string | null;
  age?: number | null;
  sex?: string | null;
  complaint?: string | null;
  triage?: string | null;
  tent?: string | null;
  intake?: string | null;
  discharged?: string | null;
  completed?: boolean;
  disposition?: string | null;
  deletion?: string | null;
  minor?: boolean;
  alert?: boolean | null;
  alcohol?: boolean;
  fast_track?: boolean;
  consult?: boolean;
  transfer?: boolean;
  transport?: boolean;
  triggers?: string[];
  guardian?: ShortGuardian | null;
  mine?: boolean;
}

interface ShortGuardian {
  status: GuardianAuthorization['status'];
  expires_at?: string;
  treatment?: boolean;
  transport?: boolean;
  completed_at?: string;
  /** The guardian's answer to an earlier request. */
  earlier?: Pick<ShortGuardian, 'treatment' | 'transport'>;
}

function toCard(card: ShortCard): ChartCard {
  return {
    id: card.id,
    patientName: card.name ?? '',
    patientAge: card.age ?? null,
    patientSex: card.sex ?? '',
    chiefComplaint: card.complaint ?? '',
    triageLevel: card.triage ?? null,
    treatmentFacility: card.tent ?? null,
    intakeTime: card.intake ?? null,
    dischargeTime: card.discharged ?? null,
    disposition: card.disposition ?? null,
    isCompleted: card.completed ?? false,
    isDeletionPending: card.deletion === 'pending',
    isFastTrack: card.fast_track ?? false,
    pendingTransport: card.transport ?? false,
    transferRequested: card.transfer ?? false,
    consultRequested: card.consult ?? false,
    alcoholInvolved: card.alcohol ?? false,
    isMine: card.mine ?? false,
    isMinor: card.minor ?? false,
    isAlert: card.alert ?? null,
    triggerTreatments: card.triggers ?? [],
    guardian: card.guardian
      ? {
          status: card.guardian.status,
          tokenExpiresAt: card.guardian.expires_at ?? null,
          authorizeTreatment: card.guardian.treatment ?? null,
          authorizeTransport: card.guardian.transport ?? null,
          completedAt: card.guardian.completed_at ?? null,
          earlier: card.guardian.earlier
            ? {
                authorizeTreatment: card.guardian.earlier.treatment ?? null,
                authorizeTransport: card.guardian.earlier.transport ?? null,
              }
            : null,
        }
      : null,
  };
}

export function mapRowToCard(row: CardRow, userId: LegacyUserId): ChartCard {
  return toCard({
    id: row.id,
    name: row.patient_name,
    age: row.patient_age,
    sex: row.patient_sex?.charAt(0),
    complaint: row.chief_complaint,
    triage: row.triage_level,
    tent: row.treatment_facility,
    intake: row.intake_time,
    discharged: row.discharge_time,
    completed: row.chart_status === 'completed',
    disposition: row.disposition,
    deletion: row.deletion_status,
    minor: row.minor,
    alert: row.minor ? row.is_alert : null,
    alcohol: row.alcohol_involved,
    fast_track: row.is_fast_track,
    consult: row.consult_requested,
    transfer: row.transfer_requested,
    transport: row.pending_transport,
    triggers: row.minor ? row.trigger_treatments : [],
    guardian: row.guardian as ShortGuardian | null,
    mine: row.care_team.includes(userId),
  });
}

export const cardsOf = (eventId: string): Feed[] => [
  { table: 'chart_cards', filter: `event_id=eq.${eventId}` },
];

/** The charts of an event that aren't deleted. At a festival they are too many to load again for each change. */
export const eventCharts = (eventId: string, userId: LegacyUserId): LiveStore<ChartCard[]> =>
  liveStore({
    name: ['charts', eventId, 'cards'],
    load: () => fetchCards(eventId),
    feeds: cardsOf(eventId),
    merge(cards, { row, old }) {
      const card = row && row.event_id === eventId ? mapRowToCard(row as CardRow, userId) : null;
      return withCard(cards, String(row?.id ?? old.id), card);
    },
    isKept: true,
  });

const PAGE_SIZE = 1000;

async function fetchCards(eventId: string): Promise<ChartCard[]> {
  const cards = new Map<string, ChartCard>();
  for (let start = 0; ; start += PAGE_SIZE) {
    const { data } = await getDataClient()
      .rpc('get_event_cards', { p_event_id: eventId })
      .range(start, start + PAGE_SIZE - 1)
      .throwOnError();
    // A patient who comes in between two pages moves others to the next page, where they come a second time.
    for (const card of data as unknown as ShortCard[]) cards.set(card.id, toCard(card));
    if (data.length < PAGE_SIZE) return [...cards.values()];
  }
}

function withCard(cards: ChartCard[], id: string, card: ChartCard | null): ChartCard[] {
  const place = cards.findIndex((known) => known.id === id);
  if (place < 0) return card ? [card, ...cards] : cards;
  return card ? cards.with(place, card) : cards.toSpliced(place, 1);
}

export interface EventChartCounts {
  /** All patients. */
  tpc: number;
  /** With a chart in progress that nobody wants deleted. */
  cip: number;
  /** Waiting for transport. */
  ptx: number;
  /** Transported to hospital. */
  htx: number;
}

export const eventChartCounts = (eventId: string): Read<EventChartCounts> => ({
  name: ['charts', eventId, 'counts'],
  load: () => fetchEventChartCounts(eventId),
  follows: cardsOf(eventId),
  isKept: true,
});

export async function fetchEventChartCounts(eventId: string): Promise<EventChartCounts> {
  const { data } = await getDataClient()
    .rpc('get_event_chart_counts', { p_event_id: eventId })
    .single()
    .throwOnError();
  return data;
}

/** Whether the user is on the care team. False if they may not see the patient's card. */
export async function isOnCareTeam(chartId: string, userId: LegacyUserId): Promise<boolean> {
  const { data } = await getDataClient()
    .from('chart_cards')
    .select('id')
    .eq('id', chartId)
    .contains('care_team', [userId])
    .maybeSingle()
    .throwOnError();
  return data !== null;
}

/** "Red Patient 2", for a patient whom nobody knows. If somebody else takes the name first, the chart gets the next. */
export async function generateUnknownPseudonym(eventId: string, descriptor: string): Promise<string> {
  const { data } = await getDataClient()
    .rpc('next_unknown_pseudonym', { p_event_id: eventId, p_descriptor: descriptor })
    .throwOnError();
  return data;
}
