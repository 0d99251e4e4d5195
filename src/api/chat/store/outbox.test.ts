/*
 * Plays whole stories of sending chat messages, files and reactions against a simulated phone and
 * server. A test sets how the server answers, posts through an app, moves the fake clock on with
 * `pass`, and then compares what the server received with what the app shows and what is left on
 * the phone. Phone and server are shared and outlast an app, so a second `startApp` in the same
 * test acts as a restart. The outbox works by itself as time passes, and after a restart or
 * sign-in `initChatOfflineStorage` has to open a person's store before anything of theirs is
 * shown.
 */
import type { ChatThread } from '../types';

import {
  emptyPhone,
  filesOnPhone,
  HOUR,
  keptFiles,
  LOST,
  MAYA,
  MINUTE,
  pass,
  phone,
  photo,
  refuses,
  server,
  shown,
  startApp,
  texts,
  unreachable,
} from './testPhone';

// The phone is emptied while the timers are still real, since `afterEach` has put them back after
// the test before.
beforeEach(async () => {
  await emptyPhone();
  // Dates and timeouts stand still until a test moves them. These three stay real so that
  // asynchronous work can still finish between two steps of the clock.
  jest.useFakeTimers({ doNotFake: ['nextTick', 'setImmediate', 'queueMicrotask'] });
  jest.spyOn(console, 'warn').mockImplementation();
  jest.spyOn(console, 'log').mockImplementation();
});
afterEach(() => jest.useRealTimers());

test('what was written without a network arrives once and in order, also after a restart', async () => {
  server.answer = unreachable;
  const before = startApp();
  const first = before.postMessage(MAYA, { threadId: 'team', text: 'one', mentionedUserIds: ['owen'] });
  before.postMessage(MAYA, { threadId: 'team', text: 'look', attachments: [photo], notifyModerators: true });
  before.postMessage(MAYA, {
    threadId: 'team',
    text: 'three',
    replyTo: { id: first.id, text: '', senderName: '' },
  });
  // An unreachable server costs no tries: after three minutes the messages are still queued, not
  // failed.
  await pass(3 * MINUTE);
  expect(await shown(before)).toEqual(['one: queued', 'look: queued', 'three: queued']);

  const app = startApp();
  // The messages are on the phone, but a new app shows none until it knows whose store to open.
  expect(await shown(app)).toEqual([]);
  await app.initChatOfflineStorage('maya');
  expect(await shown(app)).toEqual(['one: queued', 'look: queued', 'three: queued']);
  const told: string[] = [];
  app.watchDeliveries((delivery) => {
    if (delivery.kind === 'message')
      told.push(`${delivery.message.text}: ${delivery.message.localDeliveryStatus}`);
  });
  server.answer = null;
  await app.flushChatOutbox('maya');
  await pass();

  expect(texts()).toEqual([['one'], ['look', 'kept file:photo'], ['three']]);
  // The id was made on the phone when the message was written. It has to survive the restart,
  // because the reply refers to it and a repeated send is recognised by it.
  expect(server.messages[0]).toMatchObject({ id: first.id, senderId: 'maya', mentionedUserIds: ['owen'] });
  expect(server.messages[1]).toMatchObject({ notifyModerators: true });
  expect(server.messages[2]).toMatchObject({ replyToId: first.id });
  expect(await shown(app)).toEqual(['one: synced', 'look: synced', 'three: synced']);
  // The photo travels in the lane for files, so "three" overtakes the end of "look". A message
  // becomes synced only when no upload of it is left in the outbox.
  expect(told.at(-1)).toBe('look: synced');
  expect(filesOnPhone()).toEqual([]);
  expect(await app.getOutboxCount()).toBe(0);
});

