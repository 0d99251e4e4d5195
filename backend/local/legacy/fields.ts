import { FunctionFailure } from '../../server/functions/call';
import { isRecord } from '../../server/json';
import { quote } from '../rest/sql';

/** The columns of a view in the schema `legacy`, with their types. */
export type Columns = Map<string, string>;

/** The column's name, quoted for SQL. Fails if the view has no such column. */
export function columnNamed(name: unknown, columns: Columns): string {
  if (typeof name !== 'string' || !columns.has(name))
    throw new FunctionFailure(400, `There is no field ${name}`);
  return quote(name);
}

/** A record as callers know it: instants in epoch milliseconds, empty fields left out. */
export function toSent(record: Record<string, unknown>, columns: Columns): Record<string, unknown> {
  const filled = Object.entries(record).filter(([, value]) => value !== null);
  return Object.fromEntries(
    filled.map(([name, value]) => [name, isInstant(name, columns) ? Date.parse(String(value)) : value]),
  );
}

/** A value from a caller as the database reads it. */
export function toStored(name: string, value: unknown, columns: Columns): unknown {
  if (typeof value !== 'number' || !isInstant(name, columns)) return value;
  const instant = new Date(value);
  if (Number.isNaN(instant.getTime())) throw new FunctionFailure(400, `${name} isn't an instant`);
  return instant.toISOString();
}

export function toText(value: unknown): string {
  return Array.isArray(value) || isRecord(value) ? JSON.stringify(value) : String(value);
}

function isInstant(name: string, columns: Columns): boolean {
  return columns.get(name) === 'pg_catalog.timestamptz';
}
