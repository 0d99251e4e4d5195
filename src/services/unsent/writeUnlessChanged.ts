import type { Database } from '@sentrova/api';
import { hashKey } from '@tanstack/react-query';

import { momentOf } from '@/lib/time/instants';

import { getDataClient } from '../supabaseData';

type Columns = Record<string, unknown>;

/** Somebody else has written into the same columns since they were read. */
export class ChangedMeanwhile extends Error {
  constructor(message = 'Somebody else has since changed this. Please try again.') {
    super(message);
  }
}

/** How many characters the filters may take in a request's address. */
const ROOM = 6_000;

/**
 * Writes columns of a record; with `asRead`, only if they still hold what was read. It can be sent twice. False when there
 * is no such record, or the user may not change it.
 */
export async function writeUnlessChanged<Table extends 'charts' | 'support_items' | 'orders'>(
  table: Table,
  id: string,
  patch: Database['public']['Tables'][Table]['Update'],
  asRead?: Columns,
): Promise<boolean> {
  const meant = Object.entries(patch).filter(([, value]) => value !== undefined);
  // The client's types allow no choice of tables, so the others pass for `charts`.
  const records = () => getDataClient().from(table as 'charts');
  const write = async (still: Filter[]) => {
    let update = records()
      .update(patch as object)
      .eq('id', id);
    for (const filter of still) update = update.filter(...filter);
    const { data } = await update.select('id').throwOnError();
    return data.length > 0;
  };
  if (!asRead) return write([]);
  const still = meant.map(([name]) => is(name, asRead[name]));
  if (sizeOf(still) <= ROOM && (await write(still))) return true;

  let lastVersion: unknown;
  for (;;) {
    const { data: now } = await records()
      .select(['xmin', ...meant.map(([name]) => name)].join(','))
      .eq('id', id)
      .maybeSingle<Columns>()
      .throwOnError();
    // The record is gone, or nobody has changed it since the last try: then the user may not write it.
    if (!now || now.xmin === lastVersion) return false;
    // An earlier try has written everything, and only its answer got lost.
    if (meant.every(([name, value]) => isWritten(value, now[name], asRead[name]))) return true;
    if (meant.some(([name]) => !isSame(asRead[name], now[name]))) throw new ChangedMeanwhile();
    lastVersion = now.xmin;
    if (await write([is('xmin', lastVersion)])) return true;
  }
}

type Filter = [column: string, operator: string, value: unknown];

function is(name: string, value: unknown): Filter {
  return value === null || value === undefined ? [name, 'is', null] : [name, 'eq', textOf(value)];
}

function textOf(value: unknown): string {
  if (Array.isArray(value)) return `{${JSON.stringify(value).slice(1, -1)}}`;
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

const sizeOf = (filters: Filter[]) =>
  new URLSearchParams(filters.map(([name, , value]) => [name, String(value)])).toString().length;

/** Two times that are closer than this count as the same. */
const SAME_TIME_MS = 5_000;
/** A time that is less than this ahead may come from a phone's fast clock. The server then stores its own time. */
const AHEAD_MS = 6 * 60_000;

/** Whether a column holds what was meant for it. A time also counts if the server has put its own in its place. */
export function isWritten(meant: unknown, now: unknown, before: unknown = now): boolean {
  const early = momentOf(meant) - momentOf(now);
  if (Number.isNaN(early)) return isSame(meant, now);
  // People pick whole minutes, the server's own time hardly ever is one.
  const maySetBack = !isSame(before, now) && momentOf(now) % 60_000 !== 0;
  return early > -SAME_TIME_MS && early < (maySetBack ? AHEAD_MS : SAME_TIME_MS);
}

/** Compares two values, whatever the order of their keys or the format of a time. Null counts as an empty object. */
const isSame = (a: unknown, b: unknown) =>
  momentOf(a) === momentOf(b) || hashKey([a ?? {}]) === hashKey([b ?? {}]);
