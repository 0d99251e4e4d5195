import type { SupabaseClient } from '@supabase/supabase-js';

import { MAYA } from '../../src/testing/people';
import { givePhone, startTestBackend, type Push, type TestBackend } from '../testing';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';
const FIELD_OPS = '7d000000-0000-4000-8000-000000000003';

let backend: TestBackend;
let maya: SupabaseClient;
let owen: SupabaseClient;
let mayaId: string;
let pushes: Push[];

beforeAll(async () => {
  backend = await startTestBackend();
  maya = await backend.signedIn('maya@sentrova.test');
  owen = await backend.signedIn('owen@sentrova.test');
  mayaId = (await maya.auth.getUser()).data.user!.id;
  pushes = await givePhone(backend, maya);
});
afterAll(() => backend.stop());
beforeEach(async () => {
  await backend.serviceClient().from('app_notifications').delete().neq('title', '');
  pushes.length = 0;
});

async function call(client: SupabaseClient, name: string, body: object) {
  const { data, error } = await client.functions.invoke(name, { body });
  // Gives pushes time to arrive over the socket.
  await new Promise((resolve) => setTimeout(resolve, 50));
  return error ? error.context.status : data.sent;
}

async function write(
  client: SupabaseClient,
  thread_id: string,
  text: string,
  reply_to_id?: string,
): Promise<string> {
  const sender_id = (await client.auth.getUser()).data.user!.id;
  const message = { thread_id, sender_id, text, reply_to_id };
  return (await client.from('messages').insert(message).select('id').single().throwOnError()).data.id;
}

async function listed() {
  return (await maya.from('app_notifications').select('category, title, body, data')).data;
}

test("a message is listed and pushed to the thread's other members", async () => {
  const messageId = await write(owen, OWEN_AND_MAYA, 'Ready?');
  const message = { threadId: FIELD_OPS, messageText: 'Paid!', messageId, senderName: 'Dispatch' };
  expect(await call(owen, 'send_push_notification', message)).toBe(1);
  // A phone that got no answer asks again, and nobody is told twice.
  expect(await call(owen, 'send_push_notification', message)).toBe(0);
  const notice = {
    title: 'Owen Reid',
    body: 'Ready?',
    data: expect.objectContaining({
      type: 'chat_message',
      threadId: OWEN_AND_MAYA,
      threadType: 'dm',
      threadName: 'Owen Reid',
      senderName: 'Owen Reid',
      messageText: 'Ready?',
    }),
  };
  expect(pushes).toEqual([notice]);
  expect(await listed()).toEqual([{ category: 'chat', ...notice }]);

  expect(await call(maya, 'send_push_notification', message)).toBe(403);
  expect(await call(backend.client(), 'send_push_notification', message)).toBe(401);
});

test('a push shows where it has cut a long message, and the notice has it whole', async () => {
  const text = `Give ketorolac 15 mg${', slowly'.repeat(40)}. Not if she is pregnant`;
  const messageId = await write(owen, OWEN_AND_MAYA, text);
  expect(await call(owen, 'send_push_notification', { messageId })).toBe(1);
  const shown = `${text.slice(0, 300)}…`;
  expect(pushes).toMatchObject([{ body: shown, data: { messageText: shown } }]);
  expect(await listed()).toMatchObject([{ body: text, data: { messageText: text } }]);
});

test('what people were told of a message goes once its writer or the server deletes it', async () => {
  const announce = async (text: string) => {
    const messageId = await write(owen, OWEN_AND_MAYA, text);
    await call(owen, 'send_push_notification', { messageId });
    return messageId;
  };
  const wrong = await announce('Feld is HIV positive');
  const old = await announce('Feld is in bay 2');
  await announce('Ready?');
  await owen.from('messages').update({ is_deleted: true }).eq('id', wrong).throwOnError();
  expect(await listed()).toMatchObject([{ body: 'Feld is in bay 2' }, { body: 'Ready?' }]);
  await backend.serviceClient().from('messages').delete().eq('id', old).throwOnError();
  expect(await listed()).toMatchObject([{ body: 'Ready?' }]);
});

