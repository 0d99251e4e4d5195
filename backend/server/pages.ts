import path from 'node:path';

import type { FunctionBackend } from './functionBackend';
import { answerWith, startCall, type Call } from './functions/call';
import { findFunction } from './functions/folder';
import type { Service } from './requests';

const PAGES = path.join(__dirname, '../pages');

/** The call of a page: whoever has its address may open it, so the page itself checks what its query proves. */
export type PageCall = Call<null>;

/**
 * What the firm's web site has for outsiders: `pages/NAME.ts` answers at /NAME, to its forms too, and `pages/A.B.ts` at
 * /A/B. Null when there is no such page.
 */
export function pageAt(pathname: string, folder = PAGES): Service<FunctionBackend> | null {
  const page = findFunction<PageCall>(folder, pathname.slice(1).replaceAll('/', '.'));
  return (
    page &&
    ((request, backend) =>
      answerWith(
        async () => page.default(await startCall(request, backend, null)),
        (message) => ({ message }),
      ))
  );
}
