import type { AccountId } from '@/lib/ids';
import { unsentStorage } from '@/services/unsent/unsentStorage';
import { mayChange } from '@/services/viewedPerson';

import type { ChatMessage, SendMessagePayload, ToggleReactionPayload } from '../types';

import { getSessionOwner } from './storage';

/**
 * A message or reaction that isn't in the outbox yet. The outbox may take seconds to open, and the app can end at any
 * moment, so this is first written to a storage that needs no time to open.
 */
interface Held {
  id: string;
  writer: AccountId;
  /** By the server's clock: the phone's own may be put right meanwhile. */
  writtenAt: string;
  /**
   * Whether an administrator wrote this while seeing the app as the writer. It is never sent, and the writer doesn't find
   * it.
   */
  isOnlookers?: boolean;
}

export interface HeldMessage extends Held {
  message: ChatMessage;
  payload: SendMessagePayload;
}

export interface HeldReaction extends Held {
  threadId: string;
  reaction: ToggleReactionPayload;
}

type HeldWork = HeldMessage | HeldReaction;

/** What was held since the app started, even where the phone can't store it. Null for what was let go. */
const ofThisRun = new Map<string, HeldWork | null>();
let phone: ReturnType<typeof unsentStorage<HeldWork>> | undefined;

function phoneOf(writer: AccountId) {
  if (!phone?.isOf(writer)) phone = unsentStorage<HeldWork>(writer, 'message');
  return phone;
}

export function hold(held: HeldWork): void {
  ofThisRun.set(held.id, held);
  phoneOf(held.writer).keep(held.id, held);
}

export function letGo(held: HeldWork): void {
  ofThisRun.set(held.id, null);
  phoneOf(held.writer).drop(held.id);
}

/** A message's writer may take it back while it waits for its turn. */
export const isLetGo = ({ id }: HeldWork) => ofThisRun.get(id) === null;

export const isMessage = (held: HeldWork): held is HeldMessage => 'message' in held;

/**
 * All that is held for this writer, the oldest first, with what an earlier run of the app has left. An administrator who
 * sees the app as somebody else finds nothing of that person, who may have used this phone before.
 */
export async function findHeld(writer: AccountId): Promise<HeldWork[]> {
  const left = await phoneOf(writer)
    .readAll()
    .catch(() => []);
  const isOwn = mayChange() || (await getSessionOwner()) === writer;
  const all = new Map<string, HeldWork | null>([...left, ...ofThisRun]);
  return [...all.values()]
    .filter((held) => held !== null)
    .filter((held) => held.writer === writer && (held.isOnlookers ? !mayChange() : isOwn))
    .sort((one, other) => one.writtenAt.localeCompare(other.writtenAt));
}

export async function findHeldMessage({ id, senderId }: Pick<ChatMessage, 'id' | 'senderId'>) {
  return (await findHeld(senderId)).filter(isMessage).find((held) => held.id === id);
}

/** A conversation's held messages, so that it can show them at once. */
export async function getHeldMessages(writer: AccountId, threadId: string): Promise<ChatMessage[]> {
  const messages = (await findHeld(writer)).filter(isMessage).map(({ message }) => message);
  return messages.filter((message) => message.threadId === threadId);
}
