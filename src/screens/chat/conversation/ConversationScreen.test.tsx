/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { randomUuid } from '@/lib/randomUuid';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

/**
 * Threads of the test data. The tests below share them, and what one test changes in the backend
 * may still be there in the next.
 */
const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';
const FIELD_OPS = '7d000000-0000-4000-8000-000000000003';
const CARPOOL = '7d000000-0000-4000-8000-000000000006';

/**
 * A long press on a message opens its actions, such as Reply or Edit Message.
 */
const hold = async (text: string) => fireEvent(await screen.findByText(text), 'longPress');

/**
 * Asks the server in a session of its own, so the result tells what is stored and not what the
 * screen shows. A thread without a row in the answer counts as 0.
 */
async function unreadOf(threadId: string): Promise<number> {
  const maya = await backend.signedIn('maya@sentrova.test');
  const { data } = await maya.rpc('get_unread_counts').throwOnError();
  return data.find((row: { thread_id: string }) => row.thread_id === threadId)?.unread ?? 0;
}

// Some tests end while a fault is still in force, such as the one about edits. It would otherwise
// reach into the next test.
afterEach(() => backend.liftFaults());

test('opened by a notification it shows who is there, and counts as read', async () => {
  // Without unread messages at the start, the wait for 0 further down would prove nothing.
  expect(await unreadOf(OWEN_AND_MAYA)).toBeGreaterThan(0);
  // The name given here is only 'Chat', as a notification may not know better. The header below
  // has to find the real one by itself.
  await openScreen('maya@sentrova.test', 'Conversation', {
    threadId: OWEN_AND_MAYA,
    threadName: 'Chat',
    threadType: 'dm',
  });
  await screen.findByText('Are you bringing the second trauma bag tonight?');
  await screen.findByText('This is the beginning of your direct message conversation with Owen Reid.');
  await screen.findByRole('header', { name: 'Owen Reid' });
  await waitFor(async () => expect(await unreadOf(OWEN_AND_MAYA)).toBe(0));

  // The other member writes from a second session, so the message reaches the open screen from
  // outside. As the conversation is being looked at, it has to count as read at once.
  const owen = await backend.signedIn('owen@sentrova.test');
  const { data } = await owen.auth.getUser();
  const message = { id: randomUuid(), thread_id: OWEN_AND_MAYA, sender_id: data.user!.id, text: 'I am here' };
  await owen.from('messages').insert(message).throwOnError();
  await screen.findByText('I am here');
  await waitFor(async () => expect(await unreadOf(OWEN_AND_MAYA)).toBe(0));

  // The change is made after the cut, and the open screen still has to show it without being
  // opened again.
  await backend.fault({ kind: 'cut' });
  await owen.from('messages').update({ text: 'I am at gate 4' }).eq('id', message.id).throwOnError();
  await screen.findByText('I am at gate 4');
});

test('an edit and a deletion that the server refuses are undone, and nothing typed is lost', async () => {
  await openScreen('maya@sentrova.test', 'Conversation', {
    threadId: OWEN_AND_MAYA,
    threadName: 'Owen Reid',
    threadType: 'dm',
  });
  const text = 'Yes please, at the corner of Mill Street.';
  await screen.findByText(text);
  // Refuses changes only; reading goes on. One fault serves both halves of this test, because a
  // deletion is sent as a PATCH too.
  await backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'PATCH', times: null });

  await hold(text);
  press('Edit Message');
  fireEvent.changeText(await screen.findByLabelText('Message'), 'At the corner of Elm Street.');
  press('OK');
  await screen.findByText('Failed to edit message.');
  // getByText throws if nothing matches, so this line is a check: the old text is back.
  screen.getByText(text);
  press('Try again');
  // Trying again opens the edit with the refused text, not with the one that is stored.
  expect((await screen.findByLabelText('Message')).props.value).toBe('At the corner of Elm Street.');
  press('Cancel');

  await hold(text);
  press('Delete Message');
  // The first press chose the action, this one confirms it.
  press('Delete');
  await screen.findByText('Failed to delete message.');
  screen.getByText(text);
});

