import type { Sql } from '../../server/functionBackend';
import { FunctionFailure, startCall } from '../../server/functions/call';
import type { Backend } from '../backend';
import type { Database } from '../database';
import { quote } from '../rest/sql';
import { columnNamed, toSent, toStored, type Columns } from './fields';
import { searchOf } from './search';

interface Found {
  record: Record<string, unknown>;
  total: number;
}

/**
 * Reads and writes the legacy service's records through the views of the schema `legacy`, one for each type. The views and
 * the rights of the role `legacy_app` decide what callers may do.
 */
export async function answerRecords(
  type: string,
  id: string | undefined,
  userId: string,
  request: Request,
  backend: Backend,
): Promise<unknown> {
  const { body } = await startCall(request, backend, userId);
  return asTokenHolder(backend.database, userId, async (sql) => {
    const columns = await columnsOf(sql, type);
    const view = `legacy.${quote(type)}`;
    switch (`${request.method} ${id === undefined ? 'type' : 'record'}`) {
      case 'GET type':
        return { response: await find(sql, view, columns, body) };
      case 'GET record':
        return { response: await read(sql, view, columns, id) };
      case 'POST type':
        return { status: 'success', id: await create(sql, view, columns, body) };
      case 'PATCH record':
        return change(sql, view, columns, id, body);
      case 'DELETE record':
        return done(await sql.query(`delete from ${view} where _id = $1 returning _id`, [id]));
      default:
        throw new FunctionFailure(405, 'This cannot be done here');
    }
  });
}

function asTokenHolder<Result>(
  database: Database,
  userId: string,
  work: (sql: Sql) => Promise<Result>,
): Promise<Result> {
  return database.asOwner(async (sql) => {
    await sql.query(`select set_config('legacy.user_id', $1, true), set_config('role', 'legacy_app', true)`, [
      userId,
    ]);
    return work(sql);
  });
}

async function columnsOf(sql: Sql, type: string): Promise<Columns> {
  // `information_schema` lists only what the role may use, so the tables beside the views stay out of reach.
  const { rows } = await sql.query<{ name: string; type: string }>(
    `select column_name as name, format('%I.%I', udt_schema, udt_name) as type from information_schema.columns
     where table_schema = 'legacy' and table_name = $1`,
    [type],
  );
  if (rows.length === 0) throw new FunctionFailure(404, `There is no type ${type}`);
  return new Map(rows.map((column) => [column.name, column.type]));
}

async function find(sql: Sql, view: string, columns: Columns, query: Record<string, unknown>) {
  const { where, order, values, cursor, limit } = searchOf(query, columns);
  const { rows } = await sql.query<Found>(
    `select to_jsonb(found) as record, count(*) over ()::int as total from ${view} found
     where ${where} order by ${order} offset ${cursor} limit ${limit}`,
    values,
  );
  return {
    cursor,
    results: rows.map(({ record }) => toSent(record, columns)),
    count: rows.length,
    remaining: rows[0] ? rows[0].total - cursor - rows.length : 0,
  };
}

async function read(sql: Sql, view: string, columns: Columns, id: string | undefined) {
  const { rows } = await sql.query<Found>(
    `select to_jsonb(found) as record from ${view} found where _id = $1`,
    [id],
  );
  if (!rows[0]) throw new FunctionFailure(404, 'There is no such record');
  return toSent(rows[0].record, columns);
}

async function create(sql: Sql, view: string, columns: Columns, body: Record<string, unknown>) {
  const names = sentNames(body, columns).join(', ');
  const { rows } = await sql.query<{ _id: string }>(
    `insert into ${view} (${names}) select ${names} from jsonb_populate_record(null::${view}, $1) returning _id`,
    [storedRecord(body, columns)],
  );
  return rows[0]?._id;
}

async function change(
  sql: Sql,
  view: string,
  columns: Columns,
  id: string | undefined,
  body: Record<string, unknown>,
): Promise<Response> {
  const changes = sentNames(body, columns).map((name) => `${name} = sent.${name}`);
  return done(
    await sql.query(
      `update ${view} kept set ${changes.join(', ')} from jsonb_populate_record(null::${view}, $1) sent
       where kept._id = $2 returning kept._id`,
      [storedRecord(body, columns), id],
    ),
  );
}

function done({ rows }: { rows: unknown[] }): Response {
  if (rows.length === 0) throw new FunctionFailure(404, 'There is no such record');
  return new Response(null, { status: 204 });
}

function sentNames(body: Record<string, unknown>, columns: Columns): string[] {
  const names = Object.keys(body);
  if (names.length === 0) throw new FunctionFailure(400, 'No fields were sent');
  return names.map((name) => columnNamed(name, columns));
}

function storedRecord(body: Record<string, unknown>, columns: Columns): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(body).map(([name, value]) => [name, toStored(name, value, columns)]),
  );
}
