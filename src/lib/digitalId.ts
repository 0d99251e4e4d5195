import type { LegacyUserId } from './ids';

const TYPE = 'halvoric_id';
const MANUAL_ID_LENGTH = 8;

/** The content of the QR code on a person's digital ID card. */
export function generateQRData(userId: LegacyUserId, now = Date.now()): string {
  return JSON.stringify({ type: TYPE, version: 1, uid: userId, ts: now });
}

export type DigitalIdReading =
  | { uid: LegacyUserId }
  /** Why a code is no digital ID: the text can't be read, the code is of another kind, or the card names nobody. */
  | { fault: 'format' | 'type' | 'owner' };

/** Reads the QR code of a digital ID card. A card never expires, so its time isn't checked. */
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

/** The short ID under the QR code of a digital ID card, for people who can't scan the code. */
export function manualIdOf(userId: LegacyUserId): string {
  return userId.slice(-MANUAL_ID_LENGTH).toUpperCase();
}
