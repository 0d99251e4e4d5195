/*
 * Exercises the time between writing a message and its entry in the outbox, when only the storage
 * behind held.ts knows of it. Each test swaps the promise under which the phone's database is
 * found, for one that fails, opens late or never settles, and then starts the app. Messages are
 * posted, the fake clock is moved with `pass`, and the outcome is read from the server's texts,
 * the reported deliveries and what is still held. Starting a second app on the same phone stands
 * for a restart or another browser tab.
 */
import type { ChatMessage } from '../types';

import {
  emptyPhone,
  filesOnPhone,
  HOUR,
  keptFiles,
  LOST,
  MAYA,
  MINUTE,
  pass,
  photo,
  refuses,
  server,
  shown,
  startApp,
  texts,
  unreachable,
} from './testPhone';

/**
 * The mock reads this variable at each call, so a test can switch it while the app is running.
 * Jest lets a mock's factory refer to outer variables only if their names begin with "mock".
 */
let mockMayChange = true;
jest.mock('@/services/viewedPerson', () => ({ mayChange: () => mockMayChange }));

let warnings: jest.SpyInstance;
beforeEach(async () => {
  await emptyPhone();
  // These three stay real so that asynchronous work goes on while the clock stands still. Dates
  // are faked too, so a message's age depends only on how far a test moves the time.
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  warnings = jest.spyOn(console, 'warn').mockImplementation();
  jest.spyOn(console, 'log').mockImplementation();
});
afterEach(() => jest.useRealTimers());

test('where the phone has no database, a message is sent at once or shows that it failed', async () => {
  globalThis.phoneDatabases['sentrova-chat.db'] = Promise.reject(new Error('No space'));
  const app = startApp();
  const told: ChatMessage[] = [];
  app.watchDeliveries((delivery) => void (delivery.kind === 'message' && told.push(delivery.message)));
  // Only the upload finds no connection. The text arrives, and the message has to stay unfinished
  // because of its file.
  server.answer = (what) => (what === 'photo.jpg' ? unreachable() : undefined);
  app.postMessage(MAYA, { threadId: 'team', text: 'now', attachments: [photo] });
  await pass();
  // The message waits instead of being lost, since nobody can take the same photo twice.
  expect(told.splice(0).map(({ localDeliveryStatus }) => localDeliveryStatus)).toEqual(['queued']);
  server.answer = null;
  await app.postHeld('maya');
  server.answer = unreachable;
  app.postMessage(MAYA, { threadId: 'team', text: 'never' });
  await pass(MINUTE);
  // A function, so that each call posts the same reply anew.
  const reply = () => app.postReply(MAYA, { threadId: 'team', text: 'reply' });
  await expect(reply()).rejects.toThrow('Failed to send');
  expect(texts()).toEqual([['now', 'file:photo']]);
  expect(told.map(({ localDeliveryStatus }) => localDeliveryStatus)).toEqual(['synced', 'failed', 'failed']);
  // A reply whose answer got lost has arrived. Sent again, it must not be there twice.
  [server.answer, server.lost] = [null, true];
  await expect(reply()).rejects.toThrow('Failed to send');
  server.lost = false;
  await reply();
  expect(texts()).toEqual([['now', 'file:photo'], ['reply']]);
  // Without a store, reading gives an empty result instead of throwing.
  expect(await app.getCachedMessages('team')).toEqual([]);
  expect(await app.getSyncState('any')).toBeNull();
  expect(warnings.mock.calls.filter(([text]) => /SQLite unavailable/.test(text))).toHaveLength(1);
});

