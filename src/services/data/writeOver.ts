import type { Database } from '@sentrova/api';
import { hashKey } from '@tanstack/react-query';

import { getDataClient } from '../supabaseData';

type Columns = Record<string, unknown>;

/** Somebody else has written into the same columns since they were read. A form then reads them again and asks. */
export class ChangedMeanwhile extends Error {
  constructor() {
    super('Somebody else has changed this meanwhile. Please try again.');
  }
}

/** What an address can hold beside the rest. */
const ROOM = 6_000;

/**
 * Writes columns of a record, with `asRead` only over what was read. Can be sent twice. False when there is no such record,
 * or it isn't theirs to change. A long text is compared by its `_key`, if `asRead` has one.
 */
export async function writeOver<Table extends 'charts' | 'support_items'>(
  table: Table,
  id: string,
  patch: Database['public']['Tables'][Table]['Update'],
  asRead?: Columns,
): Promise<boolean> {
  // The client can't tell the columns of one of several tables.
  const records = () => getDataClient().from(table as 'charts');
  const meant = Object.entries(patch).filter(([, value]) => value !== undefined);
  let update = records()
    .update(patch as object)
    .eq('id', id);
  for (const [name] of asRead ? meant : []) {
    const key = `${name}_key`;
    const [operator, value] = stillAs(asRead![key] ?? asRead![name], ROOM / meant.length);
    if (operator) update = update.filter(asRead![key] ? key : name, operator, value);
  }
  const { data } = await update.select('id').throwOnError();
  if (data.length > 0 || !asRead) return data.length > 0;

  const { data: now } = await records()
    .select(meant.map(([name]) => name).join(','))
    .eq('id', id)
    .maybeSingle<Columns>()
    .throwOnError();
  if (!now) return false;
  // Only the answer got lost.
  if (meant.every(([name, value]) => isSame(value, now[name]))) return true;
  if (meant.some(([name]) => !isSame(asRead[name], now[name]))) throw new ChangedMeanwhile();
  return writeOver(table, id, patch);
}

/** Of a text without a key that is too long for an address its beginning and its end have to do. */
function stillAs(value: unknown, room: number): [operator?: string, value?: unknown] {
  if (value === null || value === undefined) return ['is', null];
  if (Array.isArray(value)) return ['eq', `{${JSON.stringify(value).slice(1, -1)}}`];
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value);
  const { length } = new URLSearchParams([['', text]]).toString();
  if (length <= room) return ['eq', text];
  if (typeof value !== 'string') return [];
  const letters = [...text];
  const part = Math.floor((letters.length * room) / length / 2);
  const [start, end] = [letters.slice(0, part), letters.slice(-part)].map((piece) =>
    piece.join('').replace(/[\\%_]/g, '\\$&'),
  );
  return ['like', `${start}%${end}`];
}

/** However the keys are ordered. No details are as good as none given. */
const isSame = (a: unknown, b: unknown) => hashKey([a ?? {}]) === hashKey([b ?? {}]);
