/*
 * Runs the texting backend as a whole and checks what phones, team members and outsiders see of
 * each text. Messages enter through the local phone endpoint, and the effects are read back
 * through signed-in clients, so the access rules are tested along with the routing. All tests
 * share one backend and its data and build on each other: Priya's choice of Operations and the
 * stranger's move to Scheduling are needed further down, so the order matters, and a test that
 * switches something off has to restore it. Time passes by moving stored rows into the past, not
 * by waiting.
 */
import type { SupabaseClient } from '@supabase/supabase-js';

import { givePhone, startTestBackend, type SingleBackend } from '../testing';

/**
 * Belongs to a member of staff, so a first text from here gets no question about the department
 * and lands directly in the `sch` channel.
 */
const MAYA = '+12125550101';
/** Priya has applied for a job, and isn't on the staff yet. */
const PRIYA = '+16465550101';
/**
 * Has no name in the data. The number goes from Pending to Scheduling and later has texts in
 * Operations too, and several tests rely on where the one before left it.
 */
const STRANGER = '+16465550199';
/**
 * Has no team until it is given to Operations. Up to then, its texts are answers to a question
 * that one person asked.
 */
const CLIENT = '+16465550122';
/**
 * The type declared in this data URL is what the stored attachment must report later: `image/png`.
 */
const PIXEL =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==';
/**
 * An attachment that is no picture, to show that other types are stored and guarded in the same
 * way.
 */
const CONTACT = 'data:text/x-vcard;base64,QkVHSU46VkNBUkQ=';

/**
 * One backend for the whole run. Starting it anew for each test would lose the conversations that
 * later tests need.
 */
let backend: SingleBackend;
let dario: SupabaseClient;
let ada: SupabaseClient;
let sofia: SupabaseClient;
let owen: SupabaseClient;
// `Promise.all` keeps the order of its input, so the clients match the names in the list. The cast
// is needed because `map` returns an array of unknown length, not a tuple. Starting the backend
// may take longer than the usual limit of a hook, hence the 60 seconds.
beforeAll(async () => {
  backend = await startTestBackend();
  const signIn = (name: string) => backend.signedIn(`${name}@sentrova.test`);
  [dario, ada, sofia, owen] = (await Promise.all(['dario', 'ada', 'sofia', 'owen'].map(signIn))) as [
    SupabaseClient,
    SupabaseClient,
    SupabaseClient,
    SupabaseClient,
  ];
}, 60_000);
afterAll(() => backend.stop());

/** Texts the firm from a phone outside, and returns the automatic reply. */
async function text(from: string, words: string, pictures: string[] = []): Promise<string | null> {
  // The service key is needed here because the request plays the part of the phone network, not of
  // a signed-in person.
  const answer = await fetch(`${backend.url}/local/phone`, {
    method: 'POST',
    headers: { apikey: backend.serviceKey },
    body: JSON.stringify({ from, text: words, pictures }),
  });
  // The body is read before the status is checked, because a failure carries its reason in
  // `message`. Throwing makes a text that the tests send only as preparation fail loudly, instead
  // of passing for one without a reply.
  const { reply, message } = (await answer.json()) as { reply: string | null; message?: string };
  if (!answer.ok) throw new Error(message);
  return reply;
}

/**
 * Lists what is on the phone with this number, in both directions: `isSent` marks the texts that
 * the phone itself wrote.
 */
async function receivedBy(number: string): Promise<{ text: string; pictures: string[]; isSent: boolean }[]> {
  // Without the encoding, the plus sign of the number would arrive as a space.
  const address = `${backend.url}/local/phone?number=${encodeURIComponent(number)}`;
  return (await fetch(address, { headers: { apikey: backend.serviceKey } })).json();
}

/**
 * Asks as the given person, so the result depends on what that person may read. The channel is a
 * team's tag or `pending`, and a null filter leaves nothing out. Callers take the first entry for
 * the conversation with the newest text. Errors are thrown, so a failed call can't pass for an
 * empty list.
 */
async function conversations(client: SupabaseClient, channel: string, filter: string | null = null) {
  const list = { p_channel_tag: channel, p_filter: filter };
  const { data } = await client.rpc('get_sms_conversations', list).throwOnError();
  return data as { phone_number: string; last_message: string }[];
}
/**
 * Takes the same arguments as `conversations`, for checks that only ask whether a number is
 * listed.
 */
async function numbers(...list: Parameters<typeof conversations>) {
  return (await conversations(...list)).map(({ phone_number }) => phone_number);
}

/**
 * Returns a refusal as `{ error }` instead of throwing, so that tests can compare it like a
 * result. The client library puts the HTTP response in `error.context`, and the text for the user
 * is in its JSON body.
 */
async function send(client: SupabaseClient, body: object) {
  const { data, error } = await client.functions.invoke('twilio-sms', { body });
  return error ? { error: ((await error.context.json()) as { error: string }).error } : data;
}

/** Whether these people can open a file that came with a text. */
function canOpen(url: string, ...people: SupabaseClient[]): Promise<boolean[]> {
  // Storage wants the path inside the bucket, which is what follows the bucket's name in the
  // stored address.
  const path = url.split('/chat-attachments/')[1]!;
  return Promise.all(
    people.map(async (person) => {
      // The link is requested with the person's own session, so the storage rules decide, and a
      // refusal shows as null data. Fetching the link as well proves that the file exists behind
      // it.
      const { data } = await person.storage.from('chat-attachments').createSignedUrl(path, 60);
      return data !== null && (await fetch(data.signedUrl)).ok;
    }),
  );
}

/** Moves all texts with this phone back by some hours. */
async function hoursPass(phone: string, hours: number) {
  // The service client is used because these rows belong to several people. Texts in both
  // directions carry the number in `phone`, so questions and answers move together.
  const texts = backend.serviceClient().from('communication_logs');
  const { data } = await texts.select('id, created_at').eq('phone', phone).throwOnError();
  // Each row is moved by its own time, which keeps the order and the gaps. Calls add up: after 0.9
  // and 0.2 hours, a text from before both is 1.1 hours old, and one written between them 0.2.
  for (const { id, created_at } of data) {
    const earlier = new Date(Date.parse(created_at) - hours * 3_600_000);
    await texts.update({ created_at: earlier }).eq('id', id).throwOnError();
  }
}

/** Moves a conversation's messages back by some minutes, and lets the server send late texts. */
async function minutesPass(thread: string, minutes: number) {
  // Works on the messages of a chat thread, while `hoursPass` works on the log of texts. The
  // thread must have at least one message.
  const service = backend.serviceClient();
  const earlier = (time: string) => new Date(Date.parse(time) - minutes * 60_000);
  const { data: messages } = await service
    .from('messages')
    .select('id, created_at')
    .eq('thread_id', thread)
    .order('created_at')
    .throwOnError();
  for (const { id, created_at } of messages) {
    await service
      .from('messages')
      .update({ created_at: earlier(created_at) })
      .eq('id', id)
      .throwOnError();
  }
  // The thread's own time has to follow its newest message, or it would seem more recently used
  // than its messages are. The list still holds the times from before the loop, so this moves by
  // the same amount once, not twice.
  const updated_at = earlier(messages.at(-1)!.created_at);
  await service.from('threads').update({ updated_at }).eq('id', thread).throwOnError();
  // Started by hand, so that the late texts are dealt with before the caller goes on.
  await service.functions.invoke('late-notices');
}

