import { FunctionFailure } from '../../server/functions/call';
import { isRecord, nestsTooDeep, parseJson } from '../../server/json';
import { columnNamed, toStored, toText, type Columns } from './fields';

const MAX_RECORDS = 100;

interface Search {
  where: string;
  order: string;
  values: unknown[];
  cursor: number;
  limit: number;
}

/** The conditions that a search may set, for a column, its type and the parameter that holds the value. */
const CONDITIONS: Record<string, (column: string, type: string, value: string) => string> = {
  equals: (column, type, value) => `${column} = ${value}::text::${type}`,
  'not equal': (column, type, value) => `${column} is distinct from ${value}::text::${type}`,
  'greater than': (column, type, value) => `${column} > ${value}::text::${type}`,
  'less than': (column, type, value) => `${column} < ${value}::text::${type}`,
  'text contains': (column, _type, value) => `position(lower(${value}::text) in lower(${column}::text)) > 0`,
  contains: (column, _type, value) => `${value}::text = any (${column}::text[])`,
  in: (column, _type, value) => `${value}::text::jsonb ? ${column}::text`,
  is_empty: (column, _type, value) =>
    `(${column} is null or ${column}::text = '') and ${value}::text is not null`,
  is_not_empty: (column, _type, value) => `${column}::text <> '' and ${value}::text is not null`,
};

/** Reads a search from its query: `constraints`, `sort_field`, `descending`, `cursor` and `limit`. */
export function searchOf(query: Record<string, unknown>, columns: Columns): Search {
  const constraints = constraintsIn(query.constraints);
  const conditions = constraints.map(({ key, constraint_type: kind }, index) => {
    const condition =
      typeof kind === 'string' && Object.hasOwn(CONDITIONS, kind) ? CONDITIONS[kind] : undefined;
    if (!condition) throw new FunctionFailure(400, `There is no constraint type ${kind}`);
    return condition(columnNamed(key, columns), columns.get(key as string)!, `$${index + 1}`);
  });
  const sort = query.sort_field === undefined ? '' : `${columnNamed(query.sort_field, columns)} `;
  const direction = query.descending === 'true' ? 'desc nulls last' : 'asc nulls last';
  return {
    where: ['true', ...conditions].join(' and '),
    order: sort ? `${sort}${direction}, _id` : `_id ${direction}`,
    values: constraints.map((constraint) => valueOf(constraint, columns)),
    cursor: wholeNumber('cursor', query.cursor, 0),
    limit: Math.min(wholeNumber('limit', query.limit, MAX_RECORDS), MAX_RECORDS),
  };
}

function valueOf(constraint: Record<string, unknown>, columns: Columns): string {
  const { key, constraint_type: kind, value } = constraint;
  const text = toText(toStored(String(key), value ?? '', columns));
  if (nestsTooDeep(text, kind === 'in')) {
    throw new FunctionFailure(400, `The value for ${String(key)} is nested too deep`);
  }
  return text;
}

function constraintsIn(text: unknown): Record<string, unknown>[] {
  if (text === undefined || text === '') return [];
  try {
    const parsed: unknown = parseJson(String(text));
    if (Array.isArray(parsed) && parsed.every(isRecord)) return parsed;
  } catch {
    // Invalid JSON is refused below.
  }
  throw new FunctionFailure(400, 'The constraints must be a JSON list of records');
}

function wholeNumber(name: string, text: unknown, otherwise: number): number {
  if (text === undefined) return otherwise;
  if (typeof text !== 'string' || !/^\d{1,9}$/.test(text))
    throw new FunctionFailure(400, `${name} must be a number`);
  return Number(text);
}
