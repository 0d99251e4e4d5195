import { callSql, type Arguments } from './call';
import type { Catalogue, Procedure, Table } from './catalogue';
import type { Scope } from './conditions';
import { refusal } from './errors';
import { isFilter } from './parseFilter';
import { parseNames, parseQuery } from './parseQuery';
import { newContext, selection, type Selection } from './read';
import type { Query } from './request';
import { publicName, quote, Values } from './sql';
import { deleteSql, insertSql, updateSql } from './write';

/** The parts of a request. */
export interface Asked {
  method: string;
  /** The name of the table or procedure. */
  name: string;
  isCall: boolean;
  parameters: URLSearchParams;
  preferences: Map<string, string>;
  range: string | null;
  body: string;
}

/** The parts of the SQL statement that answers a request. */
export interface Plan {
  values: Values;
  /** A part that runs first, such as an insert. The selection reads its rows. */
  source: { name: string; sql: string } | null;
  /** Null if the answer needs no rows. */
  selection: Selection | null;
  offset: number;
  /** The called procedure, if the request is a call. */
  procedure: Procedure | null;
}

const CALLED = 'called';
const WRITTEN = 'written';
const NOT_ARGUMENTS = new Set(['select', 'order', 'limit', 'offset', 'and', 'or', 'apikey']);

export function planFor(asked: Asked, catalogue: Catalogue): Plan {
  if (asked.isCall) return planCall(asked, catalogue);
  const table = catalogue.table(asked.name);
  return asked.method === 'GET' ? planRead(asked, catalogue, table) : planWrite(asked, catalogue, table);
}

function planRead(asked: Asked, catalogue: Catalogue, table: Table): Plan {
  const query = withRange(parseQuery(asked.parameters), asked.range);
  const values = new Values();
  return {
    values,
    source: null,
    selection: selection(newContext(catalogue, values, true), query, table),
    offset: query.offset,
    procedure: null,
  };
}

function withRange(query: Query, range: string | null): Query {
  const found = /^(?:items=)?(\d{1,15})-(\d{1,15})?$/.exec(range ?? '');
  if (!found || query.limit !== null || query.offset > 0) return query;
  const [first, last] = [Number(found[1]), found[2] === undefined ? null : Number(found[2])];
  if (last !== null && last < first) {
    throw refusal(416, 'PGRST103', 'Requested range not satisfiable', {
      details: 'The lower boundary must be lower than or equal to the upper boundary in the Range header.',
    });
  }
  return { ...query, offset: first, limit: last === null ? null : last - first + 1 };
}

function planWrite(asked: Asked, catalogue: Catalogue, table: Table): Plan {
  const values = new Values();
  const context = newContext(catalogue, values, false);
  const query = parseQuery(asked.parameters);
  const wanted = asked.preferences.get('return');
  const selected =
    wanted === 'representation'
      ? selection(context, { ...query, conditions: [] }, table, WRITTEN)
      : wanted === 'headers-only' && table.primaryKey.length > 0
        ? selection(context, parseQuery([['select', table.primaryKey.map(quote).join()]]), table, WRITTEN)
        : null;

  const scope: Scope = {
    catalogue,
    values,
    table,
    alias: context.nextAlias(),
    used: new Set(),
    embedded: () => null,
  };
  const returned =
    [...(selected?.used ?? [])].map((name) => `${scope.alias}.${quote(name)}`).join(', ') || '1';
  const command = writeSql(asked, scope, query);
  const sql =
    command === null
      ? `select ${returned} from ${publicName(table.name)} ${scope.alias} where false`
      : `${command} returning ${returned}`;
  return {
    values,
    source: { name: WRITTEN, sql },
    selection: selected,
    offset: 0,
    procedure: null,
  };
}

function writeSql(asked: Asked, scope: Scope, query: Query): string | null {
  const { method, parameters, preferences, body } = asked;
  const columns = parseNames(parameters.get('columns') ?? '', 'columns parameter');
  if (method === 'DELETE') return deleteSql(scope, query.conditions);
  if (method === 'PATCH') return updateSql(scope, query.conditions, body, columns);
  const resolution = preferences.get('resolution');
  return insertSql(scope, {
    body,
    columns,
    missingIsDefault: preferences.get('missing') === 'default',
    duplicates:
      resolution === 'merge-duplicates' ? 'merge' : resolution === 'ignore-duplicates' ? 'ignore' : 'fail',
    conflictColumns: parseNames(parameters.get('on_conflict') ?? '', 'on_conflict parameter'),
  });
}

function planCall(asked: Asked, catalogue: Catalogue): Plan {
  const values = new Values();
  const { given, rest } =
    asked.method === 'GET' ? split(asked.parameters) : { given: asked, rest: asked.parameters };
  const { procedure, sql, row } = callSql(catalogue, values, asked.name, given);
  const query = withRange(parseQuery(procedure.row ? rest : [...rest].filter(isPage)), asked.range);
  return {
    values,
    source: { name: CALLED, sql },
    selection: selection(newContext(catalogue, values, true), query, row, CALLED),
    offset: query.offset,
    procedure,
  };
}

/** Whether a parameter is a limit or an offset. Nothing else applies to procedures that return plain values. */
const isPage = ([name]: [string, string]) => name === 'limit' || name === 'offset';

function split(parameters: URLSearchParams): { given: Arguments; rest: [string, string][] } {
  const texts = new Map<string, string>();
  const rest: [string, string][] = [];
  for (const [name, value] of parameters) {
    if (NOT_ARGUMENTS.has(name) || name.includes('.') || isFilter(value)) rest.push([name, value]);
    else texts.set(name, value);
  }
  return { given: { texts }, rest };
}