test('a message that failed is sent again or given up, and a discharge ends what is said about the patient', async () => {
  const service = backend.serviceClient();
  // Found by its name, because the test needs both its id and the id of its chart.
  const { data: team } = await service
    .from('threads')
    .select('id, name, chart_id')
    .eq('name', 'Care Team — J.D.')
    .single()
    .throwOnError();
  await openScreen('maya@sentrova.test', 'Conversation', {
    threadId: team.id,
    threadName: team.name,
    threadType: 'chart',
    chartId: team.chart_id,
  });
  const body = { code: '42501', message: 'No' };
  // With times of null the refusal lasts until liftFaults, so automatic tries in the meantime fail
  // as well.
  const refuse = () =>
    backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'POST', times: null, body });
  // Returns only once the message shows as failed, so it can be used only while refuse is in
  // force.
  const write = async (text: string) => {
    fireEvent.changeText(await screen.findByPlaceholderText(/^Message/), text);
    press(/^Send/);
    await screen.findByText('Failed to send');
  };
  await refuse();
  await write('He needs a blanket');
  // Has to come before "Send again", or the second try would be refused like the first.
  await backend.liftFaults();
  press('Send again');
  await waitFor(() => expect(screen.queryByText('Failed to send')).toBeNull());
  await refuse();
  await write('Wrong patient');
  press('Discard');
  await waitFor(() => expect(screen.queryByText('Wrong patient')).toBeNull());
  await backend.liftFaults();
  // The screen could hide a message that is sent later after all. The table shows that the
  // discarded one never arrived and the other one did.
  const { data: stored } = await service.from('messages').select('text').eq('thread_id', team.id);
  expect(stored!.map(({ text }) => text)).toContain('He needs a blanket');
  expect(stored!.map(({ text }) => text)).not.toContain('Wrong patient');

  // Typed but not sent. The discharge takes away the input, and this text still has to be readable
  // afterwards.
  fireEvent.changeText(await screen.findByPlaceholderText(/^Message/), 'He is allergic to');
  const discharge_time = new Date().toISOString();
  await service.from('charts').update({ discharge_time }).eq('id', team.chart_id).throwOnError();
  await screen.findByText('This chart has been discharged');
  expect(screen.queryByPlaceholderText(/^Message/)).toBeNull();
  await screen.findByText('He is allergic to');
});

test('older messages come as one reads up, also after one failed try', async () => {
  await openScreen('maya@sentrova.test', 'Conversation', {
    threadId: FIELD_OPS,
    threadName: 'field-ops',
    threadType: 'channel',
  });
  await screen.findByText(/^Gate 4 is closed/);
  // The channel's beginning isn't shown yet, so there are older messages left to load.
  expect(screen.queryByText(/^global channel$/i)).toBeNull();
  // A test has no real scrolling, so the list is told directly that its start was reached.
  const reachStart = () => fireEvent(screen.getByTestId('messages'), 'startReached');

  await backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'GET', times: null });
  reachStart();
  const retry = await screen.findByRole('button', { name: /^Earlier messages didn't load/ });
  await backend.liftFaults();
  fireEvent.press(retry);
  // Each try reaches the start again and then looks for the beginning. The look throws until it is
  // there, so waitFor repeats both, however many pages it takes.
  await waitFor(() => {
    reachStart();
    screen.getByText(/^global channel$/i);
  });
  screen.getByText(/^Created .* · 7 members$/);
});

test('without a network it never says that there is nothing', async () => {
  // Set before the screen opens, so that not one message of this conversation can load.
  await backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'GET', times: null });
  await openScreen('marcus@sentrova.test', 'Conversation', {
    threadId: FIELD_OPS,
    threadName: 'field-ops',
    threadType: 'channel',
  });
  await screen.findByText('Chat is in offline mode');
  // The beginning of the channel above an empty list would claim that nobody has written yet.
  expect(screen.queryByText(/^global channel$/i)).toBeNull();
  await backend.liftFaults();
  press("Messages didn't load. Try again");
  await screen.findByText(/^Gate 4 is closed/);
  // The notice has to go by itself once the messages are there.
  expect(screen.queryByText('Chat is in offline mode')).toBeNull();
});

