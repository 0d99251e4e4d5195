/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import {
  createChartThreadWithFirstMessage,
  fetchChartInfoForThreads,
  fetchChartThreadUnreadCounts,
  findChartThread,
} from './chartThreads';
import { findOrCreateDM } from './channels';
import { listMessages, sendMessage } from './messages';
import { autoJoinVisibleChannels, getUnreadTotal, listThreads, markThreadRead } from './threads';
import {
  archiveThread,
  getThreadNotificationPref,
  pinThread,
  setThreadNotificationPref,
  unpinThread,
} from './threadSettings';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';
const FIELD_OPS = '7d000000-0000-4000-8000-000000000003';

/**
 * The unread counts come from a call that takes no user id, so sign in as `userId` first.
 */
async function threadOf(userId: string, threadId: string) {
  return (await listThreads(userId)).find(({ id }) => id === threadId)!;
}

/**
 * A new id for each call makes two equal texts two messages.
 */
async function say(senderId: string, threadId: string, text = 'Hello'): Promise<string> {
  return (await sendMessage(senderId, threadId, text, { id: randomUuid() })).id;
}

beforeEach(() => {
  jest.spyOn(console, 'log').mockImplementation();
});

test('lists what the user is in, with the newest message and what is unread', async () => {
  // `signIn` also decides whom later requests speak for. That is why tests call it again for
  // somebody whose id they already have.
  const maya = await signIn('maya@sentrova.test');
  const threads = await listThreads(maya);
  // Checks the order too. `listThreads` doesn't sort, so this is the query's order, last changed
  // first. The member count includes the user, which makes it 2 in a direct message.
  expect(
    threads.map(({ name, type, unreadCount, memberCount }) => [name, type, unreadCount, memberCount]),
  ).toEqual([
    ['Owen Reid', 'dms', 1, 2],
    ['Care Team — J.D.', 'events', 2, 3],
    ['field-ops', 'channels', 1, 7],
    ['Harbor Half Marathon', 'events', 0, 3],
    ['new-york', 'channels', 0, 4],
    ['Dario Petrov', 'dms', 0, 2],
    ['Carpool to Prairie Wind', 'events', 0, 3],
  ]);
  expect(threads[0]).toMatchObject({
    lastMessage: 'Are you bringing the second trauma bag tonight?',
    lastSenderName: 'Owen Reid',
    timestamp: expect.stringMatching(/^\d+m ago$/),
    isGroup: false,
  });
  expect(threads[3]!.eventEndDate).toEqual(expect.any(String));
  // The sum of the unread counts above: 1 + 2 + 1.
  expect(await getUnreadTotal()).toBe(4);

  const sofia = await signIn('sofia@sentrova.test');
  expect((await listThreads(sofia)).find(({ projectId }) => projectId)).toMatchObject({
    type: 'events',
    projectName: 'Prairie Wind Weekender',
    projectNumber: 1044,
  });

  // Somebody without any thread gets an empty list and a total of 0, not an error.
  const vera = await signIn('vera@sentrova.test');
  expect(await listThreads(vera)).toEqual([]);
  expect(await getUnreadTotal()).toBe(0);
});

test("only others' messages after the last one seen are unread, whatever the phone's clock says", async () => {
  const maya = await signIn('maya@sentrova.test');
  // Stands for a phone whose clock is far ahead.
  await markThreadRead(maya, OWEN_AND_MAYA, '2099-01-01T00:00:00Z');
  await say(maya, OWEN_AND_MAYA);
  expect((await threadOf(maya, OWEN_AND_MAYA)).unreadCount).toBe(0);

  const owen = await signIn('owen@sentrova.test');
  await say(owen, OWEN_AND_MAYA);
  const seen = (await listMessages(OWEN_AND_MAYA))[0]!.createdDate;
  await say(owen, OWEN_AND_MAYA);
  await signIn('maya@sentrova.test');
  // If the mark of 2099 had been stored as it was sent, both new messages would be older than it
  // and the count would be 0.
  expect((await threadOf(maya, OWEN_AND_MAYA)).unreadCount).toBe(2);
  // `listMessages` returns the newest message first, so `seen` is the time of the first of the
  // two. The second one stays unread.
  await markThreadRead(maya, OWEN_AND_MAYA, seen);
  expect((await threadOf(maya, OWEN_AND_MAYA)).unreadCount).toBe(1);
  // The second mark is older and comes late. It must not undo the first.
  await markThreadRead(maya, OWEN_AND_MAYA);
  await markThreadRead(maya, OWEN_AND_MAYA, seen);
  // Would be 1 again if the older mark had replaced the newer one.
  expect((await threadOf(maya, OWEN_AND_MAYA)).unreadCount).toBe(0);
  // Nobody can set another member's mark.
  await markThreadRead(owen, OWEN_AND_MAYA, '2000-01-01T00:00:00Z');
});

