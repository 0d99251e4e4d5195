import { FunctionFailure } from '../server/functions/call';

interface Question extends RequestInit {
  longestMs: number;
}

/**
 * Asks one of the firm's services for JSON. `name` says in a sentence who didn't answer. Fails with 503 then: what was asked
 * may have been done.
 */
export async function askService(
  name: string,
  address: string,
  { longestMs, ...request }: Question,
): Promise<{ isDone: boolean; told: unknown }> {
  try {
    const answer = await fetch(address, { ...request, signal: AbortSignal.timeout(longestMs) });
    if (answer.status >= 500) throw new Error(`${answer.status} ${await answer.text()}`);
    return { isDone: answer.ok, told: await answer.json() };
  } catch (error) {
    console.error(`${name} didn’t answer:`, error);
    throw new FunctionFailure(503, `${name} didn’t answer. Please try again.`);
  }
}

/** Fails for a reason that only the firm's IT can mend, and that stands in the server's log. */
export function failInside(sentence: string, reason: unknown): never {
  console.error(`${sentence} The reason:`, reason);
  throw new FunctionFailure(500, sentence);
}