/** The notices that this person got of texts from the phone. */
async function toldOf(client: SupabaseClient, phone: string) {
  // Reads with the person's own session and from oldest to newest, so `.at(-1)` in the tests is
  // the latest notice. The number is matched inside the notice's JSON data.
  const notices = client.from('app_notifications').select('title, body').eq('data->>fromNumber', phone);
  return (await notices.order('created_at').throwOnError()).data!;
}

test('the first text of staff reaches the schedulers, and that of a stranger whoever reads Pending', async () => {
  const sick = "I'm sick, can't come tonight";
  // No reply means that the sender wasn't asked for a department.
  expect(await text(MAYA, sick)).toBeNull();
  expect(await toldOf(sofia, MAYA)).toEqual([{ title: 'Maya Torres', body: sick }]);
  expect((await conversations(sofia, 'sch'))[0]).toMatchObject({
    phone_number: MAYA,
    last_message: sick,
    has_unreplied: true,
    contact: { display_name: 'Maya Torres', is_internal: true },
  });

  // A number that appears in no other test, so the count of its notices starts at zero.
  const bystander = '+16465550161';
  const told = ['Hello', 'My husband collapsed at gate 4', 'Is anybody there?'];
  expect(await text(bystander, told[0]!)).toMatch(/which department/i);
  await text(bystander, told[1]!);
  // Notices per number are limited within an hour. At 0.9 hours the third text still brings one,
  // but the fourth, "Hello?", doesn't.
  await hoursPass(bystander, 0.9);
  await text(bystander, told[2]!);
  await text(bystander, 'Hello?');
  expect(await toldOf(ada, bystander)).toEqual(told.map((body) => ({ title: '(646) 555-0161', body })));
  // Now the first two texts are 1.1 hours old and no longer count, so the next one brings a notice
  // again. "Hello?" stays without one.
  await hoursPass(bystander, 0.2);
  await text(bystander, 'He does not breathe');
  expect((await toldOf(ada, bystander)).map(({ body }) => body)).toEqual([...told, 'He does not breathe']);
  // Dario doesn't read Pending, so he must not hear of a stranger who hasn't chosen a team.
  expect(await toldOf(dario, bystander)).toEqual([]);
});

test('a new number picks its team, which is told and has all that it wrote', async () => {
  expect(await text(PRIYA, 'The radio in CART 1 is dead', [PIXEL])).toMatch(
    /which department .*1 for Operations/is,
  );
  // A number that isn't on the menu gets another hint and leaves the choice open. The right digit
  // still works afterwards, with spaces around it.
  expect(await text(PRIYA, '7')).toMatch(/recognize/);
  expect(await text(PRIYA, ' 1 ')).toMatch(/has been sent to Operations/);
  // The team gets what was written before the choice. The digits 7 and 1 neither replace the last
  // message nor count as unread, so the count is 1 after three texts.
  const [first] = await conversations(dario, 'ops');
  expect(first).toMatchObject({
    phone_number: PRIYA,
    last_message: 'The radio in CART 1 is dead',
    last_message_has_media: true,
    has_unreplied: true,
    unread_count: 1,
    contact: { display_name: 'Priya Raman', is_internal: false },
  });
  const { data: notices } = await dario
    .from('app_notifications')
    .select('title, body')
    .eq('data->>type', 'sms_inbound');
  // One notice for three texts: the digits bring none. The title is the name from Priya's
  // application, though she isn't on the staff.
  expect(notices).toEqual([{ title: 'Priya Raman', body: 'The radio in CART 1 is dead' }]);
  // Reading a text also marks its notice as read.
  const { data: texts } = await dario
    .from('communication_logs')
    .select('id')
    .eq('body', 'The radio in CART 1 is dead')
    .throwOnError();
  // The mark of having read a text is personal, so it needs Dario's own user id.
  const user_id = (await dario.auth.getUser()).data.user!.id;
  await dario
    .from('sms_message_reads')
    .insert({ communication_log_id: texts[0]!.id, user_id })
    .throwOnError();
  const { data: unread } = await dario
    .from('app_notifications')
    .select('title')
    .match({ 'data->>type': 'sms_inbound', read: false });
  expect(unread).toEqual([]);
  // From now on Priya's texts reach Operations without a question.
  expect(await text(PRIYA, 'It works again')).toBeNull();
});

test('what comes with a text opens for whoever sees the text, also after it was moved', async () => {
  // A fresh sender, whose choice of 1 puts the text and both files with Operations.
  const sender = '+16465550171';
  const vera = await backend.signedIn('vera@sentrova.test');
  await text(sender, 'My medicines, and my doctor', [PIXEL, CONTACT]);
  await text(sender, '1');
  const { data: log } = await dario
    .from('communication_logs')
    .select('id, files:communication_log_media (content_type, public_url)')
    .eq('body', 'My medicines, and my doctor')
    .single()
    .throwOnError();
  // Sorted, because the query promises no order of the files.
  expect(log.files.map((file) => file.content_type).sort()).toEqual(['image/png', 'text/x-vcard']);
  // Answers for Dario, Sofia, Ada, Owen and Vera, in this order. Both files must open for the same
  // people, so it doesn't matter which of them comes first in the log, and one list is enough as
  // the result.
  const openedBy = async () => {
    const answers = log.files.map(({ public_url: url }) => canOpen(url, dario, sofia, ada, owen, vera));
    const [picture, contact] = await Promise.all(answers);
    expect(contact).toEqual(picture);
    return picture;
  };
  // While the text is with Operations, Dario and Ada can open its files. Sofia, Owen and Vera
  // can't.
  expect(await openedBy()).toEqual([true, false, true, false, false]);
  // The stored address alone opens nothing. Without this check, the rules for signed links would
  // mean little, since anyone who has the address could skip them.
  for (const { public_url } of log.files) expect((await fetch(public_url)).ok).toBe(false);
  // Access follows the text, not the moment it came in: Dario loses the files, Sofia gains them,
  // and Ada keeps them.
  await ada.rpc('move_single_sms_message', { p_log_ids: [log.id], p_channel_tag: 'sch' }).throwOnError();
  expect(await openedBy()).toEqual([false, true, true, false, false]);
});

