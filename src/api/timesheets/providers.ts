import type { QueryData } from '@supabase/supabase-js';

import { isAuthUuid } from '@/lib/ids';
import { pictureAddress } from '@/lib/pictureAddress';
import { getDataClient } from '@/services/supabaseData';

import { findByIds, type Answer } from './batches';
import type { Timesheet } from './timesheet';

/** Whose timesheet it is, as lists show them. */
export interface ProviderSummary {
  bubbleId: string | null;
  authUserId: string | null;
  name: string;
  role: string | null;
  photoUrl: string | null;
}

/** The other id of the same person, if they have one. */
export async function getPairedContractorId(id: string): Promise<string | null> {
  const isHosted = isAuthUuid(id);
  const { data } = await getDataClient()
    .from('users')
    .select('auth_user_id, bubble_user_id')
    .eq(isHosted ? 'auth_user_id' : 'bubble_user_id', id)
    .maybeSingle();
  return (isHosted ? data?.bubble_user_id : data?.auth_user_id) || null;
}

const PERSON =
  'bubble_user_id, auth_user_id, full_name, first_name, last_name, primary_role, role, avatar_url' as const;

const selectPeople = () => getDataClient().from('chat_users').select(PERSON);

type PersonRow = QueryData<ReturnType<typeof selectPeople>>[number];

/** By either id. Whoever isn't found is missing. */
export async function resolveContractors(
  ids: readonly (string | undefined)[],
): Promise<Map<string, ProviderSummary>> {
  const rows = await findContractors(ids, (column, some) => selectPeople().in(column, some));
  const found = byEitherId(rows, mapUserRowToProvider);
  // Whoever has no hosted account yet stands in the staff's records only.
  const others = await findContractors(
    ids.filter((id) => id && !found.has(id)),
    (column, some) => getDataClient().from('users').select(PERSON).in(column, some),
  );
  return new Map([...found, ...byEitherId(others, mapUserRowToProvider)]);
}

export async function enrichContractorDivisions(entries: readonly Timesheet[]): Promise<void> {
  const rows = await findContractors(
    entries.map(({ contractor }) => contractor),
    (column, ids) =>
      getDataClient().from('users').select('auth_user_id, bubble_user_id, home_division').in(column, ids),
  );
  const divisions = byEitherId(rows, ({ home_division }) => home_division);
  for (const entry of entries) {
    entry.contractorDivision = divisions.get(entry.contractor ?? '') ?? null;
  }
}

type IdColumn = 'auth_user_id' | 'bubble_user_id';

interface Person {
  auth_user_id: string | null;
  bubble_user_id: string | null;
}

async function findContractors<Row extends Person>(
  ids: readonly (string | undefined)[],
  read: (column: IdColumn, ids: string[]) => PromiseLike<Answer<Row>>,
): Promise<Row[]> {
  const isHosted = (id: string | undefined) => Boolean(id && isAuthUuid(id));
  const found = await Promise.all([
    findByIds(ids.filter(isHosted), (some) => read('auth_user_id', some)),
    findByIds(
      ids.filter((id) => !isHosted(id)),
      (some) => read('bubble_user_id', some),
    ),
  ]);
  return found.flat();
}

function byEitherId<Row extends Person, Value>(rows: Row[], valueOf: (row: Row) => Value) {
  return new Map(
    rows.flatMap((row) =>
      [row.auth_user_id, row.bubble_user_id].flatMap((id) => (id ? [[id, valueOf(row)] as const] : [])),
    ),
  );
}

export function mapUserRowToProvider(row: PersonRow): ProviderSummary {
  return {
    bubbleId: row.bubble_user_id,
    authUserId: row.auth_user_id,
    name: nameOf(row) || row.bubble_user_id || row.auth_user_id || '',
    role: row.primary_role?.trim() || row.role || null,
    photoUrl: pictureAddress(row.avatar_url) ?? null,
  };
}

type Named = Pick<PersonRow, 'full_name' | 'first_name' | 'last_name'>;

export function nameOf({ full_name, first_name, last_name }: Named): string | null {
  return full_name?.trim() || [first_name, last_name].filter(Boolean).join(' ') || null;
}
