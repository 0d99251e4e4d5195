import type { FunctionBackend } from '../../server/functionBackend';
import { FunctionFailure } from '../../server/functions/call';
import { isRecord, type JsonRecord } from '../../server/json';

const LONGEST_MS = 10_000;

/** Runs a workflow of the legacy service that needs no token. Null if the service refuses. */
export async function runLegacyWorkflow(
  { legacy }: FunctionBackend,
  name: 'login' | 'reset-pw',
  body: JsonRecord,
): Promise<JsonRecord | null> {
  if (!legacy) throw new FunctionFailure(501, 'This server knows no legacy service.');
  const answer = await fetch(`${legacy}/${name}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(LONGEST_MS),
  }).catch((error: Error) => {
    console.error(`${legacy}/${name}`, error);
  });
  if (!answer || answer.status >= 500) {
    throw new FunctionFailure(503, 'The legacy service can’t be reached. Please try again.');
  }
  const told: unknown = await answer.json().catch(() => null);
  if (!answer.ok || !isRecord(told)) return null;
  return isRecord(told.response) ? told.response : {};
}
