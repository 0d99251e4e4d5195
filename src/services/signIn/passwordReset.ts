import { openSpareClient, type SpareClient } from '../supabaseData';

/** What mailed links have given, until the password is set: each counts only once, but may be tapped again. */
const opened = new Map<string, SpareClient>();
let shown: string | null = null;

export const openedReset = (link: string) => opened.get(link);

export function keepReset(link: string, client: SpareClient): void {
  opened.set(link, client);
}

/** The screen for the new password belongs to this link from now on. */
export function showReset(link: string): void {
  shown = link;
}

export const isShownReset = (link: string) => shown === link && opened.has(link);

/** Speaks for whoever the link on the screen names. */
export function shownReset(): SpareClient {
  return opened.get(shown ?? '') ?? openSpareClient();
}

/** The link opens nothing any more. */
export function endReset(client: SpareClient): void {
  for (const [link, one] of opened) if (one === client) opened.delete(link);
}
