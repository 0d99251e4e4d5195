import type { FunctionBackend } from '../functionBackend';
import { isRecord, type JsonRecord } from '../json';
import { FunctionFailure } from './call';

const LONGEST_MS = 30_000;

interface Question {
  /** A record is sent as JSON. */
  body: JsonRecord | Buffer;
  /** The media type of a file. */
  type?: string;
  /** The token of the person in whose name this is asked. Without it, all rights are used. */
  token?: string;
}

export class ProjectRefusal extends FunctionFailure {
  constructor(
    status: number,
    sentence: string,
    /** The sign-in service's name for the reason. */
    readonly code: string,
  ) {
    super(status, sentence);
  }
}

/**
 * Asks the project's own services, which keep its files (`storage/v1/…`) and its accounts (`auth/v1/…`). They see nothing of a
 * transaction that is still open. Fails with the status and the words of a refusal.
 */
export async function askProject<Answer = JsonRecord>(
  { project, tokens }: FunctionBackend,
  method: 'POST' | 'DELETE',
  path: string,
  { body, type = 'application/json', token = tokens.serviceKey }: Question,
): Promise<Answer> {
  const answer = await fetch(`${project}/${path}`, {
    method,
    headers: { apikey: tokens.serviceKey, authorization: `Bearer ${token}`, 'content-type': type },
    body: Buffer.isBuffer(body) ? new Uint8Array(body) : JSON.stringify(body),
    signal: AbortSignal.timeout(LONGEST_MS),
  }).catch((error: Error) => {
    console.error(`${method} ${project}/${path}`, error);
    throw new FunctionFailure(503, 'The server can’t be reached. Please try again.');
  });
  const told: unknown = await answer.json().catch(() => null);
  if (answer.ok) return told as Answer;
  const { message, msg, error_code, statusCode } = isRecord(told) ? told : {};
  const sentence = String(message ?? msg ?? 'The project refused this');
  // The file store answers 400 to nearly everything. The status that it means stands in the body.
  const status = Number(statusCode) || answer.status;
  // This is about the server's own key. The caller would take a 401 for a fault of their sign-in.
  if (status === 401) throw new Error(`The project refuses the server’s secret key: ${sentence}`);
  throw new ProjectRefusal(status, sentence, String(error_code));
}
