import { nestsTooDeep } from '../../server/json';
import type { WatchedTable } from './tables';

/** A condition on the changed row, named `changed`, and the values of its parameters from $2 on. */
export interface Condition {
  sql: string;
  values: unknown[];
}

const COMPARISONS: Record<string, string> = {
  eq: '=',
  neq: '<>',
  lt: '<',
  lte: '<=',
  gt: '>',
  gte: '>=',
  isdistinct: 'is distinct from',
};
const PATTERNS: Record<string, string> = { like: 'like', ilike: 'ilike', match: '~', imatch: '~*' };
const STATES = ['null', 'true', 'false', 'unknown'];

/** Reads filters such as `status=eq.open,id=not.in.(1,2)`: all of them must hold. */
export function conditionOf(filter: string, table: WatchedTable): Condition {
  if (nestsTooDeep(filter, false)) throw new Error('the filter is nested too deep');
  const values: unknown[] = [];
  const parts = splitList(filter).map((part) => {
    const [, name = '', not, operator = '', value = ''] =
      /^(.+?)=(not\.)?([a-z]+)\.(.*)$/s.exec(part.trim()) ?? [];
    const column = table.columns.find((candidate) => candidate.name === name);
    if (!column) throw new Error(`invalid column for filter ${name || part}`);
    const field = `changed.${column.quoted}`;
    const holds = comparison(operator, value, field, column.cast, (given) => `$${values.push(given) + 1}`);
    return not ? `not (${holds})` : holds;
  });
  return { sql: parts.join(' and '), values };
}

function comparison(
  operator: string,
  value: string,
  field: string,
  type: string,
  parameter: (value: unknown) => string,
): string {
  if (Object.hasOwn(COMPARISONS, operator)) {
    return `${field} ${COMPARISONS[operator]} ${parameter(unquoted(value))}::text::${type}`;
  }
  if (Object.hasOwn(PATTERNS, operator)) {
    return `${field}::text ${PATTERNS[operator]} ${parameter(unquoted(value))}::text`;
  }
  if (operator === 'in' && value.startsWith('(') && value.endsWith(')')) {
    const items = splitList(value.slice(1, -1)).map(unquoted);
    return `${field} = any (${parameter(items)}::text[]::${type}[])`;
  }
  if (operator === 'is' && STATES.includes(value)) return `${field} is ${value}`;
  throw new Error(`invalid filter ${operator}.${value}`);
}

/** Splits at the commas that stand outside quotes and brackets. A quote encloses only what begins with it. */
function splitList(text: string): string[] {
  const parts: string[] = [];
  let [start, depth, isQuoted] = [0, 0, false];
  for (let place = 0; place < text.length; place++) {
    const character = text[place]!;
    if (isQuoted) {
      if (character === '\\') place++;
      else if (character === '"') isQuoted = false;
    } else if (character === '"') isQuoted = place === start || '.(,'.includes(text[place - 1]!);
    else if (character === '(') depth++;
    else if (character === ')') depth--;
    else if (character === ',' && depth <= 0) {
      parts.push(text.slice(start, place));
      start = place + 1;
    }
  }
  return [...parts, text.slice(start)].filter((part) => part !== '');
}

function unquoted(value: string): string {
  return /^".*"$/s.test(value) ? value.slice(1, -1).replace(/\\(.)/gs, '$1') : value;
}