test('whoever writes again is neither resolved, put off nor put away any more, for the whole team', async () => {
  // The channel and the number together name a conversation, and all three kinds of marks are
  // stored under this pair.
  const mark = { channel_tag: 'ops', phone_number: PRIYA };
  const { data: user } = await dario.auth.getUser();
  // The mark has to work although the time sent with it lies long before Priya's texts, so the
  // time that a client sends must not decide.
  await dario
    .from('sms_conversation_resolved')
    .upsert({ ...mark, resolved_at: '2001-01-01' })
    .throwOnError();
  // Dario set the mark and Ada looks, which shows that it holds for the team and not just for him.
  expect(await numbers(ada, 'ops', 'unresolved')).not.toContain(PRIYA);
  await dario
    .from('sms_conversation_archived')
    .upsert({ ...mark, archived_by: user.user!.id })
    .throwOnError();
  expect(await numbers(ada, 'ops')).not.toContain(PRIYA);
  // This single text has to end both marks: an archived conversation would be missing from the
  // list, and a resolved one from this filter.
  await text(PRIYA, 'And dead again');
  expect(await numbers(ada, 'ops', 'unresolved')).toContain(PRIYA);
  // Put off until an hour from now, so only the new text, and not the passing of time, can bring
  // the conversation back.
  await dario
    .from('sms_conversation_snoozed')
    .upsert({ ...mark, snoozed_until: new Date(Date.now() + 3_600_000) })
    .throwOnError();
  expect(await numbers(ada, 'ops', 'unresolved')).not.toContain(PRIYA);
  await text(PRIYA, 'It is urgent now');
  expect(await numbers(ada, 'ops', 'unresolved')).toContain(PRIYA);
});

test('a text goes out once, however often it is sent, and only from a channel of the sender', async () => {
  const wanted = {
    to: PRIYA,
    message: 'Take the one from CART 2',
    channelTag: 'ops',
    idempotencyKey: 'a key',
  };
  // The awaits run one after the other, so the second call is a repetition after a finished first
  // one. It must return the same result, and the phone must have the text once.
  const [first, second] = [await send(dario, wanted), await send(dario, wanted)];
  expect(second).toEqual(first);
  const received = await receivedBy(PRIYA);
  expect(received.filter(({ text }) => text === wanted.message)).toHaveLength(1);
  // An answer from the team settles the conversation: nothing is unreplied and nothing unread.
  expect((await conversations(dario, 'ops'))[0]).toMatchObject({ has_unreplied: false, unread_count: 0 });
  const mark = { channel_tag: 'ops', phone_number: PRIYA };
  // Both marks are set, so that the failure below has to lift the two of them. With one left, the
  // conversation would stay out of the unresolved list.
  await dario.from('sms_conversation_resolved').upsert(mark).throwOnError();
  const snoozed_until = new Date(Date.now() + 3_600_000);
  await dario
    .from('sms_conversation_snoozed')
    .upsert({ ...mark, snoozed_until })
    .throwOnError();
  expect(await numbers(dario, 'ops', 'unresolved')).not.toContain(PRIYA);
  // The service client plays the telephone service reporting on the text. A failed answer leaves
  // the person waiting, so the conversation counts as unreplied again, until a later report says
  // that it arrived.
  for (const status of ['undelivered', 'delivered']) {
    const texts = backend.serviceClient().from('communication_logs');
    await texts.update({ status }).eq('id', first.id).throwOnError();
    const has_unreplied = status === 'undelivered';
    expect((await conversations(dario, 'ops'))[0]).toMatchObject({ has_unreplied });
  }
  // The delivery clears the unreplied state but doesn't bring back the marks that the failure
  // lifted.
  expect(await numbers(dario, 'ops', 'unresolved')).toContain(PRIYA);

  // A text to an archived conversation brings it back, and so does its failure.
  const archived_by = (await dario.auth.getUser()).data.user!.id;
  // Checks that the conversation is really gone from the list, as otherwise its return afterwards
  // would prove nothing.
  const archive = async () => {
    await dario
      .from('sms_conversation_archived')
      .insert({ ...mark, archived_by })
      .throwOnError();
    expect(await numbers(dario, 'ops')).not.toContain(PRIYA);
  };
  await archive();
  // Needs a key of its own: under the earlier one, the server would return the earlier result and
  // send nothing. The id is kept so that this very text can fail below.
  const late = await send(dario, { ...wanted, message: 'Is it fixed?', idempotencyKey: 'late' });
  expect(await numbers(dario, 'ops')).toContain(PRIYA);
  await archive();
  const texts = backend.serviceClient().from('communication_logs');
  await texts.update({ status: 'undelivered' }).eq('id', late.id).throwOnError();
  expect(await numbers(dario, 'ops')).toContain(PRIYA);

  // Each refused attempt has a new key, so the refusal can't be hidden by a result stored under a
  // known one. Sofia isn't in Operations, and Owen has no channel at all.
  expect(await send(sofia, { ...wanted, idempotencyKey: 'hers' })).toEqual({
    error: expect.stringMatching(/not allowed/),
  });
  expect(await send(owen, { to: PRIYA, message: 'Hi' })).toEqual({
    error: expect.stringMatching(/not allowed/),
  });
  // Two digits can't be a phone number, and this is refused before anything goes out.
  expect(await send(dario, { ...wanted, to: '12', idempotencyKey: 'x' })).toEqual({
    error: 'Invalid phone number.',
  });
  // Only files uploaded to the app's own storage may be sent along. An address elsewhere is
  // refused, even with a suitable type.
  const foreign = [{ url: 'https://elsewhere.test/a.png', contentType: 'image/png' }];
  expect(await send(dario, { ...wanted, mediaUrls: foreign, idempotencyKey: 'y' })).toEqual({
    error: "A picture wasn't uploaded. Please try again.",
  });
});

test('a text that the telephone service refuses was never sent, and can be sent again', async () => {
  const wanted = { to: PRIYA, message: 'It is fixed', channelTag: 'ops', idempotencyKey: 'refused' };
  // Looks the text up by its key, which stays the same through both attempts.
  const stored = async () => {
    const texts = dario.from('communication_logs').select('body, status').eq('idempotency_key', 'refused');
    return (await texts.throwOnError()).data;
  };
  // The person has opted out, so the telephone service accepts no texts to this number until they
  // write "Start".
  await text(PRIYA, 'STOP');
  expect(await send(dario, wanted)).toEqual({ error: expect.stringMatching(/opted out/) });
  // A refused text leaves no row. If one stayed under this key, the next attempt could be taken
  // for a repetition and never go out.
  expect(await stored()).toEqual([]);
  await text(PRIYA, 'Start');
  expect(await send(dario, wanted)).toMatchObject({ success: true });
  expect(await stored()).toEqual([{ body: 'It is fixed', status: 'delivered' }]);
});

test('what nobody has claimed waits for an executive, who gives it to a team once', async () => {
  // The stranger gets the question three times. The fourth text has no reply, so somebody who
  // never chooses isn't asked for ever.
  await text(STRANGER, 'Hello?');
  await text(STRANGER, 'Is anybody there?');
  await text(STRANGER, 'I give up');
  expect(await text(STRANGER, 'Not a machine')).toBeNull();
  // Dario gets an empty list and no error: Pending isn't his to read.
  expect(await numbers(dario, 'pending')).toEqual([]);
  // This only builds the query. It runs when it is awaited.
  const waiting = ada
    .from('communication_logs')
    .select('id')
    .eq('pending_routing', true)
    .eq('from_number', STRANGER);
  const { data } = await waiting;
  expect(data).toHaveLength(4);

  // One text is named, but the whole conversation moves. The object is used again for the repeated
  // call and for the one to another team.
  const move = {
    p_log_id: data![0]!.id,
    p_channel_tag: 'sch',
    p_from_number: STRANGER,
    p_source_channel: 'pending',
  };
  // 42501 is the PostgreSQL code for insufficient privilege. The attempt must also leave the
  // conversation where it is, or Ada's call below wouldn't count all seven texts.
  expect((await dario.rpc('assign_pending_to_channel', move)).error).toMatchObject({ code: '42501' });
  // The seven texts include the three in which the stranger was asked which team they want.
  expect((await ada.rpc('assign_pending_to_channel', move)).data).toBe(7);
  // A phone that got no answer moves the conversation again, and finds it there. A move to another team finds nothing, as if
  // a colleague had been faster.
  expect((await ada.rpc('assign_pending_to_channel', move)).data).toBe(1);
  expect((await ada.rpc('assign_pending_to_channel', { ...move, p_channel_tag: 'ops' })).data).toBe(0);
  // Four of the seven texts are unread: the questions went out from the firm and don't count.
  expect((await conversations(sofia, 'sch'))[0]).toMatchObject({ phone_number: STRANGER, unread_count: 4 });
});