test('an answer that is lost, and an app that ends while it sends, give no second message', async () => {
  const app = startApp();
  // The server stores the message but the phone never hears of it, so the phone has to send it
  // again. The photo waits until the message is known to have arrived.
  server.lost = true;
  app.postMessage(MAYA, { threadId: 'team', text: 'lost answer', attachments: [photo] });
  await pass(10_000);
  expect(texts()).toEqual([['lost answer']]);
  server.lost = false;
  await pass(MINUTE);

  // This request never ends, as when the app is closed in the middle of it. The operation stays
  // marked as processing, and the restarted app must take it up all the same.
  server.answer = () => new Promise(() => {});
  app.postMessage(MAYA, { threadId: 'team', text: 'cut off' });
  await pass(MINUTE);
  server.answer = null;
  const restarted = startApp();
  await restarted.initChatOfflineStorage('maya');
  await restarted.flushChatOutbox('maya');
  expect(texts()).toEqual([['lost answer', 'kept file:photo'], ['cut off']]);
  expect(await shown(restarted)).toEqual(['lost answer: synced', 'cut off: synced']);
});

test('only a refusal counts as a try, and holds up its own conversation alone', async () => {
  const app = startApp();
  server.answer = (what) => (what.startsWith('bad') ? refuses() : undefined);
  app.postMessage(MAYA, { threadId: 'team', text: 'bad' });
  app.postMessage(MAYA, { threadId: 'team', text: 'after it' });
  app.postMessage(MAYA, { threadId: 'other', text: 'elsewhere' });
  await pass(1000);
  expect(texts()).toEqual([['elsewhere']]);
  // After one refusal "bad" waits for its next try. Until then the outbox query leaves out later
  // operations of the same conversation, while those of "other" go through.
  expect(await shown(app)).toEqual(['bad: failed', 'after it: sending']);

  await pass(MINUTE);
  // "bad" is tried `MAX_TRIES` times, which is 5, and the other two messages once each. Once "bad"
  // is given up it no longer blocks "after it".
  expect(server.requests).toBe(5 + 2);
  expect(texts()).toEqual([['elsewhere'], ['after it']]);
  expect(await shown(app)).toEqual(['bad: failed', 'after it: synced']);
  // An operation that was given up doesn't count as waiting, but its row is still there for the
  // writer to decide about. That is why clearing the outbox still deletes one.
  expect(await app.getOutboxCount()).toBe(0);
  expect(await app.clearOutbox()).toBe(1);
});

test('who has left a conversation is told what never arrived there', async () => {
  const app = startApp();
  await app.initChatOfflineStorage('maya');
  // With an empty list of conversations each one counts as listed, and nobody would be told.
  // Caching "team" is what makes "left" a conversation that Maya is no longer in.
  await app.cacheThreads([{ id: 'team' }] as ChatThread[]);
  const told: string[] = [];
  app.watchDeliveries((delivery) => void (delivery.kind === 'shutOut' && told.push(delivery.text)));
  server.answer = refuses;
  app.postMessage(MAYA, { threadId: 'team', text: 'shown there' });
  app.postMessage(MAYA, { threadId: 'left', text: 'told' });
  // Both messages must use up their tries, as the writer is told only after the last one. For
  // "team" the failed message on the screen is enough.
  await pass(MINUTE);
  expect(told).toEqual(['told']);
});

test('while nobody is signed in at the server, nothing is sent and no try is lost', async () => {
  const app = startApp();
  server.answer = unreachable;
  app.postMessage(MAYA, { threadId: 'team', text: 'patient' });
  await pass();
  // If anything were sent now, the refusal would count as a try and the message would show as
  // failed. The single request counted below is the one from before.
  server.answer = refuses;
  server.signedIn = '';
  await pass(5 * MINUTE);
  expect(server.requests).toBe(1);
  expect(await shown(app)).toEqual(['patient: queued']);
  server.answer = null;
  server.signedIn = 'maya';
  await pass(MINUTE);
  expect(texts()).toEqual([['patient']]);
});