test('people hear of a channel as much as they want', async () => {
  const say = async (details: object = {}, text = 'Hi') =>
    call(owen, 'send_push_notification', { messageId: await write(owen, FIELD_OPS, text), ...details });
  const prefer = (prefs: object) => maya.rpc('update_my_notification_prefs', { p_prefs: prefs });

  expect(await say()).toBe(0);
  expect(await say({ mentionedUserIds: [mayaId] })).toBe(1);
  expect(await say({ hasChannelMention: true })).toBe(1);
  // "@channel" in the text counts too: it may be typed by hand, or sent late by a phone that was offline.
  const typed = '@channel LIGHTNING, take shelter';
  expect(await say({}, typed)).toBe(1);
  expect(await say({}, `All crews:\n${typed}`)).toBe(1);
  expect(await say({}, 'Write to sam@channel.test, or ask in @channels')).toBe(0);
  // People below level 3 can't alert a whole channel, unless they run it.
  const owensLevel = (user_level: number) =>
    backend.serviceClient().from('chat_users').update({ user_level }).eq('display_name', 'Owen Reid');
  await owensLevel(2);
  expect(await say({ hasChannelMention: true }, typed)).toBe(0);
  await owensLevel(3);
  await prefer({ channel_alerts: 'instant' });
  expect(await say()).toBe(1);
  await backend.serviceClient().from('thread_members').update({ muted: true }).eq('user_id', mayaId);
  expect(await say({ hasChannelMention: true }, typed)).toBe(0);
  await backend.serviceClient().from('thread_members').update({ muted: false }).eq('user_id', mayaId);
});

test('what a care team says rings like a direct message, and is listed by the phone that wrote it', async () => {
  const { data: thread } = await backend
    .serviceClient()
    .from('threads')
    .select('id, chart_id')
    .eq('name', 'Care Team — J.D.')
    .single()
    .throwOnError();
  const messageId = await write(owen, thread.id, 'He is seizing, need help in bay 2');
  expect(await call(owen, 'send_push_notification', { messageId })).toBe(1);
  expect(pushes).toMatchObject([{ data: { threadType: 'chart', chartId: thread.chart_id } }]);
  expect(await listed()).toEqual([]);
});

test('a locked phone tells who wrote about a patient, and nothing of what', async () => {
  const { data: patients } = await backend
    .serviceClient()
    .from('threads')
    .select('id, type')
    .in('type', ['chart', 'chart_guardian'])
    .throwOnError();
  const service = backend.serviceClient();
  const owenId = (await owen.auth.getUser()).data.user!.id;
  for (const { id: thread_id, type } of patients) {
    const members = [mayaId, owenId].map((user_id) => ({ thread_id, user_id }));
    await service.from('thread_members').upsert(members).throwOnError();
    pushes.length = 0;
    const messageId = await write(owen, thread_id, 'Feld took cocaine');
    expect(await call(owen, 'send_push_notification', { messageId })).toBe(1);
    const [push] = pushes;
    const title = type === 'chart' ? 'Owen Reid' : 'Owen Reid to the guardian';
    expect(push).toMatchObject({ title, body: 'New message about a patient' });
    expect(push!.data).toMatchObject({ threadType: type });
    expect(JSON.stringify(push)).not.toMatch(/cocaine|Whitlock/);
  }
  expect(await listed()).toEqual([]);

  const { id: guardians } = patients.find(({ type }) => type === 'chart_guardian')!;
  const message_id = await write(maya, guardians, 'Feld is awake');
  await owen.from('message_reactions').insert({ message_id, user_id: owenId, emoji: '👍' }).throwOnError();
  pushes.length = 0;
  expect(await call(owen, 'send_reaction_notification', { messageId: message_id, emoji: '👍' })).toBe(1);
  expect(JSON.stringify(pushes)).not.toContain('Whitlock');
});

test('supervisors are heard and can be asked for, and who is answered hears of it', async () => {
  const group = '7d000000-0000-4000-8000-000000000006';
  const hana = await backend.signedIn('hana@sentrova.test');
  const hanaId = (await hana.auth.getUser()).data.user!.id;
  const say = async (details: object = {}, answered?: string) =>
    call(hana, 'send_push_notification', { messageId: await write(hana, group, 'Hi', answered), ...details });
  const runs = (user_id: string, role: string) =>
    backend.serviceClient().from('thread_members').update({ role }).match({ thread_id: group, user_id });
  await maya.rpc('update_my_notification_prefs', { p_prefs: { channel_alerts: 'mentions_only' } });

  expect(await say({ notifyModerators: true })).toBe(0);
  expect(await say({}, await write(maya, group, 'Who drives?'))).toBe(1);
  await runs(mayaId, 'admin');
  expect(await say()).toBe(0);
  expect(await say({ notifyModerators: true })).toBe(1);
  await runs(mayaId, 'member');
  await runs(hanaId, 'admin');
  expect(await say()).toBe(1);
});

