import { openBeside } from './openBeside';
import { paperRequest } from './paperRequest';

const KEPT_FOR_MS = 60_000;

/** Downloads a PDF from a server function, and opens it in a new tab. */
export async function showPaper(name: string, query: Record<string, string>): Promise<void> {
  const paper = download(name, query);
  await openBeside(paper);
  const address = await paper;
  setTimeout(() => URL.revokeObjectURL(address), KEPT_FOR_MS);
}

async function download(name: string, query: Record<string, string>): Promise<string> {
  const { address, headers } = await paperRequest(name, query);
  const answer = await fetch(address, { headers });
  if (!answer.ok) throw new Error(`The server answered ${answer.status}`);
  return URL.createObjectURL(await answer.blob());
}