/** The numbers under Pending. Also checks that their badge shows the same count. */
async function pending() {
  // Takes the texts themselves as the source, so that the badge is compared with something it
  // wasn't computed from.
  const { data: texts } = await ada
    .from('communication_logs')
    .select('phone')
    .eq('pending_routing', true)
    .throwOnError();
  const { data: counts } = await ada
    .rpc('get_unresolved_sms_count', { p_channel_tag: 'pending' })
    .throwOnError();
  // A number can have several waiting texts, and the badge counts numbers, so four texts from one
  // stranger are one entry. When nothing waits, the count may come back without a row, which is
  // read as 0.
  const listed = [...new Set(texts.map(({ phone }) => phone as string))];
  expect((counts as { unresolved_count: number }[])[0]?.unresolved_count ?? 0).toBe(listed.length);
  return listed;
}

test('whoever answers somebody of no team reaches them, and waits with the question', async () => {
  // Elena sends without a channel tag, so her question starts a conversation that belongs to no
  // team.
  const elena = await backend.signedIn('elena@sentrova.test');
  const question = { to: CLIENT, message: 'Where can we park?', idempotencyKey: 'park' };
  // Adds up to 577 characters: 13, then 50 times 11, then 14. The end matters as much as the
  // start, so the notice must carry the text uncut.
  const directions = `Behind gate 4${', then left'.repeat(50)}. Not before 7`;
  // Hides the function of the same name above, and returns only the bodies of Elena's notices.
  const toldOf = async () => {
    const notices = elena.from('app_notifications').select('body').eq('data->>fromNumber', CLIENT);
    // Notices of another kind would open a conversation that Elena can't read.
    return (await notices.eq('data->>type', 'sms_routing').order('created_at').throwOnError()).data!.map(
      ({ body }) => body as string,
    );
  };
  await send(elena, question);
  // The client sees the message without the name of a team.
  expect(await receivedBy(CLIENT)).toMatchObject([{ text: question.message }]);
  // A question alone puts nobody under Pending. Only the answer does, as the check after the two
  // texts shows.
  expect(await pending()).not.toContain(CLIENT);
  expect(await text(CLIENT, directions)).toBeNull();
  // While Elena's question is open, a bare 2 is an answer to it and not the choice of a
  // department.
  expect(await text(CLIENT, '2')).toBeNull();
  expect(await toldOf()).toEqual([directions, '2']);
  expect(await pending()).toContain(CLIENT);

  const move = { p_channel_tag: 'ops', p_from_number: CLIENT, p_source_channel: 'pending' };
  // Any text of the client will do to name the conversation, since the others move with it.
  const { data: waiting } = await ada
    .from('communication_logs')
    .select('id')
    .eq('phone', CLIENT)
    .throwOnError();
  await ada.rpc('assign_pending_to_channel', { ...move, p_log_id: waiting[0]!.id }).throwOnError();
  const known = async () => {
    const log = dario.from('communication_logs').select('body').eq('phone', CLIENT).order('created_at');
    return (await log.throwOnError()).data!.map(({ body }) => body as string);
  };
  // The team gets the history too, including the question that was sent before the client belonged
  // to it.
  expect(await known()).toEqual([question.message, directions, '2']);

  // The client now belongs to a team, and Elena isn't in it.
  await backend
    .serviceClient()
    .from('users')
    .update({ user_level: 6 })
    .eq('first_name', 'Elena')
    .throwOnError();
  // With the client in a team, Elena's question still brings her the answers, and the team sees
  // the question and both answers. The three texts from before are skipped by `slice(3)`.
  await send(elena, { ...question, message: 'And the bus?', idempotencyKey: 'bus' });
  await text(CLIENT, 'Gate 5');
  await text(CLIENT, 'No, 6');
  expect(await toldOf()).toEqual([directions, '2', 'Gate 5', 'No, 6']);
  expect((await known()).slice(3)).toEqual(['And the bus?', 'Gate 5', 'No, 6']);

  // When both Elena and the team have asked something, the answer goes to the team, which also sees Elena's question.
  await send(elena, { ...question, message: 'And the crew?', idempotencyKey: 'crew' });
  const badges = {
    to: CLIENT,
    message: 'Your badges are ready',
    channelTag: 'ops',
    idempotencyKey: 'badges',
  };
  // Sent after Elena's question, so both are open when "At 7" comes in. Six texts were known
  // before these two, hence `slice(6)`.
  await send(dario, badges);
  await text(CLIENT, 'At 7');
  expect((await known()).slice(6)).toEqual(['And the crew?', badges.message, 'At 7']);
  // Puts Elena's level back. The next test signs in as her and sends without a channel again.
  await backend
    .serviceClient()
    .from('users')
    .update({ user_level: 7 })
    .eq('first_name', 'Elena')
    .throwOnError();
});

test('a question ends an hour after its first answer, or after three days without one', async () => {
  const elena = await backend.signedIn('elena@sentrova.test');
  // Two new numbers: one answers shortly before the three days are over, the other never does.
  const [answering, silent] = ['+16465550141', '+16465550142'] as const;
  for (const to of [answering, silent]) {
    // The number doubles as the key, so that the two questions aren't taken for one sent twice.
    await send(elena, { to, message: 'Where can we park?', idempotencyKey: to });
    await hoursPass(to, 71);
  }
  await text(answering, 'Behind gate 4');
  // The hour counts from the first answer. "No, 5" comes after 0.9 hours and still reaches Elena.
  // After 0.2 more, the first answer is 1.1 hours old and the question is closed, although the
  // second is recent.
  await hoursPass(answering, 0.9);
  await text(answering, 'No, 5');
  await hoursPass(answering, 0.2);
  // The silent phone was asked 71 hours ago, and 2 more make 73, just past the 72 hours of three
  // days.
  await hoursPass(silent, 2);
  for (const phone of [answering, silent]) {
    // Naming a department in a sentence doesn't choose it. The sender gets the menu like anybody
    // else.
    expect(await text(phone, 'For Scheduling: please tell nobody')).toMatch(/which department/i);
    await text(phone, 'Hello?');
  }
  const { data } = await elena
    .from('app_notifications')
    .select('body')
    .eq('data->>type', 'sms_routing')
    .in('data->>fromNumber', [answering, silent])
    .order('created_at')
    .throwOnError();
  // Nothing that was written after the end may reach Elena, least of all a text asking to tell
  // nobody.
  expect(data.map(({ body }) => body)).toEqual(['Behind gate 4', 'No, 5']);
});

