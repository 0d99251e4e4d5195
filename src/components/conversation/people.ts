import type { AccountId } from '@/lib/ids';
import { phoneClock } from '@/services/serverClock';

import type { ThreadDetail, ThreadParticipant } from './types';

const ONLINE_FOR_MS = 120_000;

/** Whether somebody who was last seen at this time counts as online. */
export function isOnline(lastSeenAt: string | null | undefined, now = Date.now()): boolean {
  // The server's time counts: on a phone with a slow clock, people would seem to be online for too long.
  const serverNow = now - phoneClock.current().minutesAhead * 60_000;
  return Boolean(lastSeenAt) && serverNow - Date.parse(lastSeenAt!) < ONLINE_FOR_MS;
}

/** The initials of the first and the last name. Somebody with a single name gets its first two letters. */
export function getInitials(name: string): string {
  const words = name.split(/\s+/).filter(Boolean);
  const letters =
    words.length > 1 ? [first(words[0]!), first(words.at(-1)!)] : [...(words[0] ?? '')].slice(0, 2);
  return letters.join('').toUpperCase();
}

const first = (word: string) => [...word][0]!;

/** Whether a thread's icon is a picture, and not the name of an icon. */
export function isImageUrl(icon: string | null | undefined): icon is string {
  return /^https?:\/\//.test(icon ?? '');
}

/** The other person of a direct message. */
export function peerOf(
  { type, participants }: Pick<ThreadDetail, 'type' | 'participants'>,
  currentUserId: AccountId,
): ThreadParticipant | undefined {
  return type === 'dm' ? participants.find(({ userId }) => userId !== currentUserId) : undefined;
}