test('a conversation that was put away comes back with the next message', async () => {
  const maya = await signIn('maya@sentrova.test');
  // Without a third argument the thread counts as a direct message, so only this user's own member
  // row changes.
  await archiveThread(maya, OWEN_AND_MAYA);
  await say(maya, OWEN_AND_MAYA);
  // The user's own message doesn't bring the conversation back. It takes one from the other
  // person, as below.
  expect((await threadOf(maya, OWEN_AND_MAYA)).isArchived).toBe(true);
  const owen = await signIn('owen@sentrova.test');
  expect((await threadOf(owen, OWEN_AND_MAYA)).isArchived).toBe(false);
  await say(owen, OWEN_AND_MAYA);
  await signIn('maya@sentrova.test');
  expect((await threadOf(maya, OWEN_AND_MAYA)).isArchived).toBe(false);
});

test('eight direct messages can be pinned, and the others close up behind one that goes', async () => {
  const ada = await signIn('ada@sentrova.test');
  // Nine people, one more than can be pinned.
  const { data } = await getDataClient()
    .from('chat_users')
    .select('id')
    .neq('id', ada)
    .eq('disabled', false)
    .limit(9);
  const threads: string[] = [];
  for (const { id } of data!) threads.push((await findOrCreateDM(id)).threadId);
  // One after the other, because `pinThread` reads the highest order before it writes the next.
  // Parallel calls could read the same one.
  for (const thread of threads.slice(0, 8)) await pinThread(ada, thread);
  await expect(pinThread(ada, threads[8]!)).rejects.toThrow('Maximum 8 pinned DMs reached');
  // Takes out order 2, so the orders 3 to 7 become 2 to 6 and the ninth thread then gets 7.
  await unpinThread(ada, threads[2]!);
  await pinThread(ada, threads[8]!);
  const pinned = (await listThreads(ada)).filter(({ isPinned }) => isPinned);
  // The list comes in the order of the last change, so the pins must be sorted by their own order
  // first.
  const order = pinned.sort((one, other) => one.pinOrder! - other.pinOrder!).map(({ id }) => id);
  expect(order).toEqual([...threads.slice(0, 2), ...threads.slice(3)]);
});

test('a mute ends by itself, eight hours after it was asked for on a phone with any clock', async () => {
  const maya = await signIn('maya@sentrova.test');
  // The inner `Date.now()` still gives the real time, as a spy calls the original until it has a
  // value to return.
  const lastYear = jest.spyOn(Date, 'now').mockReturnValue(Date.now() - 365 * 24 * 3_600_000);
  await setThreadNotificationPref(maya, FIELD_OPS, 'muted_8h');
  lastYear.mockRestore();
  const { pref, mutedUntil } = await getThreadNotificationPref(maya, FIELD_OPS);
  // A time from the phone's clock would have run out a year ago, and this would read "default".
  expect(pref).toBe('muted_8h');
  // One decimal place allows a difference of 0.05 hours, which is three minutes.
  expect((Date.parse(mutedUntil!) - Date.now()) / 3_600_000).toBeCloseTo(8, 1);
  const later = jest.spyOn(Date, 'now').mockReturnValue(Date.parse(mutedUntil!) + 1);
  expect(await getThreadNotificationPref(maya, FIELD_OPS)).toMatchObject({
    pref: 'default',
    mutedUntil: null,
  });
  // Without this, the tests that follow would run with a clock that stands still.
  later.mockRestore();
});