test('there too, a message without text reaches nobody once its only file is lost', async () => {
  globalThis.phoneDatabases['sentrova-chat.db'] = Promise.reject(new Error('No space'));
  const app = startApp();
  const told: string[] = [];
  app.watchDeliveries(({ kind }) => void told.push(kind));
  app.postMessage(MAYA, { threadId: 'team', text: '', attachments: [{ ...photo, uri: LOST }] });
  await pass();
  // A file that can't be read is noticed before anything is sent, so the server isn't even asked.
  expect(server.requests).toBe(0);
  // This time the file is readable and the server refuses it, so no empty message may be left
  // there either.
  server.answer = (what) => (what === 'photo.jpg' ? refuses() : undefined);
  app.postMessage(MAYA, { threadId: 'team', text: '', attachments: [photo] });
  await pass();
  expect(texts()).toEqual([]);
  expect(told).toEqual(['lostMessage', 'lostMessage']);
  expect(await app.getHeldMessages('maya', 'team')).toEqual([]);
});

test.each([1000, 10_000])('what is taken back while the outbox opens for %i ms never leaves', async (ms) => {
  const database = globalThis.phoneDatabases['sentrova-chat.db']!;
  globalThis.phoneDatabases['sentrova-chat.db'] = new Promise((done) => setTimeout(() => done(database), ms));
  const app = startApp();
  app.postMessage(MAYA, { threadId: 'team', text: 'first' });
  const typo = app.postMessage(MAYA, { threadId: 'team', text: 'typo', attachments: [photo] });
  // Not awaited yet, so that the withdrawal overlaps with the opening of the outbox and the next
  // message is posted before its result is known.
  const isGone = app.withdrawMessage(typo);
  app.postMessage(MAYA, { threadId: 'team', text: 'right' });
  await pass(MINUTE);
  expect(await isGone).toBe(true);
  expect(texts()).toEqual([['first'], ['right']]);
  expect(filesOnPhone()).toEqual([]);
  // A new app knows only what the phone has stored, so this shows that the entries were really
  // dropped and not just marked as let go in memory.
  expect(await heldBy(startApp(), 'maya')).toEqual([]);
});

test('a message waits only a moment for a database that does not open', async () => {
  let open: () => void;
  const database = globalThis.phoneDatabases['sentrova-chat.db']!;
  globalThis.phoneDatabases['sentrova-chat.db'] = new Promise((resolve) => (open = () => resolve(database)));
  const app = startApp();
  app.postMessage(MAYA, { threadId: 'team', text: 'at once' });
  await pass(10_000);
  expect(texts()).toEqual([['at once']]);

  open!();
  await pass();
  app.postMessage(MAYA, { threadId: 'team', text: 'kept' });
  await pass(1000);
  expect(texts()).toEqual([['at once'], ['kept']]);
  // The first message is absent because it was sent without the database and so never got into its
  // cache.
  expect(await shown(app)).toEqual(['kept: synced']);
});

/** Keeps the phone's database closed, as in a browser that first has to load the engine. The returned function opens it. */
function closeDatabase(): () => void {
  const database = globalThis.phoneDatabases['sentrova-chat.db']!;
  globalThis.phoneDatabases['sentrova-chat.db'] = new Promise(() => {});
  // Puts the old promise back for whoever asks from now on. The one that never settles isn't
  // resolved, so code already waiting for it goes on waiting.
  return () => void (globalThis.phoneDatabases['sentrova-chat.db'] = database);
}

const heldBy = async (app: ReturnType<typeof startApp>, writer: string) =>
  (await app.getHeldMessages(writer, 'team')).map(
    ({ text, localDeliveryStatus }) => `${text}: ${localDeliveryStatus}`,
  );