test('after a day the writer decides about a message, which keeps its photo until then', async () => {
  const app = startApp();
  server.answer = unreachable;
  const { id } = app.postMessage(MAYA, { threadId: 'team', text: 'yesterday', attachments: [photo] });
  await pass();
  // A message that is exactly a day old is still kept for sending. One millisecond more puts it
  // over the limit.
  jest.setSystemTime(Date.now() + 24 * HOUR);
  await app.flushChatOutbox('maya');
  expect(await shown(app)).toEqual(['yesterday: queued']);
  jest.setSystemTime(Date.now() + 1);
  // A message that is too old is skipped, not failed: no request is made for it, and its operation
  // and photo stay on the phone.
  expect(await app.flushChatOutbox('maya')).toEqual({ processed: 0, failed: 0, skipped: 1 });
  expect(await shown(app)).toEqual(['yesterday: failed']);

  server.answer = (what) => (what === 'photo.jpg' ? unreachable() : undefined);
  // Sending again also resets the time of writing in the outbox, so the message gets a whole new
  // day. This time the text arrives and only the photo waits.
  await app.sendAgain((await app.getCachedMessage(id))!);
  await pass();
  // Now the upload is what has grown too old. The message counts as failed although its text has
  // arrived, and the server's list must not turn that into synced.
  jest.setSystemTime(Date.now() + 25 * HOUR);
  await app.flushChatOutbox('maya');
  // The server has the message's text, and lists it.
  await app.reconcileThreadCache('team', server.messages);
  expect(await shown(app)).toEqual(['yesterday: failed']);
  server.answer = null;
  // Only what is left of the message is revived, here the upload. The text is therefore on the
  // server once, now with its photo.
  await app.sendAgain((await app.getCachedMessage(id))!);
  await pass();
  expect(texts()).toEqual([['yesterday', 'kept file:photo']]);
  expect(await shown(app)).toEqual(['yesterday: synced']);
  expect(filesOnPhone()).toEqual([]);
});

test('a file that has gone from the phone is given up at once', async () => {
  const app = startApp();
  const told: string[] = [];
  app.watchDeliveries((delivery) => void (delivery.kind === 'lostFile' && told.push(delivery.reason)));
  server.answer = (what) => {
    // This code marks an error that another try can't mend, so the upload ends without using up
    // five tries. The error's text becomes the reason that the writer is told.
    if (what === 'photo.jpg') throw Object.assign(new Error('No such file'), { code: '410' });
  };
  app.postMessage(MAYA, { threadId: 'team', text: 'look', attachments: [photo] });
  await pass();
  expect(told).toEqual(['No such file']);
  // The message has text, so it is worth keeping without its file and counts as delivered once the
  // upload is given up.
  expect(await shown(app)).toEqual(['look: synced']);
});

test('a message without text reaches nobody once its last file is lost', async () => {
  const app = startApp();
  const told: string[] = [];
  app.watchDeliveries(({ kind }) => void (kind !== 'message' && told.push(kind)));
  const film = { ...photo, id: 'film', name: 'film', uri: LOST };
  app.postMessage(MAYA, { threadId: 'team', text: '', attachments: [film] });
  await pass(MINUTE);
  // With neither text nor a readable file there is nothing to send, so the server isn't even
  // asked.
  expect(server.requests).toBe(0);
  expect(told).toEqual(['lostMessage']);

  // This empty message is already on the server when the film is refused, and the network fails before the message can be
  // deleted.
  server.answer = (what) => (what === 'film' ? refuses() : what === 'delete' ? unreachable() : undefined);
  app.postMessage(MAYA, { threadId: 'team', text: '', attachments: [{ ...film, uri: 'file:film' }] });
  // Only the id differs here, so the first file is still at `LOST`. The photo keeps this message
  // alive when that file is given up, unlike the message above.
  app.postMessage(MAYA, { threadId: 'team', text: '', attachments: [{ ...film, id: 'other' }, photo] });
  await pass(5 * MINUTE);
  expect(texts()).toEqual([[''], ['', 'kept file:photo']]);
  // The film is still refused, but the deletion can now be answered. The upload was left in the
  // outbox for this, so the next run gives it up again and removes the empty message.
  server.answer = (what) => (what === 'film' ? refuses() : undefined);
  await pass(MINUTE);
  expect(texts()).toEqual([['', 'kept file:photo']]);
  // The loss of the single file comes before the second lost message, because that one is told
  // only once the server has deleted it.
  expect(told).toEqual(['lostMessage', 'lostFile', 'lostMessage']);
  expect(await shown(app)).toEqual([': synced']);
  expect(filesOnPhone()).toEqual([]);
});

