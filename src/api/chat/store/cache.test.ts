/*
 * Checks the phone's store of messages, threads and marks, and the merging that a screen does with
 * a page from the server. Each test starts from an emptied phone and a new app whose store is
 * opened for one user before anything is read or written. Starting another app without emptying
 * the phone plays a restart.
 */
import type { ChatMessage, ChatThread } from '../types';

import { mergeMessages } from './mergeMessages';
import { emptyPhone, startApp } from './testPhone';

let app: ReturnType<typeof startApp>;
beforeEach(async () => {
  jest.spyOn(console, 'log').mockImplementation();
  await emptyPhone();
  app = startApp();
  await app.initChatOfflineStorage('maya');
});

/** A message whose id says at which minute it was written. */
const at = (minute: number, text = '', status?: ChatMessage['localDeliveryStatus']) =>
  ({
    id: `m${minute}`,
    threadId: 'team',
    text,
    createdDate: `2026-03-01T10:${String(minute).padStart(2, '0')}:00Z`,
    attachments: [],
    ...(status && { localDeliveryStatus: status }),
  }) as unknown as ChatMessage;
const idsOf = (messages: ChatMessage[]) => messages.map(({ id }) => id);

test('a conversation keeps what the server still has, what waits and what came in meanwhile', async () => {
  await app.cacheMessages('team', [at(1), at(2), at(3), at(6)]);
  await app.cacheMessages('team', [at(4, 'typed'), at(5)], 'queued');
  await app.setLocalMessageStatus('m5', 'failed');
  await app.cacheMessages('other', [at(7)]);

  // The server's answer spans minutes 2 to 5. m3 lies within and is missing, so it goes, while m1
  // and m6 lie outside and stay. m4 is still queued and stays too, and the failed m5 becomes
  // synced because the server has it.
  await app.reconcileThreadCache('team', [at(2, 'edited'), at(5)]);
  const kept = await app.getCachedMessages('team');
  expect(kept.map(({ id, text, localDeliveryStatus }) => [id, text, localDeliveryStatus])).toEqual([
    ['m6', '', 'synced'],
    ['m5', '', 'synced'],
    ['m4', 'typed', 'queued'],
    ['m2', 'edited', 'synced'],
    ['m1', '', 'synced'],
  ]);
  // The limit counts from the newest message.
  expect(idsOf(await app.getCachedMessages('team', 2))).toEqual(['m6', 'm5']);

  await app.replaceLocalMessage('m4', at(8, 'typed'));
  await app.cacheMessages('team', [at(9)], 'failed');
  // An empty answer removes what is synced, here including m8, which took the place of m4. The
  // failed m9 stays, and so does the other thread.
  await app.reconcileThreadCache('team', []);
  expect(idsOf(await app.getCachedMessages('team'))).toEqual(['m9']);
  expect(idsOf(await app.getCachedMessages('other'))).toEqual(['m7']);
});

test('a screen merges what it shows in the same way', () => {
  const gone = { ...at(3), id: 'gone' };
  const shown = [at(1), at(2, 'old'), gone, at(3, 'typed', 'queued'), at(4, 'photo', 'sending'), at(6)];
  // The page comes first in its own order, then what is kept of the shown messages in theirs,
  // without sorting by time. `gone` falls within minutes 2 to 5 and is dropped, but the queued
  // message of the same minute stays. m4 keeps its status `sending`.
  expect(mergeMessages(shown, [at(5), at(4, 'photo'), at(2, 'new')])).toEqual([
    at(5),
    at(4, 'photo', 'sending'),
    at(2, 'new'),
    at(1),
    at(3, 'typed', 'queued'),
    at(6),
  ]);
  // Of m1, m2, `gone` and the queued m3, an empty answer leaves only the queued one.
  expect(mergeMessages(shown.slice(0, 4), [])).toEqual([at(3, 'typed', 'queued')]);
});

test('two hundred threads come back in their order, and those that are gone do not', async () => {
  // As text, `t10` sorts before `t2`, so a store that ordered threads by id would fail here. The
  // names add quotes and non-ASCII letters.
  const threads = Array.from(
    { length: 200 },
    (_, at) => ({ id: `t${at}`, name: `"Crew" ${at} – é` }) as ChatThread,
  );
  await app.cacheThreads(threads);
  expect(await app.getCachedThreads()).toEqual(threads);
  // Saving a list replaces the one before it: only t5 and t6 are left, also after a restart.
  await app.cacheThreads(threads.slice(5, 7));
  expect(await startAppOf('maya').then((next) => next.getCachedThreads())).toEqual(threads.slice(5, 7));
});

test('marks outlive the sign-out', async () => {
  await app.setSyncState('read', 'once');
  await app.setSyncState('read', 'twice');
  await app.clearChatCache();
  // Once the cache is cleared, the mark reads as null until the store is opened again for the same
  // user.
  expect(await app.getSyncState('read')).toBeNull();
  await app.initChatOfflineStorage('maya');
  expect(await app.getSyncState('read')).toBe('twice');
  expect(await app.getSyncState('other')).toBeNull();
});

async function startAppOf(userId: string) {
  const next = startApp();
  await next.initChatOfflineStorage(userId);
  return next;
}
