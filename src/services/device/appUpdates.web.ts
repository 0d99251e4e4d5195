import type { RunningUpdate } from './appUpdates';

/** A browser has no installed code: the page comes from the server. */
export const runningUpdate: RunningUpdate = {
  isEmbedded: true,
  id: null,
  channel: null,
  runtimeVersion: null,
  createdAt: null,
};

export const canUpdateItself = true;

/** The scripts of every build have names of their own. When the server's page names others, it has a newer build. */
export async function isUpdateAvailable(): Promise<boolean> {
  const page = await fetch('/', { cache: 'no-store' });
  if (!page.ok) throw new Error(`The server answered with status ${page.status}`);
  const served = await page.text();
  return ownScripts().some((path) => !served.includes(path));
}

/** The scripts that the page itself names. Parts of the app that are loaded later are scripts too, but not deferred ones. */
function ownScripts(): string[] {
  return [...document.querySelectorAll<HTMLScriptElement>('script[src][defer]')]
    .map(({ src }) => new URL(src))
    .filter(({ origin }) => origin === location.origin)
    .map(({ pathname }) => pathname);
}

/** Nothing to do: reloading the page fetches the new code. */
export async function downloadUpdate(): Promise<void> {}

export async function reloadApp(): Promise<void> {
  location.reload();
}