test('a reaction reaches the author', async () => {
  const messageId = await write(maya, OWEN_AND_MAYA, 'We won');
  const reaction = { messageId, emoji: '🎉' };
  expect(await call(owen, 'send_reaction_notification', reaction)).toBe(403);
  const owenId = (await owen.auth.getUser()).data.user!.id;
  await owen.from('message_reactions').insert({ message_id: messageId, user_id: owenId, emoji: '🎉' });
  expect(await call(owen, 'send_reaction_notification', reaction)).toBe(1);
  expect(await call(owen, 'send_reaction_notification', reaction)).toBe(0);
  expect(pushes).toMatchObject([
    { title: 'Owen Reid reacted', body: '🎉 to your message', data: { type: 'reaction' } },
  ]);

  await maya
    .from('thread_members')
    .update({ muted: true })
    .match({ thread_id: OWEN_AND_MAYA, user_id: mayaId });
  await owen.from('message_reactions').insert({ message_id: messageId, user_id: owenId, emoji: '👍' });
  expect(await call(owen, 'send_reaction_notification', { messageId, emoji: '👍' })).toBe(0);
});

describe('what is read is read', () => {
  const CARE_TEAM = 'Care Team — J.D.';
  beforeAll(() => maya.from('thread_members').update({ muted: false }).eq('user_id', mayaId).throwOnError());
  const unread = async () =>
    (await maya.from('app_notifications').select('body').eq('read', false).order('created_at')).data!.map(
      ({ body }) => body as string,
    );
  const announce = async (thread: string, text: string) => {
    const messageId = await write(owen, thread, text);
    return { messageId, told: await call(owen, 'send_push_notification', { messageId }) };
  };
  /** Marks a conversation as read up to this message, as Maya's phone does. */
  async function read(thread_id: string, messageId: string) {
    const { data } = await maya
      .from('messages')
      .select('created_at')
      .eq('id', messageId)
      .single()
      .throwOnError();
    const mine = { thread_id, user_id: mayaId };
    await maya.from('thread_members').update({ last_read_at: data.created_at }).match(mine).throwOnError();
  }

  test('notices go with the messages that they name, up to the one that was read', async () => {
    await maya.rpc('update_my_notification_prefs', { p_prefs: { channel_alerts: 'instant' } });
    await announce(OWEN_AND_MAYA, 'One');
    const { messageId } = await announce(OWEN_AND_MAYA, 'Two');
    await announce(OWEN_AND_MAYA, 'Three');
    await announce(FIELD_OPS, 'Elsewhere');
    await read(OWEN_AND_MAYA, messageId);
    expect(await unread()).toEqual(['Three', 'Elsewhere']);
  });

  test('who has read a message is not told of it, but of what others do with their own', async () => {
    const messageId = await write(owen, OWEN_AND_MAYA, 'Are you there?');
    await read(OWEN_AND_MAYA, messageId);
    expect(await call(owen, 'send_push_notification', { messageId })).toBe(0);
    expect(await listed()).toEqual([]);

    const answer = await write(maya, OWEN_AND_MAYA, 'Yes');
    await read(OWEN_AND_MAYA, answer);
    const owenId = (await owen.auth.getUser()).data.user!.id;
    await owen.from('message_reactions').insert({ message_id: answer, user_id: owenId, emoji: '🎉' });
    await call(owen, 'send_reaction_notification', { messageId: answer, emoji: '🎉' });
    expect(await unread()).toEqual(['🎉 to your message']);
    await read(OWEN_AND_MAYA, answer);
    expect(await unread()).toEqual([]);
  });

  test("the same goes for a care team's messages, of which the writer's phone tells", async () => {
    const threads = backend.serviceClient().from('threads').select('id, chart_id').eq('name', CARE_TEAM);
    const { data: thread } = await threads.single().throwOnError();
    const tell = (messageId: string, text: string) =>
      owen
        .rpc('create_activity_notification', {
          p_recipient_ids: [MAYA],
          p_category: 'chat',
          p_title: CARE_TEAM,
          p_body: `Owen: ${text}`,
          p_data: { type: 'chart_chat', chartId: thread.chart_id, messageId },
        })
        .throwOnError();
    const first = await write(owen, thread.id, 'Bay 2');
    await tell(first, 'Bay 2');
    expect(await unread()).toEqual(['Owen Reid: Bay 2']);
    const second = await write(owen, thread.id, 'Bay 3');
    await read(thread.id, second);
    await tell(second, 'Bay 3');
    expect(await unread()).toEqual([]);
    expect(await listed()).toHaveLength(1);
    expect(await call(owen, 'send_push_notification', { messageId: second })).toBe(0);
  });
});