test('a text that is handed to another team is new there, whatever that has written since', async () => {
  // The stranger was given to Scheduling earlier, so this goes there without a question.
  await text(STRANGER, 'I am ill and cannot work on Saturday');
  // Ada writes from Operations after the stranger's text. By time alone, that message would be the
  // newest and would seem to answer it.
  await send(ada, {
    to: STRANGER,
    message: 'Your badge is ready',
    channelTag: 'ops',
    idempotencyKey: 'badge',
  });
  const { data: ill } = await ada
    .from('communication_logs')
    .select('id')
    .like('body', 'I am ill%')
    .throwOnError();
  // Moves just this text and not the conversation. For Operations it must then be the last
  // message, unread and unreplied, although "Your badge is ready" is younger.
  await ada
    .rpc('move_single_sms_message', { p_log_ids: ill.map(({ id }) => id), p_channel_tag: 'ops' })
    .throwOnError();
  expect((await conversations(dario, 'ops'))[0]).toMatchObject({
    phone_number: STRANGER,
    last_message: 'I am ill and cannot work on Saturday',
    has_unreplied: true,
    unread_count: 1,
  });
  // Only an answer given after the move settles it. The next test relies on this too: it expects
  // that the stranger waits for nobody.
  await send(dario, { to: STRANGER, message: 'Get well', channelTag: 'ops', idempotencyKey: 'well' });
  expect((await conversations(dario, 'ops'))[0]).toMatchObject({ has_unreplied: false, unread_count: 0 });
});

test('who waits for a team that texts no more waits for another one', async () => {
  // Leaves Priya without an answer, which is what sends her to Pending when the channel closes.
  await text(PRIYA, 'Is anybody there?');
  // Switches texting for Operations off or on. It must be on again at the end, as later tests send
  // from this channel.
  const texts = (sms_active: boolean) =>
    ada.from('admin_groups').update({ sms_active }).eq('slug', 'ops').throwOnError();
  await texts(false);
  const waiting = await pending();
  expect(waiting).toContain(PRIYA);
  // The team has answered the stranger, who needs no other team.
  expect(waiting).not.toContain(STRANGER);
  await texts(true);
  expect(await numbers(dario, 'ops')).toContain(STRANGER);
  // Once the channel is open again, its number on the menu works as before and takes Priya out of
  // Pending.
  expect(await text(PRIYA, '1')).toMatch(/sent to Operations/);
  expect(await pending()).not.toContain(PRIYA);
});

test('whom nobody has answered or taken meanwhile comes back with the channel', async () => {
  // Each number stands for one course of events while the channel is closed: nothing happens, the
  // person writes again, an executive gives them to a team, or another team answers.
  const [ill, late, given, answered] = [
    '+16465550151',
    '+16465550152',
    '+16465550153',
    '+16465550154',
  ] as const;
  // Typed as plain strings, so that `includes` accepts any number. The list is in ascending order,
  // which the sorted notices below are compared with.
  const all: string[] = [ill, late, given, answered];
  // All four start alike: they chose Operations, had an answer, and then wrote something that
  // nobody has answered. Without that last text they would have no need of another team.
  for (const phone of all) {
    await text(phone, 'Hello');
    await text(phone, '1');
    await send(dario, { to: phone, message: 'Hello', channelTag: 'ops', idempotencyKey: phone });
    await text(phone, "I have a fever and can't work");
  }
  const texts = (sms_active: boolean) =>
    ada.from('admin_groups').update({ sms_active }).eq('slug', 'ops').throwOnError();
  await texts(false);
  // Those who read Pending are told of the waiting texts when the channel closes, since the
  // notices of their arrival were meant for Operations.
  const { data: notices } = await ada
    .from('app_notifications')
    .select('number:data->>fromNumber')
    .eq('data->>channelTag', 'pending')
    .like('body', 'I have a fever%')
    .in('data->>fromNumber', all)
    .throwOnError();
  expect(notices.map(({ number }) => number).sort()).toEqual(all);

  // While the channel is closed, this phone is asked again. That menu is tried below, after the
  // reopening.
  expect(await text(late, 'Is anybody there?')).toMatch(/which department/i);
  const move = { p_channel_tag: 'sch', p_from_number: given, p_source_channel: 'pending' };
  // `single` fails unless there is exactly one row, so this also shows that only the unanswered
  // text waits, not the older ones.
  const { data: feverish } = await ada
    .from('communication_logs')
    .select('id')
    .eq('phone', given)
    .eq('pending_routing', true)
    .single()
    .throwOnError();
  await ada.rpc('assign_pending_to_channel', { ...move, p_log_id: feverish.id }).throwOnError();
  // Answers the fourth person from Scheduling, without taking them over through Pending.
  await send(ada, { to: answered, message: 'Get well', channelTag: 'sch', idempotencyKey: 'get well' });

  await texts(true);
  // Only the two whom nobody has dealt with return, the latest writer first. The one given to
  // Scheduling stays there.
  const back = (await conversations(dario, 'ops')).filter(({ phone_number }) => all.includes(phone_number));
  expect(back).toMatchObject([
    { phone_number: late, last_message: 'Is anybody there?', has_unreplied: true },
    { phone_number: ill, last_message: "I have a fever and can't work", has_unreplied: true },
  ]);
  // Whoever was answered by another team doesn't go back by themselves. An executive still has to
  // place them.
  expect((await pending()).filter((phone) => all.includes(phone))).toEqual([answered]);
  // The menu that a phone got while the channel was closed no longer moves it to another team.
  expect(await text(late, '2')).toBeNull();
  // Naming the team that has the conversation already is confirmed as usual.
  expect(await text(late, '1')).toMatch(/sent to Operations/);
});

test('STOP and its like end the alerts of whoever gets them, and people see them too', async () => {
  // Returns the number as well, so the same call serves to look Milo up and to switch his alerts
  // on.
  const turnOn = () =>
    backend
      .serviceClient()
      .from('users')
      .update({ sms_enabled: true })
      .eq('first_name', 'Milo')
      .select('phone_e164')
      .single()
      .throwOnError();
  const { data: milo } = await turnOn();
  const isOn = async () =>
    (await backend.serviceClient().from('users').select('sms_enabled').eq('first_name', 'Milo').single())
      .data!.sms_enabled as boolean;
  // The command must be the whole text. A sentence that contains one, or a command with a question
  // mark, changes nothing.
  for (const words of ['Please stop by', 'Cancel my shift', 'Cancel?']) await text(milo.phone_e164, words);
  expect(await isOn()).toBe(true);
  // Upper and lower case, spaces around the word, a full stop and a hyphen make no difference.
  for (const words of [
    ' Stop. ',
    'STOPALL',
    'quit',
    'END',
    'Revoke',
    'opt out',
    'Opt-out',
    'Unsubscribe',
    'Cancel',
  ]) {
    // Switched on again each time, so that every word has to end the alerts by itself and can't
    // profit from the one before.
    await turnOn();
    expect(await text(milo.phone_e164, words)).toMatch(/alerts are now off/);
    expect(await isOn()).toBe(false);
  }
  // The schedulers see the command like any other text. Somebody who writes "Cancel" may mean a
  // shift.
  expect((await toldOf(sofia, milo.phone_e164)).at(-1)!.body).toBe('Cancel');
  expect((await conversations(sofia, 'sch'))[0]).toMatchObject({
    last_message: 'Cancel',
    has_unreplied: true,
  });
  await text(milo.phone_e164, 'Start?');
  expect(await isOn()).toBe(false);
  await text(milo.phone_e164, 'Start');
  expect(await isOn()).toBe(true);
  // The plain "Start" worked, but it brings no notice and doesn't become the last message. The
  // latest that people see is the "Start?" before it.
  expect((await toldOf(sofia, milo.phone_e164)).at(-1)!.body).toBe('Start?');
  expect((await conversations(sofia, 'sch'))[0]).toMatchObject({ last_message: 'Start?' });
  // From an unknown number, STOP gets no reply, not even the question about the department, but it
  // does wait under Pending.
  expect(await text('+16465550111', 'STOP')).toBeNull();
  expect(await pending()).toContain('+16465550111');
});

