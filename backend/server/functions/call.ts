import { isDatabaseFault } from '../databaseFault';
import type { FunctionBackend, Sql } from '../functionBackend';
import { isRecord, parseForm, parseJson } from '../json';
import { json } from '../requests';
import { SERVICE, type Identity } from '../tokens';

/**
 * What a server function or a page is given. What it returns becomes the response's JSON, unless it is a `Response` already.
 */
export interface Call<Caller> {
  /** The record in the request's body, together with the values in its address. */
  body: Record<string, unknown>;
  caller: Caller;
  request: Request;
  backend: FunctionBackend;
  /** Works on the database, all or nothing, with the rights of the service key. */
  asService<Result>(work: (sql: Sql) => Promise<Result>): Promise<Result>;
}

export interface FunctionCall extends Call<Identity> {
  /** Works on the database, all or nothing, with the caller's own rights. */
  asCaller<Result>(work: (sql: Sql) => Promise<Result>): Promise<Result>;
}

/** Ends a call with another status than 200. A text is put into the service's usual error body. */
export class FunctionFailure extends Error {
  constructor(
    readonly status: number,
    readonly body: string | Record<string, unknown>,
  ) {
    super(typeof body === 'string' ? body : JSON.stringify(body));
  }
}

/** The service has understood what it was asked for, and won't do it, however often it is asked again. */
export class RefusedForGood extends FunctionFailure {
  constructor(sentence: string) {
    super(409, sentence);
  }
}

/** The text in this field, or a failure that names the field. */
export function textIn(body: Record<string, unknown>, field: string): string {
  const value = body[field];
  if (typeof value !== 'string' || value === '') throw new FunctionFailure(400, `${field} is required`);
  return value;
}

/** The caller's account id. Refuses people who aren't signed in, and onlookers. */
export function signedInUser({ caller }: FunctionCall): string {
  if (!caller.userId) throw new FunctionFailure(401, 'Sign in first');
  if (caller.claims.act) throw new FunctionFailure(403, "You can't do this while viewing as somebody else");
  return caller.userId;
}

export async function startCall<Caller>(
  request: Request,
  backend: FunctionBackend,
  caller: Caller,
): Promise<Call<Caller>> {
  const query = Object.fromEntries(new URL(request.url).searchParams);
  const sent = await sentBody(request);
  if (!isRecord(sent)) throw new FunctionFailure(400, 'The body must be a JSON record');
  return {
    body: { ...query, ...sent },
    caller,
    request,
    backend,
    asService: (work) => backend.database.as(SERVICE, work),
  };
}

/** Reads the request's body, which is JSON, or a form if a web page sends it. */
async function sentBody(request: Request): Promise<unknown> {
  const text = await request.text();
  const isForm = request.headers.get('content-type')?.startsWith('application/x-www-form-urlencoded');
  try {
    return isForm && !text.startsWith('{') ? parseForm(text) : parseJson(text || '{}');
  } catch {
    return null;
  }
}

/** Turns the result of the work, or its error, into a response. */
export async function answerWith(
  work: () => Promise<unknown>,
  errorBody: (message: string, status: number) => Record<string, unknown>,
): Promise<Response> {
  try {
    const answer = await work();
    return answer instanceof Response ? answer : json(answer ?? {});
  } catch (error) {
    const { status, body } = error instanceof FunctionFailure ? error : failureOf(error);
    return json(typeof body === 'string' ? errorBody(body, status) : body, status);
  }
}

/** Callers are told of errors that come from their values or rights. All other errors are only logged. */
function failureOf(error: unknown): FunctionFailure {
  const status = isDatabaseFault(error) ? databaseStatus(error.code) : 500;
  if (isDatabaseFault(error) && status < 500) return new FunctionFailure(status, error.message);
  console.error(error);
  return new FunctionFailure(500, 'Internal server error');
}

function databaseStatus(code: string): number {
  if (code === '42501') return 403;
  if (code === 'P0002') return 404;
  if (code === '23505') return 409;
  return /^(22|23|P0)/.test(code) ? 400 : 500;
}