test('an app that ends right after "Send" loses nothing, and a second tab sends nothing twice', async () => {
  const openDatabase = closeDatabase();
  const drafts = keptFiles('drafts');
  await drafts.keep('photo', photo.uri);
  const app = startApp();
  app.postMessage(MAYA, { threadId: 'team', text: 'one', mentionedUserIds: ['owen'] });
  // Held messages are sorted by `writtenAt`. With equal times, their order would depend on how the
  // storage lists them.
  await pass(10);
  const { id: messageId } = app.postMessage(MAYA, { threadId: 'team', text: 'look', attachments: [photo] });
  // The reaction belongs to a message that is itself still held, so it can only succeed after that
  // one. An empty author is allowed.
  const reaction = { messageId, emoji: '👍', currentUserIds: [], messageAuthorId: '', reactorName: 'Maya' };
  app.postReaction('maya', 'team', reaction);

  openDatabase();
  // The first app still runs, like another browser tab that waits and sends, too.
  const restarted = startApp();
  expect(await heldBy(restarted, 'maya')).toEqual(['one: sending', 'look: sending']);
  restarted.postMessage(MAYA, { threadId: 'team', text: 'three' });
  await pass(MINUTE);
  expect(texts()).toEqual([['one'], ['look', 'kept kept file:photo'], ['three']]);
  expect(server.messages[0]).toMatchObject({ mentionedUserIds: ['owen'] });
  // Compared as a set, so it matters which emoji arrived, not how often.
  expect(new Set(server.reactions)).toEqual(new Set(['👍']));
  expect(await shown(restarted)).toEqual(['one: synced', 'look: synced', 'three: synced']);
  expect(await heldBy(startApp(), 'maya')).toEqual([]);
  expect(filesOnPhone()).toEqual([]);
});

test('what never got into the outbox waits for its writer, who decides after a day', async () => {
  const openDatabase = closeDatabase();
  startApp().postMessage(MAYA, { threadId: 'team', text: 'first' });
  openDatabase();
  const app = startApp();
  server.signedIn = 'owen';
  await app.initChatOfflineStorage('owen');
  await app.postHeld('owen');
  // A run for Maya may still begin right after she has signed out.
  await app.postHeld('maya');
  await pass(MINUTE);
  expect(await heldBy(app, 'owen')).toEqual([]);
  expect(server.messages).toEqual([]);

  await app.clearChatCache();
  server.signedIn = 'maya';
  await app.postHeld('maya');
  await pass();
  expect(texts()).toEqual([['first']]);

  closeDatabase();
  const ended = startApp();
  ended.postMessage(MAYA, { threadId: 'team', text: 'old' });
  await pass();
  ended.postMessage(MAYA, { threadId: 'team', text: 'older' });
  // This function comes from the first closing, but it still holds the same working database, so
  // it also undoes the second one.
  openDatabase();
  // 25 hours is just past the 24 hours of `SHELVED_AFTER_MS`. Setting the time runs no timers, so
  // the ended app doesn't get to send in between.
  jest.setSystemTime(Date.now() + 25 * HOUR);
  const later = startApp();
  await later.postHeld('maya');
  expect(await heldBy(later, 'maya')).toEqual(['old: failed', 'older: failed']);
  const [old, older] = await later.getHeldMessages('maya', 'team');
  expect(await later.withdrawMessage(older!)).toBe(true);
  await later.sendAgain(old!);
  await pass();
  expect(texts()).toEqual([['first'], ['old']]);
  expect(await heldBy(startApp(), 'maya')).toEqual([]);
});

test('an administrator who looks on as somebody finds nothing that person has left here, nor leaves them anything', async () => {
  closeDatabase();
  server.signedIn = 'owen';
  server.answer = unreachable;
  const app = startApp();
  app.postMessage({ id: 'owen' }, { threadId: 'team', text: 'private' });
  await pass(MINUTE);
  const own = await heldBy(app, 'owen');
  expect(own).toEqual(['private: failed']);

  server.signedIn = 'maya';
  mockMayChange = false;
  try {
    // The session is Maya's and `mayChange` is false, so `findHeld` doesn't count Owen's message
    // as the viewer's own.
    expect(await heldBy(app, 'owen')).toEqual([]);
    app.postMessage({ id: 'owen' }, { threadId: 'team', text: 'tried' });
    await pass(MINUTE);
    expect(await heldBy(app, 'owen')).toEqual(['tried: failed']);
  } finally {
    // Restored even if an expectation fails, since the variable is shared by all tests here.
    mockMayChange = true;
  }
  server.signedIn = 'owen';
  // "tried" is still in this app's memory, but it is marked as an onlooker's and therefore left
  // out once `mayChange` is true again.
  expect(await heldBy(app, 'owen')).toEqual(own);
});
