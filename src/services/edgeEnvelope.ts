import { formatErrorForUser } from '../lib/text/errorText';

/** What a server function answered: its results, or why it refused. */
export type EdgeEnvelope =
  | { ok: true; payload: Record<string, unknown> }
  | {
      ok: false;
      payload: Record<string, unknown> | null;
      errorCode: string;
      errorMessage?: string;
    };

interface InvokeAnswer {
  data: unknown;
  error: unknown;
}

/** Reads the answer of `invokeEdgeFunction`, also when it came with a failure status. Never throws. */
export async function parseEfEnvelope({ data, error }: InvokeAnswer): Promise<EdgeEnvelope> {
  const payload = isRecord(data) ? data : await readRefusal(error);
  if (payload?.ok === true) return { ok: true, payload };
  if (payload?.ok === false) {
    const { code, message } = isRecord(payload.error) ? payload.error : {};
    return { ok: false, payload, errorCode: textOf(code) ?? 'server_error', errorMessage: textOf(message) };
  }
  const errorMessage = isRecord(error) ? textOf(error.message) : undefined;
  return {
    ok: false,
    payload: null,
    errorCode: 'server_error',
    errorMessage: errorMessage ?? 'Unexpected response from server',
  };
}

/** Puts words for the user into the error: the server's own, if it sent any. The raw answer can still be read afterwards. */
export async function withServersWords<Answer extends { error: { message: string } | null }>(
  answer: Answer,
  failure?: string,
): Promise<Answer> {
  if (answer.error) {
    const { context } = answer.error as { context?: unknown };
    const body = await readRefusal({ context: context instanceof Response ? context.clone() : context });
    const { message } = isRecord(body?.error) ? body.error : (body ?? {});
    const otherwise = failure && context instanceof Response ? `${failure} (${context.status})` : failure;
    answer.error.message = textOf(body?.error) ?? textOf(message) ?? formatErrorForUser(context, otherwise);
  }
  return answer;
}

/** With a failure status, the client hands over the raw response as the error's context. */
async function readRefusal(error: unknown): Promise<Record<string, unknown> | null> {
  try {
    const body: unknown = JSON.parse(await (error as { context: Response }).context.text());
    return isRecord(body) ? body : null;
  } catch {
    return null;
  }
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

/** A text from a server's answer. Undefined if it is empty or no text. */
export function textOf(value: unknown): string | undefined {
  return typeof value === 'string' && value ? value : undefined;
}