test('whoever is in no team gets nothing', async () => {
  // Operations has conversations by now, so an empty list shows that Owen is kept out.
  expect(await conversations(owen, 'ops')).toEqual([]);
  for (const table of [
    'communication_logs',
    'communication_log_media',
    'sms_conversation_resolved',
    'sms_conversation_snoozed',
    'sms_contacts',
    'sms_shift_confirmations',
  ]) {
    // Denied rows are simply left out. An error would give null data and fail the comparison.
    expect((await owen.from(table).select()).data).toEqual([]);
  }
  expect((await owen.rpc('get_sms_channel_summary', {})).data).toEqual([]);
  expect((await owen.rpc('get_unresolved_sms_count', {})).data).toEqual([]);
});

test('a number bears the name of whom it belongs to, whoever else claims it', async () => {
  const service = backend.serviceClient();
  // Goes through the person's own profile, as in the app, so anybody can enter a number that is
  // somebody else's.
  const numberOf = (client: SupabaseClient, phone_e164: string) =>
    client.rpc('update_my_profile', { p_updates: { phone_e164 } }).throwOnError();
  const contact = async (phone: string) => {
    const columns = 'display_name, superseded_by_phone_e164';
    const { data } = await service.from('sms_contacts').select(columns).eq('phone_e164', phone).single();
    return data;
  };
  // The first is Owen's at the start, the second is Sofia's, and the third is free.
  const [owens, sofias, next] = ['+12015550102', '+12035550105', '+12015550188'] as const;
  // Entering Owen's number doesn't give Sofia his contact. It becomes hers only when he has moved
  // to another one.
  await numberOf(sofia, owens);
  expect(await contact(owens)).toEqual({ display_name: 'Owen Reid', superseded_by_phone_e164: null });
  await numberOf(owen, next);
  expect(await contact(owens)).toEqual({ display_name: 'Sofia Marsh', superseded_by_phone_e164: null });
  // When Sofia leaves the number, its contact points to her current one, so the old conversation
  // can still be traced to her.
  await numberOf(sofia, sofias);
  expect(await contact(owens)).toMatchObject({ superseded_by_phone_e164: sofias });

  // Once Sofia has no number, none of the contacts is hers.
  await numberOf(sofia, '');
  const { data: former } = await service
    .from('sms_contacts')
    .select('display_name, chat_user_id, bubble_user_id, superseded_by_phone_e164')
    .in('phone_e164', [owens, sofias])
    .throwOnError();
  // Two rows with four columns each make eight nulls. The count also shows that the contacts
  // themselves remain and only lose their link to her.
  expect(former.flatMap((row) => Object.values(row))).toEqual(Array(8).fill(null));
  // Entering the number again must restore the name on the contact that was just cleared.
  await numberOf(sofia, sofias);
  expect(await contact(sofias)).toMatchObject({ display_name: 'Sofia Marsh' });
});

test('a shift is confirmed by its code, from the phone that was asked, as long as it is theirs', async () => {
  const service = backend.serviceClient();
  const { data: hana } = await service
    .from('users')
    .select('bubble_user_id, phone_e164')
    .eq('first_name', 'Hana')
    .single();
  // Hana needs at least two future shifts that are still only assigned. Sorted by their start, the
  // first is `next`.
  const { data: shifts } = await service
    .from('shifts')
    .select('bubble_id, status')
    .eq('provider', hana!.bubble_user_id)
    .eq('status', 'Assigned')
    .gt('shift_start_date', new Date().toISOString())
    .order('shift_start_date');
  const [next, later] = shifts!;
  const { data: user } = await sofia.auth.getUser();
  // Doesn't throw, because several of the calls are meant to be refused and their errors are
  // compared.
  const ask = (shift: string, code: string, phone = hana!.phone_e164 as string) =>
    sofia.from('sms_shift_confirmations').insert({
      phone_number: phone,
      shift_bubble_id: shift,
      provider_bubble_id: hana!.bubble_user_id,
      requested_by: user.user!.id,
      message_sent: `Please reply ${code}`,
      confirmation_code: code,
    });
  const statusOf = async (shift: string) =>
    (await service.from('shifts').select('status').eq('bubble_id', shift).single()).data!.status;

  // A request must go to the number that the person has now, and Maya's isn't Hana's.
  expect((await ask(next!.bubble_id, '412', MAYA)).error?.message).toMatch(/number has changed/);
  expect((await ask(next!.bubble_id, '412')).error).toBeNull();
  // 23505 is PostgreSQL's code for a unique violation. A shift can't have a second open request,
  // and a phone can't have one code for two shifts, or a reply would be ambiguous.
  expect((await ask(next!.bubble_id, '413')).error?.code).toBe('23505');
  expect((await ask(later!.bubble_id, '412')).error?.code).toBe('23505');
  expect((await ask(later!.bubble_id, '500')).error).toBeNull();

  const request = { to: hana!.phone_e164, message: 'Please reply 412', channelTag: 'sch' };
  await send(sofia, request);
  // A yes without the code confirms nothing. The hint comes once, and the second "Yes" gets no
  // reply.
  expect(await text(hana!.phone_e164, 'Yes!')).toBe('To confirm your shift, please reply 412.');
  expect(await text(hana!.phone_e164, 'Yes')).toBeNull();
  // After another question, "OK" most likely answers that one, so it must not lead to a hint about
  // the shift.
  await send(sofia, { ...request, message: 'Who drives?' });
  expect(await text(hana!.phone_e164, 'OK')).toBeNull();

  // 413 was refused above and belongs to no request. The right code from Maya's phone doesn't
  // count either.
  await text(hana!.phone_e164, '413');
  await text(MAYA, '412');
  // A refusal, a question, two codes or a longer number must not confirm, even where the right
  // digits are in it.
  for (const words of ["412, but I can't come", 'No 412', '412 no thanks', '412?', '412 413', '4120']) {
    await text(hana!.phone_e164, words);
  }
  expect(await statusOf(next!.bubble_id)).toBe('Assigned');
  // People copy the instruction back, and that counts as consent.
  expect(await text(hana!.phone_e164, 'Reply 412 to confirm.')).toMatch(/You are confirmed/);
  expect(await statusOf(next!.bubble_id)).toBe('Confirmed');

  // A request to confirm a shift ends when the shift's time changes.
  const { error } = await service
    .from('shifts')
    .update({
      shift_start_date: new Date(Date.now() + 20 * 3_600_000),
      shift_end_date: new Date(Date.now() + 22 * 3_600_000),
    })
    .eq('bubble_id', later!.bubble_id);
  expect(error).toBeNull();
  // The code 500 was valid until the change. The person agreed to no such time, so the shift stays
  // assigned.
  expect(await text(hana!.phone_e164, '500')).toMatch(/no longer valid/);
  // Quotes, a yes, punctuation or thanks around the code do no harm. Repeating it gets an answer
  // but changes nothing.
  for (const words of ['412', '“412.”', 'Yes 412', 'OK, 412!', '412 thanks!']) {
    expect(await text(hana!.phone_e164, words)).toMatch(/already confirmed/);
  }
  expect(await statusOf(later!.bubble_id)).toBe('Assigned');

  // A code that was sent to Hana's old number confirms nothing: the number may belong to somebody else now.
  expect((await ask(later!.bubble_id, '600')).error).toBeNull();
  const change = (phone_e164: string) =>
    service.from('users').update({ phone_e164 }).eq('first_name', 'Hana').throwOnError();
  // The text below comes from the old number, which `hana` still holds, as it was read before this
  // change.
  await change('+12125550199');
  expect(await text(hana!.phone_e164, '600')).toMatch(/Nothing was confirmed/);
  expect(await statusOf(later!.bubble_id)).toBe('Assigned');
  // Gives Hana her number back for whatever follows.
  await change(hana!.phone_e164);
});