test('everybody is in the channels that are open to them, and who leaves stays out', async () => {
  const names = async (userId: string) =>
    (await listThreads(userId))
      .filter(({ type }) => type === 'channels')
      .map(({ name, unreadCount }) => [name, unreadCount]);
  const hana = await signIn('hana@sentrova.test');
  expect(await names(hana)).toEqual([]);
  expect(await autoJoinVisibleChannels(hana)).toBe(true);
  // "field-ops" already has messages, yet nothing is unread: what was written before somebody
  // joined doesn't count for them.
  expect(await names(hana)).toEqual([
    ['field-ops', 0],
    ['new-york', 0],
  ]);
  await getDataClient()
    .rpc('remove_channel_member', { p_thread_id: FIELD_OPS, p_user_id: hana })
    .throwOnError();
  // Joining again must not undo the removal, while the other channel stays.
  await autoJoinVisibleChannels(hana);
  expect(await names(hana)).toEqual([['new-york', 0]]);

  // Uma works in New Jersey.
  const uma = await signIn('uma@sentrova.test');
  await autoJoinVisibleChannels(uma);
  expect(await names(uma)).toEqual([['field-ops', 0]]);
  jest.spyOn(console, 'warn').mockImplementation();
  // Another user is signed in by now, and nobody can join channels on someone else's behalf. The
  // refusal comes back as false with a warning, not as an exception.
  expect(await autoJoinVisibleChannels(hana)).toBe(false);
});

test('the talk about a patient is for their care team', async () => {
  const service = backend.serviceClient();
  const people = ['Maya', 'Grace', 'Hana'].map((name) =>
    service.from('users').select('bubble_user_id').eq('first_name', name).single(),
  );
  // `Promise.all` keeps the order of the names, so `team.slice(0, 2)` below leaves out the third
  // person, who comes in later.
  const team = (await Promise.all(people)).map(({ data }) => data!.bubble_user_id as string);
  const chart = {
    search_name: 'lee ann poe',
    patient_age: '7 months',
    patient_care_team: team,
    bubble_id: 'legacy-chart',
  };
  // The chart now has two ids, this one and the legacy one. The calls below must find it by
  // either.
  const chartId = (await service.from('charts').insert(chart).select('id').single()).data!.id as string;
  const first = {
    chartId,
    careTeam: team.slice(0, 2),
    text: 'Allergic to latex',
    patientName: 'Lee Ann Poe',
  };

  // Not on the care team. 42501 is the code with which Postgres refuses for lack of rights.
  const owen = await signIn('owen@sentrova.test');
  await expect(
    createChartThreadWithFirstMessage({ ...first, id: randomUuid(), senderId: owen }),
  ).rejects.toMatchObject({ code: '42501' });
  const maya = await signIn('maya@sentrova.test');
  // The refused attempt has left no thread behind.
  expect(await findChartThread(chartId)).toBeNull();
  const sent = { ...first, id: randomUuid(), senderId: maya };
  const { threadId } = await createChartThreadWithFirstMessage(sent);
  // Sending the same message id again, as after a lost answer, gives the same thread and message
  // instead of a second pair.
  expect(await createChartThreadWithFirstMessage(sent)).toEqual({ threadId, messageId: sent.id });
  // The writer's own message isn't unread, and a chart with nothing unread is missing from the map
  // rather than there with 0.
  expect(await fetchChartThreadUnreadCounts([chartId])).toEqual(new Map());
  // The thread's name shows initials only. It has the two members from `careTeam`, although the
  // chart lists three people.
  expect(await threadOf(maya, threadId)).toMatchObject({
    name: 'Care Team — L.A.P.',
    memberCount: 2,
    chartId,
  });

  const grace = await signIn('grace@sentrova.test');
  // Imported conversations have the chart's legacy id.
  await service.from('threads').update({ chart_id: 'legacy-chart' }).eq('id', threadId).throwOnError();
  // The thread now holds the legacy id, but the count is still found under the id that was asked
  // for.
  expect(await fetchChartThreadUnreadCounts([chartId])).toEqual(new Map([[chartId, 1]]));
  // More ids than one request can carry.
  const others = Array.from({ length: 400 }, randomUuid);
  // Here the legacy id is asked for, and the answer is filed under the hosted one.
  expect((await fetchChartInfoForThreads([...others, 'legacy-chart'])).get(chartId)).toMatchObject({
    patientInitials: 'L.A.P.',
    patientAge: 7,
    discharged: false,
  });
  await say(grace, threadId, 'Noted');

  // Hana has come to the care team later.
  await signIn('hana@sentrova.test');
  expect(await findChartThread('legacy-chart')).toBe(threadId);
  // Somebody who joins the care team's talk later also reads what was written before, newest
  // first.
  expect((await listMessages(threadId)).map(({ text }) => text)).toEqual(['Noted', 'Allergic to latex']);
  // The level changes while the user stays signed in, so the checks below show that it takes
  // effect without a new sign-in.
  const makeHana = (user_level: number) =>
    service.from('users').update({ user_level }).eq('first_name', 'Hana').throwOnError();
  // At level 1, Hana is a venue's client, who may not read this.
  await makeHana(1);
  // Messages that may not be read are left out without an error.
  expect(await listMessages(threadId)).toEqual([]);
  await makeHana(2);
  expect(await findChartThread(chartId)).toBe(threadId);
  await signIn('owen@sentrova.test');
  expect(await findChartThread(chartId)).toBeNull();
});

