import { rmSync } from 'node:fs';

import { buildForBrowser } from './build';

/** Builds the app once for all journeys, unless APP_BUILD names the folder of an existing build. */
export default function setup(): (() => void) | undefined {
  if (process.env.APP_BUILD) return undefined;
  const folder = buildForBrowser();
  process.env.APP_BUILD = folder;
  return () => rmSync(folder, { recursive: true, force: true });
}
