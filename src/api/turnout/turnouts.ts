import type { Database } from '@sentrova/api';

import type { LegacyUserId } from '@/lib/ids';
import { allRows } from '@/services/data/allRows';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { returnablesOf, type TurnoutFormData } from './equipment';

type Tables = Database['public']['Tables'];

const LOG_SIZE = 1000;
/** Without the witnesses' signatures, which show only in the narcotics log, a PDF. */
const TURNOUT_COLUMNS = `id, provider_id, provider_name, radio_number, radio_attachment, medical_bag, aed, wheelchair,
  narcotics_kit, narcotics_witness_name, vehicle_id, unit_id_searchable, care_level, transport_capability, status,
  issued_at`;
const LOG_COLUMNS = 'id, action, details, actor_name, logged_at';

/** What one person carries at one event. */
export interface CrewTurnout {
  id: string;
  providerId: LegacyUserId;
  providerName: string | null;
  radioNumber: string | null;
  radioAttachment: string | null;
  medicalBag: boolean;
  aed: boolean;
  wheelchair: boolean;
  narcoticsKit: boolean;
  /** Who saw the last kit go out. */
  narcoticsWitnessName: string | null;
  vehicleId: string | null;
  unitIdSearchable: string | null;
  careLevel: string | null;
  transportCapability: string | null;
  /** "active", or "returned" once everything but the vehicle is back. */
  status: string;
  issuedAt: string;
}

export interface TurnoutLogEntry {
  id: string;
  /** "issued", "modified", "returned", "narcotics_signed_in" when a kit goes out, "narcotics_signed_out" when it is back. */
  action: string;
  details: string | null;
  actorName: string | null;
  loggedAt: string;
}

/** Who saw a kit change hands, and signed for it. */
export interface SignedWitness {
  id: LegacyUserId;
  signature: string;
}

const topicOf = (eventId: string) => ['turnouts', eventId] as const;
/** The log needs no feed of its own: it is written together with the turnouts. */
const feedsOf = (eventId: string) => [{ table: 'crew_turnouts', filter: `event_id=eq.${eventId}` }] as const;

export const eventTurnouts = (eventId: string): Read<CrewTurnout[]> => ({
  name: [...topicOf(eventId), 'held'],
  load: () => fetchEventTurnouts(eventId),
  follows: feedsOf(eventId),
  isKept: true,
});

/** The newest first, also those that were returned. */
export async function fetchEventTurnouts(eventId: string): Promise<CrewTurnout[]> {
  const rows = await allRows((from, to) =>
    getDataClient()
      .from('crew_turnouts')
      .select(TURNOUT_COLUMNS)
      .eq('event_id', eventId)
      .order('issued_at', { ascending: false })
      .order('id')
      .range(from, to)
      .throwOnError(),
  );
  return rows.map(toTurnout);
}

/**
 * Events that are over while somebody still has equipment to give back. In the given events anybody counts, in others only
 * those whose equipment the user was the last to enter.
 */
export const eventsMissingEquipment = (
  userId: LegacyUserId,
  eventIds: string[],
): Read<{ eventId: string; eventName: string }[]> => ({
  name: ['turnouts', 'missing', userId, ...eventIds],
  async load() {
    const { data } = await getDataClient()
      .from('crew_turnouts')
      .select(`event_id, ${TURNOUT_COLUMNS}, events!inner (event_name)`)
      .eq('status', 'active')
      .or(`issued_by.eq.${userId},event_id.in.(${eventIds.join()})`)
      .lt('events.end_date', new Date().toISOString())
      .throwOnError();
    const missing = data.filter((row) => returnablesOf(toTurnout(row)).length > 0);
    const names = new Map(missing.map((row) => [row.event_id, row.events.event_name ?? '']));
    return [...names].map(([eventId, eventName]) => ({ eventId, eventName }));
  },
});

/** Null for somebody who has never been given anything at the event. */
export const providerTurnout = (eventId: string, providerId: LegacyUserId): Read<CrewTurnout | null> => ({
  name: [...topicOf(eventId), 'of', providerId],
  async load() {
    const { data } = await getDataClient()
      .from('crew_turnouts')
      .select(TURNOUT_COLUMNS)
      .match({ event_id: eventId, provider_id: providerId })
      .maybeSingle()
      .throwOnError();
    return data && toTurnout(data);
  },
});