test('who treats a patient talks until the discharge, and 90 days later nothing is left of it', async () => {
  const service = backend.serviceClient();
  const maya = await signIn('maya@sentrova.test');
  // The care team is stored by legacy ids, while `signIn` returns the account's id.
  const { data: me } = await service.from('users').select('bubble_user_id').eq('auth_user_id', maya).single();
  const chartId = randomUuid();
  const team = [me!.bubble_user_id as string];
  await service.from('charts').insert({ id: chartId, patient_care_team: team }).throwOnError();
  const first = { id: randomUuid(), chartId, careTeam: team, senderId: maya, text: 'Old' };
  const { threadId } = await createChartThreadWithFirstMessage(first);
  await say(maya, threadId, 'New');

  // One day past the limit of 90. Only the thread and its first message are moved back, so "New"
  // stays recent.
  const long = new Date(Date.now() - 91 * 86_400_000).toISOString();
  await service.from('threads').update({ created_at: long }).eq('id', threadId).throwOnError();
  await service.from('messages').update({ created_at: long }).eq('id', first.id).throwOnError();
  // The folder is named after the message, which lets the check below list what is left of its
  // files.
  const place = `${first.id}/photo.png`;
  const files = service.storage.from('chat-attachments');
  await files.upload(place, 'x');
  const url = files.getPublicUrl(place).data.publicUrl;
  const file = { message_id: first.id, url, mime_type: 'image/png', file_name: 'photo.png' };
  // The file store deletes 1,000 files at once.
  const others = Array.from({ length: 1000 }, (_, number) => ({ ...file, url: `${url}.${number}` }));
  // There are 1,001 rows, but only the last one has a stored file.
  await service
    .from('attachments')
    .insert([...others, file])
    .throwOnError();

  const expire = async () => (await service.functions.invoke('care-team-chats-expire')).data;
  // Age alone deletes nothing: the patient hasn't been discharged yet.
  expect(await expire()).toEqual({ deleted: 0 });
  const change = (chart: object) => service.from('charts').update(chart).eq('id', chartId).throwOnError();
  await change({ is_deleted: true });
  await expect(say(maya, threadId, 'To nobody')).rejects.toMatchObject({ code: '42501' });
  // A discharge time that is still a minute ahead doesn't count yet, so the talk goes on.
  await change({ is_deleted: false, discharge_time: new Date(Date.now() + 60_000).toISOString() });
  await say(maya, threadId, 'Before they leave');
  expect((await fetchChartInfoForThreads([chartId])).get(chartId)?.discharged).toBe(false);
  await change({ discharge_time: new Date().toISOString() });
  await expect(say(maya, threadId, 'Late')).rejects.toMatchObject({ code: '42501' });
  // Only "Old" goes. What counts is the message's age, as the discharge itself is only moments
  // ago.
  expect(await expire()).toEqual({ deleted: 1 });
  expect((await listMessages(threadId)).map(({ text }) => text)).toEqual(['Before they leave', 'New']);
  // The stored file goes together with its message.
  expect((await files.list(first.id)).data).toEqual([]);
  // Now the remaining two messages are too old as well. The thread was moved back earlier, so it
  // goes with them.
  await service.from('messages').update({ created_at: long }).eq('thread_id', threadId).throwOnError();
  await expire();
  expect(await findChartThread(chartId)).toBeNull();
});