test('who runs a group can change it, and whoever writes hears that it was put away', async () => {
  await openScreen('sofia@sentrova.test', 'Conversation', {
    threadId: CARPOOL,
    threadName: 'Carpool to Prairie Wind',
    threadType: 'event',
  });
  // The header of somebody who runs the group is a button that leads to the settings.
  await screen.findByRole('button', { name: 'Carpool to Prairie Wind, settings' });
  const service = backend.serviceClient();
  // Archived past the app while the conversation is open. The reply below is what runs into it.
  await service.from('threads').update({ is_archived: true }).eq('id', CARPOOL).throwOnError();
  await hold('Three seats are left in the van on Friday.');
  press('Reply');
  fireEvent.changeText(screen.getByPlaceholderText(/^Message/), 'One seat more');
  press(/^Send/);
  await screen.findByText('This group is archived');
  expect(screen.queryByPlaceholderText(/^Message/)).toBeNull();
  // The refused message stays in the list, and its actions no longer offer a reply.
  await hold('One seat more');
  expect(screen.queryByRole('button', { name: 'Reply' })).toBeNull();
  press('Cancel');
  // The thread of replies is a second place to write, so it has to be closed as well.
  press(/^Replied to/);
  await screen.findByText('Thread');
  expect(screen.queryByPlaceholderText('Reply...')).toBeNull();
  press('Close');

  // Once the group is open again, the refused reply is sent by itself.
  await service.from('threads').update({ is_archived: false }).eq('id', CARPOOL).throwOnError();
  // Nothing is pressed here. The app has to find out by itself that the group is open, so the wait
  // is longer than usual.
  await screen.findByPlaceholderText(/^Message/, {}, { timeout: 20_000 });
  expect(screen.queryByText('Failed to send')).toBeNull();
});

test('who joins a group appears at once, and who comes back finds what was said meanwhile', async () => {
  await openScreen('maya@sentrova.test', 'Conversation', {
    threadId: CARPOOL,
    threadName: 'Carpool to Prairie Wind',
    threadType: 'event',
  });
  // The text may stand here more than once, for example quoted above a reply, and findByText would
  // throw on that.
  await screen.findAllByText('Three seats are left in the van on Friday.');
  const service = backend.serviceClient();
  const { data } = await service
    .from('chat_users')
    .select('id, email')
    .in('email', ['maya@sentrova.test', 'owen@sentrova.test', 'sofia@sentrova.test'])
    .order('email')
    .throwOnError();
  // Relies on the order by email above, which is the alphabetical order of these three names.
  const [maya, owen, sofia] = data.map(({ id }) => id as string);
  const admin = await backend.signedIn('sofia@sentrova.test');
  screen.getByText('3 members');
  await admin.rpc('add_channel_members', { p_thread_id: CARPOOL, p_member_ids: [owen] }).throwOnError();
  await screen.findByText('4 members');

  // The member is removed while her conversation is open, and learns of it when she sends.
  await admin.rpc('remove_channel_member', { p_thread_id: CARPOOL, p_user_id: maya }).throwOnError();
  fireEvent.changeText(screen.getByPlaceholderText(/^Message/), 'Is one for me?');
  press(/^Send/);
  await screen.findByText("You're no longer in this group");

  // Written while she is out of the group, so it can't reach her screen as it is sent. It has to
  // be fetched once she is back.
  const message = { thread_id: CARPOOL, sender_id: sofia, text: 'We leave at six' };
  await admin.from('messages').insert(message).throwOnError();
  await admin.rpc('add_channel_members', { p_thread_id: CARPOOL, p_member_ids: [maya] }).throwOnError();
  // The input comes back without the screen being opened again, which may take the app a while to
  // notice.
  await screen.findByPlaceholderText(/^Message/, {}, { timeout: 20_000 });
  await screen.findByText('We leave at six');
});
