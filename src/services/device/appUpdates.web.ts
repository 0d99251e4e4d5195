import type { RunningUpdate } from './appUpdates';

/** A page is always what its server gave it. */
export const runningUpdate: RunningUpdate = {
  isEmbedded: true,
  id: null,
  channel: null,
  runtimeVersion: null,
  createdAt: null,
};

export const canUpdateItself = true;

/** Every build's code has a name of its own: the server has a newer one when its page names another. */
export async function isUpdateAvailable(): Promise<boolean> {
  const page = await fetch('/', { cache: 'no-store' });
  if (!page.ok) throw new Error(`The server answered with status ${page.status}`);
  const served = await page.text();
  return ownScripts().some((path) => !served.includes(path));
}

/** Those that the page names. A part of the app that is being loaded is a script too, but not a deferred one. */
function ownScripts(): string[] {
  return [...document.querySelectorAll<HTMLScriptElement>('script[src][defer]')]
    .map(({ src }) => new URL(src))
    .filter(({ origin }) => origin === location.origin)
    .map(({ pathname }) => pathname);
}

/** Reloading fetches it. */
export async function downloadUpdate(): Promise<void> {}

export async function reloadApp(): Promise<void> {
  location.reload();
}