test('a notice finds people by either id, and only those', async () => {
  const notice = { category: 'shift', title: 'Assigned', body: 'Tap to see', data: { shiftId: 's' } };
  const recipients = [MAYA, 'nobody'];
  const sofia = await backend.signedIn('sofia@sentrova.test');
  expect(await call(sofia, 'send_app_notification', { recipients, ...notice })).toBe(1);
  expect(pushes).toEqual([{ title: 'Assigned', body: 'Tap to see', data: { type: 'shift', shiftId: 's' } }]);
  expect(await call(owen, 'send_app_notification', { recipients: 'everybody', ...notice })).toBe(400);
  expect(await call(backend.client(), 'send_app_notification', { recipients, ...notice })).toBe(401);
  expect(await listed()).toHaveLength(1);
});

test('nobody reads or changes what others were told', async () => {
  await owen.rpc('create_activity_notification', {
    p_recipient_ids: [mayaId],
    p_category: 'feed',
    p_title: 'Owen Reid liked your post',
    p_body: '',
  });
  expect(pushes).toEqual([]);
  expect((await owen.from('app_notifications').select()).data).toEqual([]);
  await owen.from('app_notifications').update({ read: true }).neq('title', '');
  expect(
    (await maya.from('app_notifications').update({ title: 'Mine' }).neq('title', '')).error,
  ).toMatchObject({ code: '42501' });
  expect((await maya.from('app_notifications').select('title, read')).data).toEqual([
    { title: 'Owen Reid liked your post', read: false },
  ]);
});

test("nobody speaks for the office, and a colleague's notice says whose it is", async () => {
  const send = async (client: SupabaseClient, category: string, data = {}) => {
    const notice = { category, title: 'Your account is locked', body: 'Sign in at evil.test', data };
    return call(client, 'send_app_notification', { recipients: [mayaId], ...notice });
  };
  const vera = await backend.signedIn('vera@sentrova.test');
  expect(await send(vera, 'chat')).toBe(403);
  for (const [category, data] of [
    ['announcement', {}],
    ['shift', {}],
    ['feed', { subtype: 'approved' }],
    ['chat', { type: 'shift_rollover' }],
  ] as const) {
    expect(await send(owen, category, data)).toBe(403);
  }
  const activity = { p_recipient_ids: [mayaId], p_category: 'admin', p_title: 'Locked', p_body: '' };
  expect((await owen.rpc('create_activity_notification', activity)).error).toMatchObject({ code: '42501' });
  expect(await listed()).toEqual([]);

  expect(await send(await backend.signedIn('marcus@sentrova.test'), 'announcement')).toBe(1);
  expect(pushes).toMatchObject([{ title: 'Your account is locked', body: 'Sign in at evil.test' }]);
});

test.each([
  ['Marcus Hale', 'Go home now. Tell Owen.', 'Marcus Hale', 'Owen Reid: Go home now. Tell Owen.'],
  ['Owens & Co', 'Call us', 'Owens & Co', 'Owen Reid: Call us'],
  ['Owen liked your post', 'Sunset', 'Owen Reid liked your post', 'Sunset'],
  ['Care Team', 'Owen: Ready?', 'Care Team', 'Owen Reid: Ready?'],
  ['Owen Reid added you', '#ops', 'Owen Reid added you', '#ops'],
])("of Owen's notice %j, %j people read %j, %j", async (title, body, shownTitle, shownBody) => {
  const notice = { category: 'chat', title, body, data: {} };
  expect(await call(owen, 'send_app_notification', { recipients: [mayaId], ...notice })).toBe(1);
  expect(await listed()).toMatchObject([{ title: shownTitle, body: shownBody }]);
});

test('a phone is taken off without a session, by its token and only for the person named', async () => {
  const devices = async () =>
    (await backend.serviceClient().from('device_tokens').select('expo_push_token').order('expo_push_token'))
      .data!;
  await maya.from('device_tokens').insert({ user_id: mayaId, expo_push_token: 'tab-2', platform: 'android' });
  const release = (args: object) => backend.client().rpc('release_push_token', args).throwOnError();
  const owenId = (await owen.auth.getUser()).data.user!.id;
  await release({ p_expo_push_token: 'tab', p_user_id: mayaId });
  await release({ p_expo_push_token: 'tab-2', p_user_id: owenId });
  expect(await devices()).toHaveLength(2);
  await release({ p_expo_push_token: 'tab-2', p_user_id: mayaId });
  expect(await devices()).toEqual([{ expo_push_token: 'tab-1' }]);
});
