import { isRecord, type JsonRecord } from '../../server/json';
import type { Column, Table } from './catalogue';
import { conditionSql, type Scope } from './conditions';
import { refusal, UnknownName } from './errors';
import type { Condition } from './request';
import { publicName, quote } from './sql';

/** The setting in which an upsert counts the rows that were there already. */
export const MERGED_ROWS = 'rest.merged_rows';

export interface Insertion {
  body: string;
  /** The columns to fill. If the client names none, those in the body are filled. */
  columns: string[];
  missingIsDefault: boolean;
  duplicates: 'fail' | 'merge' | 'ignore';
  conflictColumns: string[];
}

export function insertSql({ table, values, alias }: Scope, insertion: Insertion): string {
  const rows = parseRows(insertion.body);
  const columns = payloadColumns(table, insertion.columns, rows);
  const filled = columns.map((column) => {
    const value = `r.${quote(column.name)}`;
    return insertion.missingIsDefault && column.default !== null
      ? `case when jsonb_exists(item.value, ${values.add(column.name)}) then ${value} else ${column.default} end`
      : value;
  });
  const target = columns.length > 0 ? ` (${columns.map(({ name }) => quote(name)).join(', ')})` : '';
  const body = values.addJson(Array.isArray(rows) ? insertion.body : `[${insertion.body}]`);
  return `insert into ${publicName(table.name)} as ${alias}${target} select ${filled.join(', ')}
    from jsonb_array_elements(${body}) with ordinality item(value, place)${recordOf('item.value', columns)}
    order by item.place${onConflict(table, columns, insertion)}`;
}

function onConflict(table: Table, columns: Column[], { duplicates, conflictColumns }: Insertion): string {
  const unique =
    conflictColumns.length > 0 ? known(table, conflictColumns).map(({ name }) => name) : table.primaryKey;
  if (duplicates === 'fail' || unique.length === 0) return '';
  const target = ` on conflict (${unique.map(quote).join(', ')}) do`;
  if (duplicates === 'ignore' || columns.length === 0) return `${target} nothing`;
  const changes = columns.map(({ name }) => `${quote(name)} = excluded.${quote(name)}`);
  return `${target} update set ${changes.join(', ')}
    where set_config('${MERGED_ROWS}', (current_setting('${MERGED_ROWS}')::int + 1)::text, true) <> ''`;
}

/** The SQL that changes rows, or null if the body holds no values. */
export function updateSql(
  scope: Scope,
  conditions: Condition[],
  body: string,
  columnNames: string[],
): string | null {
  const rows = parseRows(body);
  if (Array.isArray(rows) && rows.length !== 1) throw invalidBody('All object keys must match');
  const columns = payloadColumns(scope.table, columnNames, rows);
  if (columns.length === 0) return null;
  const item = `${scope.values.addJson(body)}${Array.isArray(rows) ? ' -> 0' : ''}`;
  const changes = columns.map(({ name }) => `${quote(name)} = r.${quote(name)}`);
  return `update ${publicName(scope.table.name)} ${scope.alias} set ${changes.join(', ')}
    from (select 1) one${recordOf(item, columns)} where ${restriction(scope, conditions, 'UPDATE')}`;
}

export function deleteSql(scope: Scope, conditions: Condition[]): string {
  return `delete from ${publicName(scope.table.name)} ${scope.alias} where ${restriction(scope, conditions, 'DELETE')}`;
}

/** The hosted database turns down a change of all rows at once. */
function restriction(scope: Scope, conditions: Condition[], command: string): string {
  if (conditions.length === 0) throw refusal(400, '21000', `${command} requires a WHERE clause`);
  return conditions.map((condition) => conditionSql(scope, condition)).join(' and ');
}

function recordOf(json: string, columns: Column[]): string {
  if (columns.length === 0) return '';
  const definitions = columns.map(({ name, exactType }) => `${quote(name)} ${exactType}`);
  return `, lateral jsonb_to_record(${json}) r(${definitions.join(', ')})`;
}

function payloadColumns(table: Table, wanted: string[], rows: JsonRecord | JsonRecord[]): Column[] {
  if (wanted.length > 0) return known(table, wanted);
  if (!Array.isArray(rows)) return known(table, Object.keys(rows));
  const names = Object.keys(rows[0] ?? {});
  const isSame = rows.every(
    (row) => Object.keys(row).length === names.length && names.every((name) => name in row),
  );
  if (!isSame) throw invalidBody('All object keys must match');
  return known(table, names);
}

function known(table: Table, names: string[]): Column[] {
  return [...new Set(names)].map((name) => {
    const column = table.columns.get(name);
    if (column) return column;
    const message = `Could not find the '${name}' column of '${table.name}' in the schema cache`;
    throw new UnknownName(400, 'PGRST204', message);
  });
}

/** The rows are read here for their form only: the database gets the text itself, with all digits of its numbers. */
function parseRows(body: string): JsonRecord | JsonRecord[] {
  const parsed = parseBody(body);
  if (Array.isArray(parsed) ? parsed.every(isRecord) : isRecord(parsed))
    return parsed as JsonRecord | JsonRecord[];
  throw invalidBody('Empty or invalid json');
}

export function parseBody(body: string): unknown {
  try {
    return JSON.parse(body);
  } catch {
    throw invalidBody('Empty or invalid json');
  }
}

function invalidBody(message: string) {
  return refusal(400, 'PGRST102', message);
}
