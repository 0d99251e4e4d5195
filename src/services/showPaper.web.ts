import { openBeside } from './openBeside';
import { paperRequest } from './paperRequest';

/**
 * Downloads a PDF from a server function, and opens it in a new tab. Its address is never revoked, since Chrome asks for the
 * file again when the user saves it.
 */
export async function showPaper(name: string, query: Record<string, string>): Promise<void> {
  await openBeside(download(name, query));
}

async function download(name: string, query: Record<string, string>): Promise<string> {
  const { address, headers } = await paperRequest(name, query);
  const answer = await fetch(address, { headers });
  if (!answer.ok) throw new Error(`The server answered ${answer.status}`);
  return URL.createObjectURL(await answer.blob());
}