/** In words, what equipment the user still has to give back before they go home. Null for nothing. */
export async function fetchOwnEquipment(eventId: string): Promise<string | null> {
  const { data } = await getDataClient().rpc('get_my_equipment', { p_event_id: eventId }).throwOnError();
  return data;
}

/** The newest entries of the event, which come first. */
export const turnoutLog = (eventId: string): Read<TurnoutLogEntry[]> => ({
  name: [...topicOf(eventId), 'log'],
  async load() {
    const { data } = await getDataClient()
      .from('crew_turnout_logs')
      .select(LOG_COLUMNS)
      .eq('event_id', eventId)
      .order('logged_at', { ascending: false })
      .limit(LOG_SIZE)
      .throwOnError();
    return data.map((row) => ({
      id: row.id,
      action: row.action,
      details: row.details,
      actorName: row.actor_name,
      loggedAt: row.logged_at,
    }));
  },
  follows: feedsOf(eventId),
});

/** A change of an event's turnouts. A request that is sent again with the same id counts once. */
interface Request {
  requestId: string;
  eventId: string;
  /** Only where a narcotics kit changes hands. */
  witness?: SignedWitness;
}

const COLUMNS = {
  radioNumber: 'radio_number',
  radioAttachment: 'radio_attachment',
  medicalBag: 'medical_bag',
  aed: 'aed',
  wheelchair: 'wheelchair',
  narcoticsKit: 'narcotics_kit',
  vehicleId: 'vehicle_id',
  careLevel: 'care_level',
  transportCapability: 'transport_capability',
} as const satisfies Record<keyof TurnoutFormData, keyof Tables['crew_turnouts']['Row']>;

/** Gives somebody equipment, or changes what they have: only what is named, so that a colleague's changes stand too. */
export async function saveTurnout(
  providerId: LegacyUserId,
  changes: Partial<TurnoutFormData>,
  { requestId, eventId, witness }: Request,
): Promise<void> {
  const fields = Object.entries(changes) as [keyof TurnoutFormData, string | boolean][];
  await getDataClient()
    .rpc('save_crew_turnout', {
      p_request_id: requestId,
      p_event_id: eventId,
      p_provider_id: providerId,
      p_changes: Object.fromEntries(fields.map(([field, value]) => [COLUMNS[field], value])),
      ...(witness && { p_witness_id: witness.id, p_witness_signature: witness.signature }),
    })
    .throwOnError();
  changed('turnouts');
}

export type ReturnableItem = 'radio_number' | 'medical_bag' | 'aed' | 'wheelchair' | 'narcotics_kit';

/** Takes back all the named items or none. With the last item that somebody has, their turnout is "returned". */
export async function returnItems(
  turnoutId: string,
  items: readonly ReturnableItem[],
  { requestId, witness }: Omit<Request, 'eventId'>,
): Promise<void> {
  await getDataClient()
    .rpc('return_crew_equipment', {
      p_request_id: requestId,
      p_turnout_id: turnoutId,
      p_items: [...items],
      ...(witness && { p_witness_id: witness.id, p_witness_signature: witness.signature }),
    })
    .throwOnError();
  changed('turnouts');
}

/** Call this after a failure: what was sent may have arrived. */
export const lookAgainAtTurnouts = (): void => changed('turnouts');

type TurnoutRow = Pick<
  Tables['crew_turnouts']['Row'],
  | (typeof COLUMNS)[keyof TurnoutFormData]
  | 'id'
  | 'provider_id'
  | 'provider_name'
  | 'narcotics_witness_name'
  | 'unit_id_searchable'
  | 'status'
  | 'issued_at'
>;

function toTurnout(row: TurnoutRow): CrewTurnout {
  return {
    id: row.id,
    providerId: row.provider_id,
    providerName: row.provider_name,
    radioNumber: row.radio_number,
    radioAttachment: row.radio_attachment,
    medicalBag: row.medical_bag,
    aed: row.aed,
    wheelchair: row.wheelchair,
    narcoticsKit: row.narcotics_kit,
    narcoticsWitnessName: row.narcotics_witness_name,
    vehicleId: row.vehicle_id,
    unitIdSearchable: row.unit_id_searchable,
    careLevel: row.care_level,
    transportCapability: row.transport_capability,
    status: row.status,
    issuedAt: row.issued_at,
  };
}
