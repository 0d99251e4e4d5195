import { isDatabaseFault } from '../../server/databaseFault';
import type { Sql } from '../../server/functionBackend';
import { identify, type Service } from '../../server/requests';
import type { Identity } from '../../server/tokens';
import type { Backend } from '../backend';
import { Catalogue } from './catalogue';
import { databaseRefusal, refusal, UnknownName } from './errors';
import { readFormat, type Format } from './format';
import { planFor, type Asked, type Plan } from './plan';
import { MERGED_ROWS } from './write';

const PATH = /^\/rest\/v1\/(rpc\/)?([^/]+)\/?$/;
const METHODS = new Set(['GET', 'HEAD', 'POST', 'PATCH', 'DELETE']);

/** The tables, views and procedures of the schema `public`, as the published client library asks for them. */
export function restService(): Service<Backend> {
  let catalogue: Catalogue | null = null;

  return async (request, backend) => {
    const identity = await identify(request, backend.tokens);
    const asked = await takeApart(request);
    const format = readFormat(request.headers.get('accept'));
    catalogue ??= await Catalogue.read(backend.database);
    let plan: Plan;
    try {
      plan = planFor(asked, catalogue);
    } catch (error) {
      if (!(error instanceof UnknownName)) throw error;
      catalogue = await Catalogue.read(backend.database);
      plan = planFor(asked, catalogue);
    }
    const result = await run(backend, identity, asked, plan, format, request.headers);
    const response = respond(asked, plan, format, result);
    return request.method === 'HEAD' ? new Response(null, response) : response;
  };
}

async function takeApart(request: Request): Promise<Asked> {
  const { pathname, searchParams } = new URL(request.url);
  const [, call, encodedName] = PATH.exec(pathname) ?? [];
  const name = decoded(encodedName);
  if (name === null) throw refusal(404, 'PGRST125', 'Invalid path specified in request URL');
  if (!METHODS.has(request.method)) {
    throw refusal(405, 'PGRST117', `Unsupported HTTP method: ${request.method}`);
  }
  const method = request.method === 'HEAD' ? 'GET' : request.method;
  if (call && method !== 'GET' && method !== 'POST') {
    throw refusal(405, 'PGRST101', `Cannot use the ${method} method on RPC`);
  }
  const schema = request.headers.get(method === 'GET' ? 'accept-profile' : 'content-profile') ?? 'public';
  if (schema !== 'public') {
    throw refusal(406, 'PGRST106', `Invalid schema: ${schema}`, {
      hint: 'Only the following schemas are exposed: public',
    });
  }
  return {
    method,
    name,
    isCall: Boolean(call),
    parameters: searchParams,
    preferences: readPreferences(request.headers.get('prefer')),
    range: method === 'GET' ? request.headers.get('range') : null,
    body: await request.text(),
  };
}

function decoded(text: string | undefined): string | null {
  try {
    return text === undefined ? null : decodeURIComponent(text);
  } catch {
    return null;
  }
}

/** Of a preference that is given twice, the first counts. */
function readPreferences(header: string | null): Map<string, string> {
  const preferences = new Map<string, string>();
  for (const preference of (header ?? '').split(',')) {
    const [name, value] = preference.trim().split('=');
    if (name && value && !preferences.has(name)) preferences.set(name, value);
  }
  return preferences;
}

interface Result {
  body: string | null;
  rows: number;
  /** The number of all matching rows, if the client asked for it. */
  total: number | null;
  merged: number;
}

async function run(
  backend: Backend,
  identity: Identity,
  asked: Asked,
  plan: Plan,
  format: Format,
  headers: Headers,
): Promise<Result> {
  try {
    const work = async (sql: Sql) => {
      const result = await execute(sql, asked, plan, format);
      check(asked, plan, format, result);
      return result;
    };
    return await backend.database.as(identity, work, headers);
  } catch (error) {
    throw isDatabaseFault(error) ? databaseRefusal(error, identity) : error;
  }
}

