/*
 * Reads, writes and searches records over the legacy service's HTTP interface. Requests go through
 * `ask`, which builds the address, sends it with `bubbleFetch` and turns a refusal into an error,
 * so its callers only choose a method and unwrap the answer. `addToLegacyEvent` builds on them: it
 * reads an event, extends its lists and writes them back, and it logs a failure where the others
 * throw.
 */
import { messageOf } from '@/lib/text/errorText';
import { BUBBLE_API_BASE_URL } from '@/services/config';
import { bubbleFetch } from '@/services/signIn/legacyAccess';

const TYPES = { shift: encodeURIComponent('🔸shift'), event: 'Event', user: 'user' };
type LegacyType = keyof typeof TYPES;
type Fields = Record<string, unknown>;

async function ask<Answer>(
  type: LegacyType,
  { id, query = '', ...request }: { id?: string; query?: string; method?: string; body?: string } = {},
): Promise<Answer> {
  // `filter` drops an absent id, so the same line addresses a whole type (`Event`) or one record
  // (`Event/e`).
  const address = [BUBBLE_API_BASE_URL.replace(/\/$/, ''), TYPES[type], id && encodeURIComponent(id)];
  const answer = await bubbleFetch(address.filter(Boolean).join('/') + query, request);
  if (!answer.ok) throw new Error(`The legacy service refused this (${answer.status}).`);
  // A body that is empty or isn't JSON counts as `{}`, so a change that succeeds without an answer
  // doesn't fail here. The shape isn't checked, which is why callers treat its fields as optional.
  return (await answer.json().catch(() => ({}))) as Answer;
}

/** Adds a record to the legacy back end, or changes one. Undefined fields aren't sent. Returns the record's id. */
export async function writeLegacyRecord(type: LegacyType, fields: Fields, id?: string): Promise<string> {
  const body = JSON.stringify(fields);
  if (id) {
    await ask(type, { id, method: 'PATCH', body });
    return id;
  }
  const made = await ask<{ id?: string; response?: { id?: string } }>(type, { method: 'POST', body });
  // The new id is accepted at the top level or inside `response`. An answer without either counts
  // as a failure, even with a good status.
  const madeId = made.id ?? made.response?.id;
  if (!madeId) throw new Error('The legacy service has stored nothing.');
  return madeId;
}

export async function readLegacyRecord(type: LegacyType, id: string): Promise<Fields> {
  return (await ask<{ response?: Fields }>(type, { id })).response ?? {};
}

export interface LegacyConstraint {
  key: string;
  constraint_type: 'equals' | 'less than' | 'greater than';
  value: string | number;
}

/** The first to begin come first. */
export async function searchLegacyShifts(constraints: LegacyConstraint[], limit: number): Promise<Fields[]> {
  const query = new URLSearchParams({
    ...(constraints.length > 0 && { constraints: JSON.stringify(constraints) }),
    sort_field: 'Shift StartDate',
    descending: 'false',
    limit: String(limit),
  });
  const found = await ask<{ response?: { results?: Fields[] } }>('shift', { query: `?${query}` });
  return found.response?.results ?? [];
}

export const legacyTime = (instant: string | null | undefined) => (instant ? Date.parse(instant) : undefined);

const SHIFT_LISTS = ['Shifts', 'Event Shifts', 'Shift List'];
const STAFF_LISTS = ['Assigned Staff', 'Assigned_Staff'];

/** Adds to a legacy event's lists of shifts and staff. Shifts also exist without them, so a failure is only logged. */
export async function addToLegacyEvent(
  eventId: string,
  shiftIds: string[],
  providerIds: string[] = [],
): Promise<void> {
  try {
    const event = await readLegacyRecord('event', eventId);
    const extended = (names: string[], added: string[]) => {
      // Takes the first name under which the event already holds a list, or else the first name of
      // all. With `Shift List: ['old']` and the added ids `s` and `s`, the set gives `['old',
      // 's']`.
      const name = names.find((field) => Array.isArray(event[field])) ?? names[0]!;
      return { [name]: [...new Set([...((event[name] as string[] | undefined) ?? []), ...added])] };
    };
    await writeLegacyRecord(
      'event',
      {
        ...extended(SHIFT_LISTS, shiftIds),
        ...(providerIds.length > 0 && extended(STAFF_LISTS, providerIds)),
      },
      eventId,
    );
  } catch (error) {
    console.warn("[Scheduling] Adding to the legacy event's lists failed:", messageOf(error));
  }
}