test('a guardian who was asked by text and the care team write to each other, and no stranger reads along', async () => {
  const [father, motherOfSam] = ['+12125550162', '+12125550177'] as const;
  // Sam's mother is a guardian too, but of another patient. Her texts are compared at the end, to
  // show that nothing about Lena went to her.
  const before = await receivedBy(motherOfSam);
  const [maya, grace] = await Promise.all(
    ['maya', 'grace'].map((n) => backend.signedIn(`${n}@sentrova.test`)),
  );
  const lena = grace!.from('charts').select('id').eq('patient_record', 'Lena Ortiz').single();
  const { id: chart_id } = (await lena.throwOnError()).data;
  const guardian = { chart_id, guardian_name: 'Luis Ortiz' };
  const requests = grace!.from('guardian_authorizations');
  // Only stores the request. The text goes out through `send` below, which here hides the function
  // of the same name at the top.
  const request = async (guardian_phone: string) => {
    const asked = requests
      .insert({ ...guardian, guardian_phone })
      .select('id')
      .single();
    return (await asked.throwOnError()).data.id as string;
  };
  const send = (authId: string) => grace!.functions.invoke('send-guardian-auth-sms', { body: { authId } });
  // Cutting off "+1" leaves 2125550162, the way people write it, so the server has to match it
  // with the full number of an incoming text.
  const first = await request(father.slice(2));
  // A stored request isn't enough: before the text has gone out, the father is a stranger like
  // others.
  expect(await text(father, 'Where is my daughter?')).toMatch(/which department/i);
  await send(first);

  // 621 characters, with the allergy at the very end, where cutting the text would be dangerous.
  const answer = `Yes, please treat her!${' She is very brave.'.repeat(30)} She's allergic to penicillin`;
  expect(await text(father, answer, [PIXEL])).toBeNull();
  // The inner join keeps only the attachments whose message has this text, without fetching
  // anything from the message.
  const files = maya!.from('attachments').select('url, messages!inner ()').eq('messages.text', answer);
  const { data: file } = await files.single().throwOnError();
  // Maya and Grace care for Lena. Ada, who can read Pending, has no access to what a guardian
  // sends, nor has Dario.
  expect(await canOpen(file.url as string, maya!, grace!, ada, dario)).toEqual([true, true, false, false]);
  const { data: unread } = await maya!.rpc('get_unread_counts').eq('chart_id', chart_id).throwOnError();
  const [{ thread_id }] = unread as [{ thread_id: string }];
  expect(unread).toMatchObject([{ unread: 1 }]);
  const notices = maya!.from('app_notifications').select('title, body').eq('data->>chartId', chart_id);
  expect((await notices.throwOnError()).data).toEqual([{ title: 'Luis Ortiz', body: answer }]);

  const sender_id = (await grace!.auth.getUser()).data.user!.id;
  // Writes the row and nothing more, like an app that loses its connection before it can announce
  // the message.
  const store = async (words: string) => {
    const message = grace!.from('messages').insert({ thread_id, sender_id, text: words });
    return (await message.select('id').single().throwOnError()).data.id as string;
  };
  const announce = async (messageId: string) =>
    (await grace!.functions.invoke('send_push_notification', { body: { messageId } })).error;
  // Announces each message twice, as a phone does when it got no answer. The guardian must still
  // have it once, as the last check of `fromCrew` shows.
  const write = async (words: string) => {
    const id = await store(words);
    for (let asked = 0; asked < 2; asked++) expect(await announce(id)).toBeNull();
  };
  // Leaves out what the father wrote himself and texts that mention a department, such as the
  // automatic question.
  const fromCrew = async () => {
    const received = (await receivedBy(father)).filter(({ isSent }) => !isSent);
    return received.map((one) => one.text).filter((words) => !/department/i.test(words));
  };
  const pass = (minutes: number) => minutesPass(thread_id, minutes);

  await write('We take her to St. Mary now');
  // Makes an announcement fail, so "Her arm is broken" is stored but not sent. "Wrong patient"
  // isn't announced at all and is deleted in time.
  await backend.fault({ kind: 'fail', path: 'send_push_notification', status: 500 });
  const late = await store('Her arm is broken');
  await store('Wrong patient');
  expect(await announce(late)).not.toBeNull();
  const discard = (words: string) =>
    grace!.from('messages').update({ is_deleted: true }).eq('text', words).throwOnError();
  await discard('Wrong patient');
  // After half a minute the server still leaves the message alone. With one more minute it is sent
  // late, and the deleted one isn't.
  await pass(0.5);
  expect(await fromCrew()).toEqual(['We take her to St. Mary now']);
  await pass(1);
  // Announcing it now succeeds without a second text, since it has gone out already.
  expect(await announce(late)).toBeNull();
  // Deleting can't call a sent text back, so the thread notes that the guardian did get it. Doing
  // it twice must leave one note.
  for (let tries = 0; tries < 2; tries++) await discard('Her arm is broken');
  // Never announced, and 61 minutes old at the next run. By then it is too late to send, and the
  // thread says that it failed.
  await store('She is in surgery');
  await pass(61);
  // While the father has opted out, a message to him can't arrive, and the crew is told to call
  // instead.
  await text(father, 'Stop');
  await write('Please meet us there');
  await text(father, 'Start');
  const consent = { authorize_treatment: true, authorize_transport: true, signature_data: 'M0 0' };
  const byMouth = {
    ...consent,
    guardian_name: 'Ana Ortiz',
    status: 'completed',
    completion_method: 'verbal',
  };
  // Consent by mouth completes the request, but the father can still write to the care team
  // afterwards.
  await requests.update(byMouth).eq('id', first).throwOnError();
  await text(father, 'No transport without me!');
  // A day later the conversation is over, and his next text is treated like that of a stranger.
  await pass(24 * 60);
  // Taken before the two texts, so that the list catches the pushes of both.
  const pushes = await givePhone(backend, ada);
  const question = 'Which hospital? Lena has epilepsy';
  expect(await text(father, question)).toMatch(/which department/i);
  await text('+16465550172', 'Where do I park?');
  // Pushes arrive on their own time, so this looks every 10 milliseconds. If they never come, the
  // test's time limit ends it.
  while (pushes.length < 2) await new Promise((done) => setTimeout(done, 10));
  // What a former guardian writes may concern a patient's health, so the push says only "New
  // text". The words are in the notice inside the app. An ordinary stranger's text is shown in
  // full.
  expect(pushes).toMatchObject([{ body: 'New text' }, { body: 'Where do I park?' }]);
  expect(JSON.stringify(pushes)).not.toContain('epilepsy');
  expect((await toldOf(ada, father)).at(-1)!.body).toBe(question);
  const second = await request('2125550163');
  await send(second);
  // With the newer request withdrawn there is nobody left to write to, so "She is awake" fails
  // instead of going to either number.
  await requests.update({ status: 'withdrawn' }).eq('id', second).throwOnError();
  await write('She is awake');
  expect(await text(father, 'Who is this?')).toMatch(/which department/i);

  // Notes from the system have no sender name, which sets them apart from what people wrote.
  const failure = { sender_name: null, text: "The guardian didn't get this text. Call them instead." };
  // The escapes are a no-break space and a non-breaking hyphen, which keep the number on one line.
  const asked = (number: string) => ({
    sender_name: null,
    text: `Luis Ortiz was asked for consent by text: ${number}`,
  });
  const said = maya!.from('messages').select('sender_name, text, attachments (mime_type)');
  // The whole thread in order. Moving the times kept their sequence, so each note stands after the
  // message it is about, and a double announcement adds no second failure.
  expect((await said.eq('thread_id', thread_id).order('created_at').throwOnError()).data).toMatchObject([
    asked('(212)\u00a0555\u20110162'),
    { sender_name: 'Luis Ortiz', text: answer, attachments: [{ mime_type: 'image/png' }] },
    { text: 'We take her to St. Mary now' },
    { text: 'Her arm is broken' },
    { text: 'Wrong patient' },
    { sender_name: null, text: 'The guardian did get this text: Her arm is broken' },
    { text: 'She is in surgery' },
    failure,
    { sender_name: 'Luis Ortiz', text: 'Stop' },
    { text: 'Please meet us there' },
    failure,
    { sender_name: 'Luis Ortiz', text: 'Start' },
    { sender_name: 'Luis Ortiz', text: 'No transport without me!' },
    asked('(212)\u00a0555\u20110163'),
    { text: 'She is awake' },
    failure,
  ]);
  expect(await fromCrew()).toEqual(['We take her to St. Mary now', 'Her arm is broken']);
  expect(await receivedBy(motherOfSam)).toEqual(before);
});

