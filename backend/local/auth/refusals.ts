import { json, Refusal } from '../../server/requests';

const VERSION = 'x-supabase-api-version';

/** A refusal as the sign-in service words it: clients decide by the code. */
export function refuse(
  status: number,
  code: string,
  message: string,
  more: Record<string, unknown> = {},
): Refusal {
  return new Refusal(status, { code: status, error_code: code, msg: message, ...more });
}

/** The same refusal for a client that names the newer version of this interface, as the published library does. */
export async function inVersionOf(request: Request, { response }: Refusal): Promise<Response> {
  const version = request.headers.get(VERSION);
  const { error_code, msg, ...more } = (await response.clone().json()) as Record<string, unknown>;
  if (!version || !error_code) return response;
  return json({ ...more, code: error_code, message: msg }, response.status, { [VERSION]: version });
}
