import { createQueue } from '../../lib/state/createQueue';
import { secureStore } from '../device/secureStore';
import { readStoredJson, storeJson } from '../storedJson';
import { openSpareClient, type SpareClient } from '../supabaseData';

/** As long as the session that a link gives. */
const STORED_MS = 60 * 60 * 1000;

export interface PasswordReset {
  /** Speaks for whoever the link names. */
  client: SpareClient;
  /** Where the client keeps its session. */
  values: Map<string, string>;
  /** Passwords that were sent, and not refused: sent again, the server calls them the old one. */
  maybeSet: Set<string>;
  /** When the phone forgets it. */
  until: number;
}

export function beginReset(
  values = new Map<string, string>(),
  until = Date.now() + STORED_MS,
): PasswordReset {
  return { client: openSpareClient(values), values, maybeSet: new Set(), until };
}

/** What mailed links have given, until the password is set: each counts only once, but may be tapped again. */
const opened = new Map<string, PasswordReset>();
let shown: string | null = null;

export const openedReset = (link: string) => opened.get(link);

export function keepReset(link: string, reset: PasswordReset): void {
  opened.set(link, reset);
}

/** The screen for the new password belongs to this link from now on. */
export function showReset(link: string): void {
  shown = link;
  const reset = opened.get(link);
  if (reset) store({ link, values: [...reset.values], until: reset.until });
}

export const isShownReset = (link: string) => shown === link && opened.has(link);

export const shownReset = () => opened.get(shown ?? '') ?? beginReset();

/** Whoever comes back to the screen without the link, as by a browser's forward, finds nobody's account there. */
export function leaveReset({ client }: PasswordReset): void {
  if (opened.get(shown ?? '')?.client !== client) return;
  shown = null;
  store(null);
}

/** The link opens nothing any more. */
export function endReset({ client }: PasswordReset): void {
  for (const [link, reset] of opened) {
    if (reset.client !== client) continue;
    opened.delete(link);
    if (link === shown) store(null);
  }
}

interface StoredReset {
  id: string;
  link: string;
  values: [string, string][];
  until: number;
}

const STORED_KEY = 'sentrova_password_reset';
/** Which are open, and until when. A browser that goes far back may still show a page what was secret then. */
const OPEN_KEY = 'sentrova_open_resets';
let storedId = '';
const inTurn = createQueue();

/** The phone may close the app while somebody looks up a password, and a page may be loaded anew. */
function store(reset: Omit<StoredReset, 'id'> | null): void {
  inTurn(async () => {
    const open = (await readOpen()).filter(([id]) => id !== storedId);
    storedId = Math.random().toString(36);
    await storeJson(OPEN_KEY, reset ? [...open, [storedId, reset.until]] : open);
    if (reset) await secureStore.set(STORED_KEY, JSON.stringify({ ...reset, id: storedId }));
    else await secureStore.remove(STORED_KEY);
  }).catch(() => {});
}

async function readOpen(): Promise<[id: string, until: number][]> {
  const open = (await readStoredJson<[string, number][]>(OPEN_KEY)) ?? [];
  return open.filter(([, until]) => Date.now() < until);
}

/** Gives the link whose screen was open when the app ended, if that wasn't long ago. */
export function restoreReset(): Promise<string | null> {
  return inTurn(async () => {
    const text = await secureStore.get(STORED_KEY);
    if (!text) return null;
    // Its screen stores it again.
    await secureStore.remove(STORED_KEY);
    const { id, link, values, until } = JSON.parse(text) as StoredReset;
    if (!(await readOpen()).some(([openId]) => openId === id)) return null;
    storedId = id;
    opened.set(link, beginReset(new Map(values), until));
    return link;
  });
}