test('a text for consent that was refused can be sent again at once', async () => {
  const mother = '+12125550164';
  const grace = await backend.signedIn('grace@sentrova.test');
  const lena = grace.from('charts').select('id').eq('patient_record', 'Lena Ortiz').single();
  // Again without "+1", as in a form filled in by hand.
  const guardian = { chart_id: (await lena.throwOnError()).data.id, guardian_phone: mother.slice(2) };
  const requests = grace.from('guardian_authorizations');
  const { id } = (await requests.insert(guardian).select('id').single().throwOnError()).data;
  const ask = async () =>
    (await grace.functions.invoke('send-guardian-auth-sms', { body: { authId: id } })).error;
  const state = async () =>
    (await requests.select('status, sms_sent_at').eq('id', id).single().throwOnError()).data;

  await text(mother, 'Stop');
  // The first attempt fails because the mother has opted out. No sending time may be stored, or
  // the request would look as if it had been sent.
  expect(await ask()).not.toBeNull();
  expect(await state()).toEqual({ status: 'sms_failed', sms_sent_at: null });
  await text(mother, 'Start');
  // Works with the same request and without any wait, and sets it back to pending with a sending
  // time.
  expect(await ask()).toBeNull();
  expect(await state()).toEqual({ status: 'pending', sms_sent_at: expect.any(String) });
});

test('nobody is sent to a team in which nobody is left', async () => {
  const { data: team } = await ada
    .from('admin_groups')
    .select('id')
    .eq('slug', 'ops')
    .single()
    .throwOnError();
  const people = backend.serviceClient().from('users');
  // Here `dario` is a row of the users table and hides the signed-in client of that name.
  const { data: dario } = await people
    .select('auth_user_id')
    .eq('first_name', 'Dario')
    .single()
    .throwOnError();
  // Removes everybody but Dario and keeps the deleted rows, so that they can be put back below.
  const { data: members } = await ada
    .from('admin_group_members')
    .delete()
    .eq('group_id', team.id)
    .neq('user_id', dario.auth_user_id)
    .select();
  // Dario works for a client now, so nobody is left in the team.
  await people.update({ user_level: 1 }).eq('first_name', 'Dario').throwOnError();
  // Operations is missing from the menu, so Scheduling moves up to 1 and ends the text. Priya, who
  // was with Operations, waits under Pending.
  expect(await text(PRIYA, 'Hello?')).toMatch(/1 for Scheduling$/);
  expect(await numbers(ada, 'pending')).toContain(PRIYA);
  // Both steps are needed to have a working team again: Dario's level, and the members who were
  // removed.
  await people.update({ user_level: 4 }).eq('first_name', 'Dario').throwOnError();
  await backend.serviceClient().from('admin_group_members').insert(members!).throwOnError();

  // Only Grace cares for Sam, whose mother writes.
  const mother = '+12125550177';
  // With her only carer disabled, nobody would read the mother's text, so it goes the way of a
  // stranger's and Ada is told.
  await people.update({ disabled: true }).eq('first_name', 'Grace').throwOnError();
  expect(await text(mother, "Sam's cut is bleeding again")).toMatch(/which department/i);
  expect((await toldOf(ada, mother)).at(-1)!.body).toBe("Sam's cut is bleeding again");
  await people.update({ disabled: false }).eq('first_name', 'Grace').throwOnError();
  // No question any more: with Grace back, the text reaches the care team again.
  expect(await text(mother, 'Is anybody there?')).toBeNull();
});

test('what a removed team had waits for another one', async () => {
  // Remembered before the team is deleted, because its channel can't be asked afterwards.
  const waiting = await numbers(ada, 'sch');
  expect(waiting).toContain(STRANGER);
  // Scheduling is gone for good after this, so this test has to stay the last one.
  await ada.from('admin_groups').delete().eq('slug', 'sch').throwOnError();
  // Pending may hold other numbers as well, so the check is only that none of the team's is lost.
  expect(await numbers(ada, 'pending')).toEqual(expect.arrayContaining(waiting));
  expect(await pending()).toContain(STRANGER);
});