async function execute(sql: Sql, asked: Asked, plan: Plan, format: Format): Promise<Result> {
  const isUpsert = asked.preferences.get('resolution') === 'merge-duplicates' && asked.method === 'POST';
  if (isUpsert) await sql.query(`select set_config('${MERGED_ROWS}', '0', true)`);

  // Calls by GET must not change anything. A transaction that was made read-only stays so, unless it goes back to a
  // savepoint.
  const isReadOnly = asked.isCall && asked.method === 'GET';
  if (isReadOnly) await sql.query('savepoint before_reading');
  if (isReadOnly) await sql.query('set transaction read only');
  const { rows } = await sql.query<Omit<Result, 'merged'>>(statement(asked, plan, format), plan.values.list);
  if (isReadOnly) await sql.query('rollback to savepoint before_reading');

  const merged = isUpsert
    ? (await sql.query<{ merged: number }>(`select current_setting('${MERGED_ROWS}')::int as merged`))
        .rows[0]!.merged
    : 0;
  return { ...rows[0]!, merged };
}

function statement(asked: Asked, { source, selection, procedure }: Plan, format: Format): string {
  const page = selection?.sql ?? `select from ${source!.name}`;
  const isCounted = asked.preferences.has('count');
  const total = isCounted
    ? `(select count(*)::int from (${selection?.allRows ?? `select from ${source!.name}`}) every_row)`
    : 'null';
  return `with ${source ? `${source.name} as (${source.sql}), ` : ''}page as (${page})
    select ${selection ? format.body(procedure) : 'null'} as body, count(*)::int as rows, ${total} as total from page`;
}

/** Fails if the result isn't what the client has demanded, which undoes the transaction. */
function check(asked: Asked, plan: Plan, format: Format, { rows, total }: Result): void {
  if (format.isSingle && rows !== 1 && plan.procedure?.returnType !== 'void') {
    throw refusal(406, 'PGRST116', 'Cannot coerce the result to a single JSON object', {
      details: `The result contains ${rows} rows`,
    });
  }
  const most =
    asked.preferences.get('handling') === 'strict' ? asked.preferences.get('max-affected') : undefined;
  if (most !== undefined && rows > Number(most) && (asked.isCall || /PATCH|DELETE/.test(asked.method))) {
    throw refusal(400, 'PGRST124', 'Query result exceeds max-affected preference constraint', {
      details: `The query affects ${rows} rows`,
    });
  }
  if (total !== null && plan.offset > total) {
    throw refusal(416, 'PGRST103', 'Requested range not satisfiable', {
      details: `An offset of ${plan.offset} was requested, but there are only ${total} rows.`,
      headers: { 'content-range': `*/${total}` },
    });
  }
}

function respond(asked: Asked, plan: Plan, format: Format, result: Result): Response {
  const { body, rows, total, merged } = result;
  const isShown = asked.method === 'GET' || asked.method === 'PATCH' || asked.isCall;
  const range = isShown && rows > 0 ? `${plan.offset}-${plan.offset + rows - 1}` : '*';
  const headers: Record<string, string> = { 'content-range': `${range}/${total ?? '*'}` };

  const wanted =
    asked.preferences.get('return') ?? (asked.method === 'GET' || asked.isCall ? 'representation' : '');
  const isInsert = asked.method === 'POST' && !asked.isCall;
  const insertStatus = merged > 0 && merged === rows ? 200 : 201;
  if (plan.procedure?.returnType === 'void' || wanted !== 'representation') {
    if (wanted === 'headers-only' && isInsert && body && rows === 1)
      headers.location = location(asked.name, body);
    return new Response(null, { status: isInsert ? insertStatus : 204, headers });
  }
  headers['content-type'] = `${format.type}; charset=utf-8`;
  const text = format.finish(body!, plan);
  const isPartial = (asked.method === 'GET' || asked.isCall) && total !== null && rows < total;
  return new Response(text, { status: isInsert ? insertStatus : isPartial ? 206 : 200, headers });
}

function location(table: string, body: string): string {
  const [row] = JSON.parse(body) as Record<string, unknown>[];
  const key = new URLSearchParams(Object.entries(row!).map(([name, value]) => [name, `eq.${String(value)}`]));
  return `/${encodeURIComponent(table)}?${key.toString()}`;
}
