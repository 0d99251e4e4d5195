import type { Catalogue, Table } from './catalogue';
import { refusal, UnknownName } from './errors';
import type { Condition, Field, Filter } from './request';
import { arrayLiteral, quote, type Values } from './sql';

/** The rows to which a query's names and conditions refer. */
export interface Scope {
  catalogue: Catalogue;
  values: Values;
  table: Table;
  /** The alias of these rows in the SQL. */
  alias: string;
  /** The columns that the query has used so far. */
  used: Set<string>;
  /** The SQL that tells whether there are embedded rows of this name. Null if the query embeds none. */
  embedded: (name: string) => string | null;
}

interface Expression {
  sql: string;
  type: string;
}

const OPERATORS: Record<string, string> = {
  eq: '=',
  neq: '<>',
  gt: '>',
  gte: '>=',
  lt: '<',
  lte: '<=',
  like: 'like',
  ilike: 'ilike',
  match: '~',
  imatch: '~*',
  isdistinct: 'is distinct from',
  cs: '@>',
  cd: '<@',
  ov: '&&',
  sl: '<<',
  sr: '>>',
  nxl: '&>',
  nxr: '&<',
  adj: '-|-',
};
const PATTERNS = new Set(['like', 'ilike', 'match', 'imatch']);
const TEXT_SEARCHES: Record<string, string> = {
  fts: 'to_tsquery',
  plfts: 'plainto_tsquery',
  phfts: 'phraseto_tsquery',
  wfts: 'websearch_to_tsquery',
};
const STATES = new Map([
  ['null', 'null'],
  ['not_null', 'not null'],
  ['true', 'true'],
  ['false', 'false'],
  ['unknown', 'unknown'],
]);

/** Every table has this hidden column, though no list of its columns names it. */
const ROW_VERSION = 'xmin';

export function columnExpression({ table, alias, used }: Scope, name: string): Expression {
  const column = name === ROW_VERSION ? { type: 'xid' } : table.columns.get(name);
  if (!column) throw new UnknownName(400, '42703', `column ${table.name}.${name} does not exist`);
  used.add(name);
  return { sql: `${alias}.${quote(name)}`, type: column.type };
}

export function fieldExpression(scope: Scope, { name, path }: Field): Expression {
  const column = columnExpression(scope, name);
  if (path.length === 0) return column;
  const steps = path.map(({ key, asText }) => {
    const step = scope.values.add(key, /^-?\d{1,9}$/.test(key) ? 'integer' : 'text');
    return `${asText ? '->>' : '->'} ${step}`;
  });
  return {
    sql: `(to_jsonb(${column.sql}) ${steps.join(' ')})`,
    type: path.at(-1)!.asText ? 'text' : 'jsonb',
  };
}

export function conditionSql(scope: Scope, condition: Condition): string {
  const test =
    condition.kind === 'filter'
      ? filterSql(scope, condition)
      : condition.conditions.map((each) => conditionSql(scope, each)).join(` ${condition.kind} `);
  return condition.negated ? `(not (${test}))` : `(${test})`;
}

function filterSql(scope: Scope, filter: Filter): string {
  const { field, operator } = filter;
  const embedExists = field.path.length === 0 ? scope.embedded(field.name) : null;
  if (embedExists !== null) return embedTest(embedExists, filter);

  const { sql, type } = fieldExpression(scope, field);
  if (operator in TEXT_SEARCHES) return textSearch(scope, filter, sql, type);
  if (operator === 'is') return `${sql} is ${state(filter)}`;
  if (operator === 'in') {
    const listType = `${type}[]`;
    const list = scope.values.add(arrayLiteral(filter.value as string[]), listType);
    // With `select`, PostgreSQL reads the list once and not again for each row.
    return `${sql} = any ((select ${list})::${listType})`;
  }
  const isPattern = PATTERNS.has(operator);
  const valueType = isPattern ? 'text' : type;
  const value = operator.endsWith('like') ? String(filter.value).replaceAll('*', '%') : String(filter.value);
  return filter.quantifier
    ? `${sql} ${OPERATORS[operator]} ${filter.quantifier} (${scope.values.add(value, `${valueType}[]`)})`
    : `${sql} ${OPERATORS[operator]} ${scope.values.add(value, valueType)}`;
}

function textSearch(
  { values }: Scope,
  { operator, language, value }: Filter,
  sql: string,
  type: string,
): string {
  const configuration = language === null ? '' : `${values.add(language, 'regconfig')}, `;
  const document = type === 'tsvector' ? sql : `to_tsvector(${configuration}${sql})`;
  return `${document} @@ ${TEXT_SEARCHES[operator]}(${configuration}${values.add(String(value))})`;
}

function state({ value }: Filter): string {
  const known = STATES.get(String(value).toLowerCase());
  if (known) return known;
  throw refusal(400, 'PGRST100', `"failed to parse filter (is.${String(value)})" (line 1, column 4)`, {
    details: `unexpected ${JSON.stringify(value)} expecting null, not_null, true, false or unknown`,
  });
}

function embedTest(exists: string, filter: Filter): string {
  const wanted = filter.operator === 'is' ? state(filter) : '';
  if (wanted === 'null') return `not ${exists}`;
  if (wanted === 'not null') return exists;
  throw refusal(400, 'PGRST120', `Bad operator on the '${filter.field.name}' embedded resource`, {
    details: 'Only is null or not is null filters are allowed on embedded resources',
  });
}
