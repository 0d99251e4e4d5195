import { openBeside } from './openBeside';
import { paperRequest } from './paperRequest';

const KEPT_FOR_MS = 60_000;

/** Fetches a PDF that a server function writes, and opens it in a tab of its own. */
export async function showPaper(name: string, query: Record<string, string>): Promise<void> {
  const { address, headers } = await paperRequest(name, query);
  const answer = await fetch(address, { headers });
  if (!answer.ok) throw new Error(`The server answered ${answer.status}`);
  const paper = URL.createObjectURL(await answer.blob());
  await openBeside(paper);
  setTimeout(() => URL.revokeObjectURL(paper), KEPT_FOR_MS);
}
