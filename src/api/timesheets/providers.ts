/*
 * Finds the people behind timesheets, who may be filed under an account id or a legacy id.
 * `resolveContractors` sorts the ids by their form, fetches the rows in one filter per batch and
 * enters the same summary under both ids of a person. An entry's `contractor` therefore finds its
 * owner whichever id it holds. `enrichContractorDivisions` reads that map afterwards, so it has to
 * be built first.
 */
import type { QueryData } from '@supabase/supabase-js';

import { isAuthUuid } from '@/lib/ids';
import { pictureAddress } from '@/lib/pictureAddress';
import { getDataClient } from '@/services/supabaseData';

import { findByIds } from './batches';
import type { Timesheet } from './timesheet';

/** The owner of a timesheet, as lists show them. */
export interface ProviderSummary {
  bubbleId: string | null;
  authUserId: string | null;
  name: string;
  role: string | null;
  photoUrl: string | null;
  division?: string | null;
}

/** The person's legacy id for an account id, and the other way round. Null if none is known. */
export async function getPairedContractorId(id: string): Promise<string | null> {
  const isHosted = isAuthUuid(id);
  const { data } = await getDataClient()
    .from('users')
    .select('auth_user_id, bubble_user_id')
    .eq(isHosted ? 'auth_user_id' : 'bubble_user_id', id)
    .maybeSingle();
  // An empty id counts as none, hence `||` and not `??`.
  return (isHosted ? data?.bubble_user_id : data?.auth_user_id) || null;
}

const selectPeople = () =>
  getDataClient()
    .from('users')
    .select(
      `bubble_user_id, auth_user_id, full_name, first_name, last_name, primary_role, role, avatar_url,
      home_division`,
    );

/**
 * Derived from the query, so a column added to the selection above appears here by itself.
 */
type PersonRow = QueryData<ReturnType<typeof selectPeople>>[number];

/** People by each of their ids. Unknown ids are missing. */
export async function resolveContractors(
  ids: readonly (string | undefined)[],
): Promise<Map<string, ProviderSummary>> {
  const rows = await findByIds(ids, (some) => selectPeople().or(isAnyOf(some)));
  return new Map(
    rows.flatMap((row) => {
      const provider = mapUserRowToProvider(row);
      // A person with both ids appears twice among the map's values, so the values are no list of
      // distinct people.
      return [row.auth_user_id, row.bubble_user_id].flatMap((id) => (id ? [[id, provider] as const] : []));
    }),
  );
}

function isAnyOf(ids: string[]): string {
  // The quotes keep a comma or bracket inside an id from breaking up the filter's list.
  const listed = (some: string[]) => some.map((id) => JSON.stringify(id)).join();
  const accounts = ids.filter(isAuthUuid);
  const others = ids.filter((id) => !isAuthUuid(id));
  return [
    ...(accounts.length > 0 ? [`auth_user_id.in.(${listed(accounts)})`] : []),
    ...(others.length > 0 ? [`bubble_user_id.in.(${listed(others)})`] : []),
  ].join();
}

export function enrichContractorDivisions(
  entries: readonly Timesheet[],
  providers: ReadonlyMap<string, ProviderSummary>,
): void {
  // Changes the entries in place. An owner who isn't in the map sets the division to null, even if
  // the entry had one.
  for (const entry of entries) {
    entry.contractorDivision = providers.get(entry.contractor ?? '')?.division ?? null;
  }
}

export function mapUserRowToProvider(row: PersonRow): ProviderSummary {
  return {
    bubbleId: row.bubble_user_id,
    authUserId: row.auth_user_id,
    name: nameOf(row) || row.bubble_user_id || row.auth_user_id || '',
    role: row.primary_role?.trim() || row.role || null,
    photoUrl: pictureAddress(row.avatar_url) ?? null,
    division: row.home_division,
  };
}

type Named = Pick<PersonRow, 'full_name' | 'first_name' | 'last_name'>;

/**
 * A full name of nothing but spaces falls back to the parts, and a first name alone is enough.
 */
export function nameOf({ full_name, first_name, last_name }: Named): string | null {
  return full_name?.trim() || [first_name, last_name].filter(Boolean).join(' ') || null;
}
