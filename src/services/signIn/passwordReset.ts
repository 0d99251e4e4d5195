import { createQueue } from '../../lib/state/createQueue';
import { secureStore } from '../device/secureStore';
import { readStoredJson, storeJson } from '../storedJson';

import { openSignInService } from './ownSession';

/** How long an open reset is stored: as long as the session that its link gives. */
const STORED_MS = 60 * 60 * 1000;

export interface PasswordReset {
  /** Has the session that the link gave, for the account whose password is reset. */
  auth: ReturnType<typeof openSignInService>;
  /** Where that session is. */
  values: Map<string, string>;
  /**
   * New passwords that were sent and not refused. One may have been set without an answer: sent again, the server refuses it
   * as the old password.
   */
  maybeSet: Set<string>;
  /** When the phone forgets this reset, and about when the token of its session ends. */
  until: number;
}

export function beginReset(
  values = new Map<string, string>(),
  until = Date.now() + STORED_MS,
): PasswordReset {
  return { auth: openSignInService(values), values, maybeSet: new Set(), until };
}

/** The resets that mailed links have opened, until they end. A link works only once, but people may tap it again. */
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

/**
 * Call this when the user leaves the screen for the new password. If they return without the link, as by a browser's
 * "Forward", they find nobody's account there.
 */
export function leaveReset({ auth }: PasswordReset): void {
  if (opened.get(shown ?? '')?.auth !== auth) return;
  shown = null;
  store(null);
}

/** Ends a reset, whose link opens nothing any more. */
export function endReset({ auth }: PasswordReset): void {
  for (const [link, reset] of opened) {
    if (reset.auth !== auth) continue;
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
/**
 * Stores which resets are open, and until when. A browser that goes far back may bring back the secrets of a reset that has
 * ended, which then don't count.
 */
const OPEN_KEY = 'sentrova_open_resets';
let storedId = '';
const inTurn = createQueue();

/** Stores the open reset: the phone may close the app while the user looks up a password, and a page may be reloaded. */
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
    // The screen for the new password stores the reset again.
    await secureStore.remove(STORED_KEY);
    const { id, link, values, until } = JSON.parse(text) as StoredReset;
    if (!(await readOpen()).some(([openId]) => openId === id)) return null;
    storedId = id;
    opened.set(link, beginReset(new Map(values), until));
    return link;
  });
}