test('where there is no room for another copy, a photo is sent from that of its draft', async () => {
  const drafts = keptFiles('drafts');
  await drafts.keep('photo', photo.uri);
  // Copying the photo for the outbox now fails. As the attachment's own address is `LOST` too, the
  // draft's copy is the only one that can be sent.
  phone.hasRoom = false;
  server.answer = unreachable;
  startApp().postMessage(MAYA, { threadId: 'team', text: 'look', attachments: [{ ...photo, uri: LOST }] });
  await pass();
  server.answer = null;
  const app = startApp();
  // The draft's photo must not be deleted as a stray file, whoever uses the phone.
  expect(await app.readWaiting()).toContain('"id":"photo"');
  // Maya's message still needs the draft's photo while Owen has the phone, so it has to be named
  // among the waiting files for him as well.
  server.signedIn = 'owen';
  await app.initChatOfflineStorage('owen');
  expect(await app.readWaiting()).toContain('photo.jpg');
  await app.clearChatCache();
  server.signedIn = 'maya';
  await app.initChatOfflineStorage('maya');
  await app.flushChatOutbox('maya');
  expect(texts()).toEqual([['look', 'kept file:photo']]);
  // Once the photo has arrived, the draft's copy is deleted too, as nothing else needs it.
  expect(filesOnPhone()).toEqual([]);
});

test('a clock that is put back holds up nothing', async () => {
  const app = startApp();
  server.answer = refuses;
  app.postMessage(MAYA, { threadId: 'team', text: 'tomorrow' });
  await pass();
  server.answer = null;
  // The refused message was last changed "tomorrow", seen from the new time, and its next try lies
  // a day ahead. An operation changed later than now counts as due and blocks nothing, and rows go
  // by the order of writing, so "tomorrow" still goes first.
  jest.setSystemTime(Date.now() - 24 * HOUR);
  app.postMessage(MAYA, { threadId: 'team', text: 'today' });
  await pass();
  expect(texts()).toEqual([['tomorrow'], ['today']]);
});

test('a large file holds up nobody, and one that is refused is told', async () => {
  const app = startApp();
  const told: object[] = [];
  app.watchDeliveries((delivery) => void (delivery.kind === 'lostFile' && told.push(delivery)));
  // One file gets no answer and so waits without end, one uses up its tries, and one arrives. Each
  // is an operation of its own, so the photo isn't held up by the film before it.
  server.answer = (what) => (what === 'film' ? unreachable() : what === 'virus' ? refuses() : undefined);
  const film = { ...photo, id: 'film', name: 'film' };
  const virus = { ...photo, id: 'virus', name: 'virus' };
  const { id } = app.postMessage(MAYA, {
    threadId: 'team',
    text: 'watch',
    attachments: [film, virus, photo],
  });
  app.postMessage(MAYA, { threadId: 'team', text: 'meanwhile' });
  await pass(2 * MINUTE);
  expect(texts()).toEqual([['watch', 'kept file:photo'], ['meanwhile']]);
  // The film's upload is still in the outbox, which keeps the message from being synced even
  // though text and photo have arrived.
  expect(await shown(app)).toEqual(['watch: sending', 'meanwhile: synced']);
  expect(told).toEqual([{ kind: 'lostFile', threadId: 'team', messageId: id, reason: 'Not a member' }]);

  // What the server lists meanwhile doesn't end the delivery.
  await app.reconcileThreadCache('team', server.messages);
  expect(await shown(app)).toEqual(['watch: sending', 'meanwhile: synced']);
  server.answer = null;
  await pass(MINUTE);
  expect(await shown(app)).toEqual(['watch: synced', 'meanwhile: synced']);
});

