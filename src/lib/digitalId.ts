import type { LegacyUserId } from './ids';

const TYPE = 'halvoric_id';
const MANUAL_ID_LENGTH = 8;

/** What the code on somebody's card says. */
export function generateQRData(userId: LegacyUserId, now = Date.now()): string {
  return JSON.stringify({ type: TYPE, version: 1, uid: userId, ts: now });
}

export type DigitalIdReading =
  | { uid: LegacyUserId }
  /** It is no record at all, a code of another kind, or a card that names nobody. */
  | { fault: 'format' | 'type' | 'owner' };

/** How old the card is plays no part. */
export function readDigitalId(text: string): DigitalIdReading {
  let code: { type?: unknown; uid?: unknown } | null;
  try {
    code = JSON.parse(text);
  } catch {
    return { fault: 'format' };
  }
  if (code === null) return { fault: 'format' };
  if (code.type !== TYPE) return { fault: 'type' };
  return typeof code.uid === 'string' && code.uid ? { uid: code.uid } : { fault: 'owner' };
}

/** The short number at the foot of the card, for who can't scan it. */
export function manualIdOf(userId: LegacyUserId): string {
  return userId.slice(-MANUAL_ID_LENGTH).toUpperCase();
}
