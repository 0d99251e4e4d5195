/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import type { AccountId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { hear } from '@/testing/hear';

import { notificationFeed } from './appNotifications';
import {
  notifyCareTeamAdded,
  notifyChannelAdded,
  notifyChartChatMessage,
  notifyFeedActivity,
  notifyModeratorsOfNewPost,
  notifyProviderOfShiftApproval,
  notifySchedulersOfShiftRequest,
  notifyTimesheetRejected,
} from './notices';

const legacyId = (number: number) => `1700000000000x${String(number).padStart(18, '0')}`;
const MAYA = legacyId(1);
const OWEN = legacyId(2);
const SHIFT = 'notice-test-shift';

const service = backend.serviceClient();
let ids: Record<string, string>;

beforeAll(async () => {
  await signIn('owen@sentrova.test');
  const { data } = await service.from('chat_users').select('id, first_name');
  ids = Object.fromEntries(data!.map(({ id, first_name }) => [first_name, id]));
  await service.from('shifts').insert({ bubble_id: SHIFT, status: 'Open' });
});
beforeEach(async () => {
  await service.from('app_notifications').delete().neq('title', '');
});

/** Who was told, and what. */
async function told() {
  const { data } = await service.from('app_notifications').select('user_id, title, body, data');
  const names = data!.map(({ user_id }) => Object.keys(ids).find((name) => ids[name] === user_id));
  const { title, body, data: payload } = data![0] ?? {};
  return { names: names.sort(), title, body, payload };
}

test('the feed tells authors, but not of what they did themselves', async () => {
  const like = { type: 'like', actorId: ids.Owen!, actorName: 'Owen', postId: 'p' } as const;
  await notifyFeedActivity({ ...like, recipientId: ids.Owen! });
  expect((await told()).names).toEqual([]);
  await notifyFeedActivity({ ...like, recipientId: ids.Maya! });
  expect(await told()).toEqual({
    names: ['Maya'],
    title: 'Owen Reid liked your post',
    body: 'Your post received a like',
    payload: { type: 'feed', subtype: 'like', postId: 'p' },
  });
});

test('a post that awaits review is told to the other moderators', async () => {
  await signIn('marcus@sentrova.test');
  await notifyModeratorsOfNewPost({
    authorId: ids.Marcus!,
    authorName: 'Marcus',
    postId: 'p',
    postCaption: 'Hi',
  });
  expect(await told()).toMatchObject({
    names: ['Ada', 'Elena'],
    body: 'Marcus Hale submitted a new post: "Hi"',
  });
});

test('a channel greets whom somebody else added', async () => {
  await signIn('owen@sentrova.test');
  const addition = { actorId: ids.Owen!, actorName: 'Owen', channelId: 'c', channelName: 'ops' };
  await notifyChannelAdded({ ...addition, recipientIds: [ids.Owen!] });
  expect((await told()).names).toEqual([]);
  await notifyChannelAdded({ ...addition, recipientIds: [ids.Owen!, ids.Maya!, ids.Grace!] });
  expect(await told()).toMatchObject({
    names: ['Grace', 'Maya'],
    title: 'Added to #ops',
    payload: { type: 'chat' },
  });
});

test('care teams are known by legacy ids', async () => {
  await notifyCareTeamAdded({ addedUserId: OWEN, actorId: OWEN, actorName: 'Owen', chartId: 'c' });
  expect(await told()).toMatchObject({ names: ['Owen'], body: 'You joined the care team for a patient' });
});

test.each([
  [80, 'x'.repeat(80)],
  [81, `${'x'.repeat(77)}...`],
])('a chart message of %i letters', async (length, shown) => {
  const named = { chartId: 'c', messageId: 'm' };
  const message = { ...named, patientLabel: 'J.D.', senderName: 'Owen', text: 'x'.repeat(length) };
  await notifyChartChatMessage({ ...message, isToGuardian: false, recipientIds: [MAYA] });
  expect(await told()).toMatchObject({
    title: 'Care Team — J.D.',
    body: `Owen Reid: ${shown}`,
    payload: { type: 'chart_chat', initialTab: 'chat', ...named },
  });
});

test('what a colleague texts a guardian isn’t told as meant for the care team', async () => {
  const named = { chartId: 'c', messageId: 'm' };
  const message = { ...named, patientLabel: 'J.D.', senderName: 'Owen', text: 'Please meet us there.' };
  await notifyChartChatMessage({ ...message, isToGuardian: true, recipientIds: [MAYA] });
  expect(await told()).toMatchObject({
    title: 'Owen Reid to the guardian',
    body: 'Please meet us there.',
    payload: { type: 'chart_chat', threadType: 'chart_guardian', ...named },
  });
});

test('a notice to many is one change for their phones, which don’t learn who else got it', async () => {
  await signIn('maya@sentrova.test');
  const onEvent = jest.fn();
  const heard = await hear(notificationFeed(ids.Maya as AccountId).feeds, onEvent);
  const notify = (...names: string[]) =>
    service.rpc('add_app_notifications', {
      p_recipient_ids: names.map((name) => ids[name]),
      p_category: 'shift',
      p_title: 'New open shift',
      p_body: '',
      p_data: {},
    });
  await notify('Owen', 'Hana');
  await notify('Maya', 'Owen', 'Hana');
  await getDataClient().from('app_notifications').update({ read: true }).eq('read', false).throwOnError();
  await waitFor(() => expect(onEvent.mock.lastCall).toMatchObject([{ event: 'UPDATE' }]));
  expect(onEvent.mock.calls).toMatchObject([
    [{ table: 'notice_changes', row: { category: 'shift' } }],
    [{ table: 'app_notifications', row: { read: true } }],
  ]);
  expect(onEvent.mock.calls[0][0].row).not.toHaveProperty('accounts');
  heard.stop();
});

test('schedulers decide about a request, except the one who makes it', async () => {
  await signIn('sofia@sentrova.test');
  const request = { shiftId: SHIFT, requesterName: 'Sofia', requestType: 'coverage' } as const;
  await notifySchedulersOfShiftRequest({
    ...request,
    requesterId: legacyId(5),
    shiftDate: '2025-06-14T12:00:00',
  });
  expect(await told()).toMatchObject({
    names: ['Ada', 'Elena', 'Marcus'],
    title: 'Shift Request: Shift',
    body: 'Sofia Marsh wants to cover an shift trade on Sat, Jun 14. Review and approve?',
  });
});

test('an approval goes to who asked', async () => {
  await notifyProviderOfShiftApproval({ requesterId: MAYA, shiftId: SHIFT, eventName: 'Fair' });
  expect(await told()).toMatchObject({
    names: ['Maya'],
    body: "You've been assigned to Fair. Tap to see details.",
  });
});

test.each([
  ['an account id', () => ids.Maya!, ['Maya']],
  ['a legacy id', () => MAYA, ['Maya']],
  ['nobody', () => 'unknown,id.eq.1', []],
])('a rejected timesheet finds its owner by %s', async (_, userId, names) => {
  await notifyTimesheetRejected(userId(), 't');
  expect((await told()).names).toEqual(names);
});

test('what nobody could be told stops nothing', async () => {
  await backend.fault({ kind: 'fail', path: 'create_activity_notification' });
  await notifyCareTeamAdded({ addedUserId: MAYA, actorId: OWEN, actorName: 'Owen', chartId: 'c' });
  jest.spyOn(getDataClient(), 'rpc').mockImplementation(() => {
    throw new Error('offline');
  });
  await notifyCareTeamAdded({ addedUserId: MAYA, actorId: OWEN, actorName: 'Owen', chartId: 'c' });
  expect((await told()).names).toEqual([]);
});
