import { openSpareClient, type SpareClient } from '../supabaseData';

export interface PasswordReset {
  /** Speaks for whoever the link names. */
  client: SpareClient;
  /** Passwords that were sent, and not refused: sent again, the server calls them the old one. */
  maybeSet: Set<string>;
}

const begin = (client = openSpareClient()): PasswordReset => ({ client, maybeSet: new Set() });

/** What mailed links have given, until the password is set: each counts only once, but may be tapped again. */
const opened = new Map<string, PasswordReset>();
let shown: string | null = null;

export const openedReset = (link: string) => opened.get(link)?.client;

export function keepReset(link: string, client: SpareClient): void {
  opened.set(link, begin(client));
}

/** The screen for the new password belongs to this link from now on. */
export function showReset(link: string): void {
  shown = link;
}

export const isShownReset = (link: string) => shown === link && opened.has(link);

export const shownReset = () => opened.get(shown ?? '') ?? begin();

/** Whoever comes back to the screen without the link, as by a browser's forward, finds nobody's account there. */
export function leaveReset(client: SpareClient): void {
  if (opened.get(shown ?? '')?.client === client) shown = null;
}

/** The link opens nothing any more. */
export function endReset(client: SpareClient): void {
  for (const [link, reset] of opened) if (reset.client === client) opened.delete(link);
}