test('the files of a message that was deleted meanwhile stay here', async () => {
  const app = startApp();
  server.answer = (what) => (what === 'photo.jpg' ? unreachable() : undefined);
  const { id } = app.postMessage(MAYA, { threadId: 'team', text: 'oops', attachments: [photo] });
  await pass();
  // This is what the phone would store on learning that the message was deleted elsewhere, while
  // its photo is still waiting here.
  const deleted = { ...(await app.getCachedMessage(id))!, text: 'Message deleted', isDeleted: true };
  await app.cacheMessages('team', [deleted]);
  server.answer = null;
  await pass(MINUTE);
  // The photo isn't sent after the deletion, though the network is back. The upload still has to
  // end, or its file would stay on the phone.
  expect(texts()).toEqual([['oops']]);
  expect(await shown(app)).toEqual(['Message deleted: synced']);
  expect(filesOnPhone()).toEqual([]);
});

test('reactions keep their place, and one that is refused is taken from the screen', async () => {
  const app = startApp();
  const refused: object[] = [];
  app.watchDeliveries(
    (delivery) => void (delivery.kind === 'refusedReaction' && refused.push(delivery.reaction)),
  );
  server.answer = unreachable;
  const { id: messageId } = app.postMessage(MAYA, { threadId: 'team', text: 'mine' });
  // The message's author may have left the firm.
  const reaction = { messageId, currentUserIds: [], messageAuthorId: '', reactorName: 'Maya' };
  // Reactions share the lane of the messages and go in the order of writing, so they reach the
  // server after the message they belong to. The emoji is part of the operation's id, which keeps
  // these two apart.
  app.postReaction('maya', 'team', { ...reaction, emoji: '👍' });
  app.postReaction('maya', 'team', { ...reaction, emoji: '💣' });
  await pass(1000);
  server.answer = (what) => (what === '💣' ? refuses() : undefined);
  // The refused reaction needs this time to use up its tries. It is told only when it is given up,
  // with all its data, so that a screen can take it back.
  await pass(2 * MINUTE);
  expect(texts()).toEqual([['mine']]);
  expect(server.reactions).toEqual(['👍']);
  expect(refused).toEqual([{ ...reaction, emoji: '💣' }]);
});

test('however many ask at once, each is sent once', async () => {
  const app = startApp();
  server.answer = unreachable;
  for (const text of ['one', 'two', 'three']) app.postMessage(MAYA, { threadId: 'team', text });
  await pass(1000);
  // Each answer takes 300 ms, so the four runs overlap. Without a shared run, each could send the
  // same three messages.
  server.answer = () => new Promise((done) => setTimeout(done, 300));
  server.requests = 0;
  // The runs can't be awaited yet: their answers depend on the fake clock, which only `pass`
  // moves.
  const runs = Promise.all([1, 2, 3, 4].map(() => app.flushChatOutbox('maya')));
  await pass(5000);
  await runs;
  expect(server.requests).toBe(3);
});

