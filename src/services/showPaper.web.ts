import { openBeside } from './openBeside';
import { paperRequest } from './paperRequest';

const KEPT_FOR_MS = 60_000;

/** Downloads a PDF from a server function, and opens it in a new tab. */
export async function showPaper(name: string, query: Record<string, string>): Promise<void> {
  const { address, headers } = await paperRequest(name, query);
  const answer = await fetch(address, { headers });
  if (!answer.ok) throw new Error(`The server answered ${answer.status}`);
  const paper = URL.createObjectURL(await answer.blob());
  await openBeside(paper);
  setTimeout(() => URL.revokeObjectURL(paper), KEPT_FOR_MS);
}
