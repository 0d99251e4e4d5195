import type { ProjectTokens } from './functionBackend';
import { parseJson } from './json';
import type { Identity } from './tokens';

/** A service answers the requests below its path. It may throw a `Refusal`. */
export type Service<Host> = (request: Request, backend: Host) => Promise<Response>;

/** Ends a request with this answer, wherever in a service it is thrown. */
export class Refusal extends Error {
  readonly response: Response;

  constructor(status: number, body: Record<string, unknown>, headers?: Record<string, string>) {
    super(String(body.message ?? body.msg ?? body.error ?? status));
    this.response = json(body, status, headers);
  }
}

export function json(body: unknown, status = 200, headers: Record<string, string> = {}): Response {
  return new Response(JSON.stringify(body), {
    status,
    headers: { 'content-type': 'application/json; charset=utf-8', ...headers },
  });
}

/** The request's body as JSON; an empty one counts as an empty record. */
export async function readJson(request: Request): Promise<unknown> {
  const text = await request.text();
  if (text.trim() === '') return {};
  return parseJson(text);
}

/** What follows the prefix in the request's path, decoded; null when it cannot be. */
export function pathParts(request: Request, prefix: string): string[] | null {
  try {
    return new URL(request.url).pathname.slice(prefix.length).split('/').map(decodeURIComponent);
  } catch {
    return null;
  }
}

export function bearerOf(request: Request): string | null {
  return request.headers.get('authorization')?.replace(/^bearer\s+/i, '') || null;
}

/**
 * Who is asking. As at the hosted service, the project's key comes in `apikey` (header or query) and the signed-in
 * user's token as bearer; a bearer alone counts as both.
 */
export async function identify(request: Request, tokens: Pick<ProjectTokens, 'read'>): Promise<Identity> {
  const bearer = bearerOf(request);
  const key = request.headers.get('apikey') ?? new URL(request.url).searchParams.get('apikey') ?? bearer;
  if (!key) {
    throw new Refusal(401, {
      message: 'No API key found in request',
      hint: 'No `apikey` request header or url param was found.',
    });
  }
  const project = await tokens.read(key);
  if (project === 'invalid') throw new Refusal(401, { message: 'Invalid API key' });

  const caller = bearer && bearer !== key ? await tokens.read(bearer) : project;
  if (caller === 'expired') throw tokenRefused('PGRST303', 'JWT expired');
  if (caller === 'invalid') throw tokenRefused('PGRST301', 'JWSError JWSInvalidSignature');
  return caller;
}

function tokenRefused(code: string, message: string): Refusal {
  return new Refusal(
    401,
    { code, details: null, hint: null, message },
    { 'www-authenticate': `Bearer error="invalid_token", error_description="${message}"` },
  );
}

/** What the service answers, also when it refuses or fails. */
export async function answerOf<Host>(
  service: Service<Host>,
  request: Request,
  backend: Host,
): Promise<Response> {
  try {
    return await service(request, backend);
  } catch (error) {
    if (error instanceof Refusal) return error.response;
    console.error(`${request.method} ${new URL(request.url).pathname}`, error);
    return json({ message: 'Internal server error' }, 500);
  }
}
