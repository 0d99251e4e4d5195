import type { AccountId } from '@/lib/ids';
import { createQueue } from '@/lib/state/createQueue';
import { messageOf } from '@/lib/text/errorText';
import { openDatabase, type Database } from '@/services/device/database';
import { makeSharedEvent } from '@/services/device/sharedEvent';
import { getOwnAuthUserId } from '@/services/supabaseData';

import { forgetOthers, putAside, readAllWork, takeBack } from './leftWork';
import { SCHEMA } from './schema';
import { keepState, readState } from './state';

const NAME = 'sentrova-chat.db';
const OWNER_KEY = 'chat_cache_owner_user_id';

/** How long a message waits for the database. A browser first has to load the engine that reads it. */
const OPENS_WITHIN_MS = 8_000;

let opening: Promise<Database | null> | undefined;
let isLate: Promise<null>;
/** The user whose data the store shows. Until that is known, and after a sign-out, it shows nothing. */
let owner: AccountId | null = null;
let signOuts = 0;
const inTurn = createQueue();

/** The tabs of a browser share the store, but may have different users. The store belongs to the one who came last. */
const takenOver = makeSharedEvent<AccountId>('sentrova-chat-owner');
let isTakenOver = false;
takenOver.listen((userId) => {
  if (!owner || owner === userId) return;
  owner = null;
  isTakenOver = true;
});

/** Opens the phone's database. Null if there is none, or while it takes too long to open. */
function open(): Promise<Database | null> {
  if (!opening) {
    opening = openDatabase(NAME, SCHEMA).catch((error) => {
      console.warn('[ChatOffline] SQLite unavailable; offline cache disabled:', messageOf(error));
      return null;
    });
    isLate = new Promise((resolve) => setTimeout(() => resolve(null), OPENS_WITHIN_MS));
  }
  return Promise.race([opening, isLate]);
}

/** The user's store. Null without a database, and while the store belongs to nobody. */
export async function openStore(): Promise<Database | null> {
  const database = await open();
  return owner ? database : null;
}

/** The unsent work of all users in one text, which names the files that are still needed. Null if it can't be read. */
export async function readWaiting(): Promise<string | null> {
  const database = await open();
  return database && readAllWork(database);
}

export const getStoreOwner = () => owner;
export const isStoreOf = (userId: AccountId) => owner === userId;

/** Opens the store for the signed-in user. Of the user before, it keeps only unsent work, for their return. */
export function initChatOfflineStorage(userId?: AccountId | null): Promise<void> {
  return inTurn(() => enter(userId));
}

async function enter(userId: AccountId | null = null): Promise<void> {
  const before = signOuts;
  const database = await open();
  if (!database || !userId || userId === owner || isTakenOver) return;
  const known = await readState(database, OWNER_KEY);
  if (known !== userId) {
    // An administrator who looks at the app as somebody else keeps their own store.
    if ((await getSessionOwner()) !== userId || signOuts !== before) return;
    takenOver.tell(userId);
    if (known) console.log(`[ChatOffline] Cache owner changed (${known} → ${userId}); clearing`);
    await database.write(
      ...(known ? await putAside(database, known) : []),
      ['DELETE FROM messages_local'],
      ['DELETE FROM threads_local'],
      ['DELETE FROM outbox_ops'],
      ...(await takeBack(database, userId)),
      keepState(OWNER_KEY, userId),
    );
    await forgetOthers(database).catch(() => {});
  }
  if (signOuts !== before) return;
  owner = userId;
  isTakenOver = false;
}

/** Null when nobody is signed in, or it can't be known now. */
export function getSessionOwner(): Promise<AccountId | null> {
  return getOwnAuthUserId().catch(() => null);
}

/** For the sign-out. What wasn't sent yet stays for the same person's next sign-in. */
export async function clearChatCache(): Promise<void> {
  signOuts++;
  owner = null;
  isTakenOver = false;
  const database = await open();
  if (!database) return;
  await database.write(
    ["DELETE FROM messages_local WHERE local_status = 'synced'"],
    ['DELETE FROM threads_local'],
  );
  console.log('[ChatOffline] Cleared chat cache (messages, threads)');
}

export async function setSyncState(key: string, value: string): Promise<void> {
  const database = await openStore();
  await database?.write(keepState(key, value));
}

export async function getSyncState(key: string): Promise<string | null> {
  const database = await openStore();
  return database && readState(database, key);
}
