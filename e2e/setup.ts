import { rmSync } from 'node:fs';

import { buildForBrowser } from './build';

/** One build serves every journey. APP_BUILD names one that is there already. */
export default function setup(): (() => void) | undefined {
  if (process.env.APP_BUILD) return undefined;
  const folder = buildForBrowser();
  process.env.APP_BUILD = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