test('what is not sent at the sign-out waits for the same person, and nobody else sees it', async () => {
  const app = startApp();
  app.postMessage(MAYA, { threadId: 'team', text: 'sent' });
  await pass();
  server.answer = unreachable;
  app.postMessage(MAYA, { threadId: 'team', text: 'waiting', attachments: [photo] });
  await pass(1000);
  await app.clearChatCache();
  expect(await shown(app)).toEqual([]);
  server.answer = null;
  // The network is back, but nobody's store is open, so the waiting message must not go out in
  // this minute.
  await pass(MINUTE);
  expect(texts()).toEqual([['sent']]);

  await app.initChatOfflineStorage('maya');
  expect(await shown(app)).toEqual(['waiting: queued']);
  // Maya looks at the app as Owen, but is still signed in as herself.
  await app.initChatOfflineStorage('owen');
  expect(await shown(app)).toEqual(['waiting: queued']);

  await app.clearChatCache();
  // This time the server also knows Owen, so it is a real change of person. Maya's message is
  // neither shown to him nor sent under his name.
  server.signedIn = 'owen';
  await app.initChatOfflineStorage('owen');
  await app.flushChatOutbox('owen');
  expect(await shown(app)).toEqual([]);
  expect(texts()).toEqual([['sent']]);
  await app.clearChatCache();
  server.signedIn = 'maya';
  await app.initChatOfflineStorage('maya');
  expect(await shown(app)).toEqual(['waiting: queued']);
  await app.flushChatOutbox('maya');
  expect(texts()).toEqual([['sent'], ['waiting', 'kept file:photo']]);
  expect(filesOnPhone()).toEqual([]);
});

test('a photo that waits for long outlives a colleague who borrows the phone, unless its writer stays away', async () => {
  const app = startApp();
  // The order matters: the store of the person before is closed first, then the server changes,
  // and only then is the new store opened.
  const signIn = async (person: string) => {
    await app.clearChatCache();
    server.signedIn = person;
    await app.initChatOfflineStorage(person);
  };
  server.answer = unreachable;
  app.postMessage(MAYA, { threadId: 'team', text: 'look', attachments: [photo] });
  await pass();
  // The photo is 15 days old, but Maya was signed in until this moment, so her absence has only
  // begun.
  jest.setSystemTime(Date.now() + 15 * 24 * HOUR);
  await signIn('owen');
  expect(filesOnPhone()).toEqual(['kept file:photo']);
  await signIn('maya');
  await signIn('owen');
  // Now 15 days pass after Maya has signed out. Her absence counts, not the age of the photo, so
  // the next sign-in removes it.
  jest.setSystemTime(Date.now() + 15 * 24 * HOUR);
  await signIn('grace');
  expect(filesOnPhone()).toEqual([]);
});

test('a sign-out in the middle of a send leaves the next person nothing of it', async () => {
  const app = startApp();
  let answer = () => {};
  // The test holds on to the answer to decide when it comes: after Maya's sign-out and Owen's
  // sign-in.
  server.answer = () => new Promise((done) => (answer = done));
  app.postMessage(MAYA, { threadId: 'team', text: 'late' });
  await pass();
  await app.clearChatCache();
  server.signedIn = 'owen';
  await app.initChatOfflineStorage('owen');
  answer();
  await pass(1000);
  expect(texts()).toEqual([['late']]);
  // The late answer may end Maya's send, but it must not write her message into the store that is
  // open by then, which is Owen's.
  expect(await shown(app)).toEqual([]);
});

test('a message that waits can be taken back, one that has arrived can not', async () => {
  const app = startApp();
  const sent = app.postMessage(MAYA, { threadId: 'team', text: 'sent' });
  await pass();
  server.answer = unreachable;
  const waiting = app.postMessage(MAYA, { threadId: 'team', text: 'typo', attachments: [photo] });
  await pass();
  expect(await app.withdrawMessage(waiting)).toBe(true);
  expect(await app.withdrawMessage(sent)).toBe(false);
  // Of this message, only the photo still waits.
  server.answer = (what) => (what === 'photo.jpg' ? unreachable() : undefined);
  const half = app.postMessage(MAYA, { threadId: 'team', text: 'half', attachments: [photo] });
  await pass();
  // False says that the message itself has arrived and can't be taken back. The photo that was
  // still waiting is dropped all the same, so "half" stays on the server without it and counts as
  // synced.
  expect(await app.withdrawMessage(half)).toBe(false);
  server.answer = null;
  await pass(MINUTE);
  expect(texts()).toEqual([['sent'], ['half']]);
  expect(await shown(app)).toEqual(['sent: synced', 'half: synced']);
  expect(filesOnPhone()).toEqual([]);
});
