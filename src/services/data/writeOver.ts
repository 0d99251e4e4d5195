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
  const filters = asRead ? stillAs(meant, asRead) : [];
  let update = records()
    .update(patch as object)
    .eq('id', id);
  for (const filter of filters) update = update.filter(...filter);
  const { data } = await update.select('id').throwOnError();
  if (data.length > 0 || !asRead) return data.length > 0;

  const { data: now } = await records()
    .select(meant.map(([name]) => name).join(','))
    .eq('id', id)
    .maybeSingle<Columns>()
    .throwOnError();
  if (!now) return false;
  // Only the answer got lost.
  if (meant.every(([name, value]) => isWritten(value, now[name], asRead[name]))) return true;
  if (meant.some(([name]) => !isSame(asRead[name], now[name]))) throw new ChangedMeanwhile();
  return writeOver(table, id, patch);
}

type Filter = [column: string, operator: string, value: unknown];

/** Short values first: what they leave of the address is for the long ones. */
function stillAs(meant: [name: string, value: unknown][], asRead: Columns): Filter[] {
  const values = meant.map(([name]): [string, unknown] =>
    asRead[`${name}_key`] ? [`${name}_key`, asRead[`${name}_key`]] : [name, asRead[name]],
  );
  const sized = values.map((value) => ({ value, size: sizeOf(textOf(value[1])) }));
  let room = ROOM;
  return sized
    .sort((one, other) => one.size - other.size)
    .flatMap(({ value: [name, value], size }, index) => {
      const own = room / (sized.length - index);
      room -= Math.min(size, own);
      const test = is(value, size, own);
      return test ? [[name, ...test]] : [];
    });
}

/** Of a text that is too long for its room its beginning and its end have to do. */
function is(value: unknown, size: number, room: number): [operator: string, value: unknown] | null {
  if (value === null || value === undefined) return ['is', null];
  if (size <= room) return ['eq', textOf(value)];
  if (typeof value !== 'string') return null;
  const letters = [...value];
  const part = Math.floor((letters.length * room) / size / 2);
  const [start, end] = [letters.slice(0, part), letters.slice(-part)].map((piece) =>
    piece.join('').replace(/[\\%_]/g, '\\$&'),
  );
  return ['like', `${start}%${end}`];
}

function textOf(value: unknown): string {
  if (Array.isArray(value)) return `{${JSON.stringify(value).slice(1, -1)}}`;
  return typeof value === 'object' ? JSON.stringify(value) : String(value);
}

const sizeOf = (text: string) => new URLSearchParams([['', text]]).toString().length;

/** What a second or so may lie between. */
const SAME_TIME_MS = 5_000;
/** A phone's clock is taken to be right until it is further ahead. The server then sets its own time. */
const AHEAD_MS = 6 * 60_000;

/** Whether a column holds what was meant for it. A time that the server has set back counts where it was another before. */
export function isWritten(meant: unknown, now: unknown, before: unknown = now): boolean {
  const early = millisecondsOf(meant) - millisecondsOf(now);
  if (Number.isNaN(early)) return isSame(meant, now);
  // People pick whole minutes, the server's own time hardly ever is one.
  const maySetBack = !isSame(before, now) && millisecondsOf(now) % 60_000 !== 0;
  return early > -SAME_TIME_MS && early < (maySetBack ? AHEAD_MS : SAME_TIME_MS);
}

const millisecondsOf = (value: unknown) =>
  typeof value === 'string' && /^\d{4}-\d\d-\d\dT\d\d:/.test(value) ? Date.parse(value) : NaN;

/** However the keys are ordered. No details are as good as none given. */
const isSame = (a: unknown, b: unknown) => hashKey([a ?? {}]) === hashKey([b ?? {}]);
