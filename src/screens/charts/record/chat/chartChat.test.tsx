/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { blankMessage } from '@/api/chat/blankMessage';
import { chartChat, reloadChartChats } from '@/api/chat/careTeamChat';
import { sendMessage } from '@/api/chat/messages';
import type { ChatMessage } from '@/api/chat/types';
import { routeNotification } from '@/api/notifications/routing';
import { forgetWork } from '@/api/session/keptWork';
import type { NotificationPayload } from '@/lib/notifications/notificationPayload';
import { randomUuid } from '@/lib/randomUuid';
import { navigationRef } from '@/services/navigation';
import { unsentStorage } from '@/services/unsent/unsentStorage';
import { backend, signIn } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { press, pressOnceThere } from '@/testing/press';

/**
 * Opens the patient's chart as the given user, on the chat unless told otherwise, and returns the
 * chart's id for queries and notices.
 */
async function openChat(
  email: string,
  patient: string,
  initialTab: 'chat' | 'details' = 'chat',
): Promise<string> {
  const chartId = await chartIdOf(backend, patient);
  await openScreen(email, 'ChartDetail', { chartId, initialTab });
  return chartId;
}

/**
 * The field is found by its placeholder, which differs between the two conversations, so this also
 * proves which one is open. It returns right after the press, without waiting for the message to
 * be stored.
 */
async function write(text: string, field = 'Message care team...'): Promise<void> {
  fireEvent.changeText(await screen.findByLabelText(field), text);
  press('Send');
}

/**
 * Finds messages by their exact text, deleted ones included, each with its thread. An unsent
 * message gives an empty list and one that was sent twice gives two rows, so the texts must be
 * unique among the tests.
 */
async function stored(text: string) {
  const { data } = await backend
    .serviceClient()
    .from('messages')
    .select('thread_id, is_deleted, threads (type, chart_id)')
    .eq('text', text)
    .throwOnError();
  return data;
}

afterEach(() => backend.liftFaults());

test('a message that failed waits for its writer, also while another tab is open', async () => {
  await openChat('maya@sentrova.test', 'Jordan Dale');
  await screen.findByText('I take over at the tent. His sister is on the way.');
  // With `times: null` the refusal holds until the faults are lifted, so no silent retry can get
  // the message through.
  await backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'POST', times: null });
  await write('He needs a blanket');
  await screen.findByText('Failed to send');

  fireEvent.press(screen.getByRole('tab', { name: /^Actions/ }));
  await screen.findByText('Attach File');
  // Lifted while the other tab is open. The message must still be marked as failed afterwards and
  // not be stored: sending it again is left to its writer.
  await backend.liftFaults();
  fireEvent.press(screen.getByRole('tab', { name: /^Chat/ }));
  await screen.findByText('Failed to send');
  expect(await stored('He needs a blanket')).toEqual([]);

  press('Send again');
  await waitFor(async () => expect(await stored('He needs a blanket')).toHaveLength(1));
  expect(screen.queryByText('Failed to send')).toBeNull();
  // The message that was sent takes the place of the failed one; a second bubble would mean that
  // both are kept.
  expect(screen.getAllByText('He needs a blanket')).toHaveLength(1);
});

test('a message that failed waits for its writer over a sign-out, and nobody else sees it', async () => {
  await openChat('maya@sentrova.test', 'Jordan Dale');
  await backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'POST', times: null });
  await write('His sister is here');
  await screen.findByText('Failed to send');
  // Ends the first user's work, as at a sign-out, before a colleague opens the same chat.
  await forgetWork();

  await openChat('owen@sentrova.test', 'Jordan Dale');
  await screen.findByText('I take over at the tent. His sister is on the way.');
  // The line above has waited for an older message, so the chat has loaded and the unsent text
  // would show if it were there.
  expect(screen.queryByText('His sister is here')).toBeNull();
  await forgetWork();
  await openChat('maya@sentrova.test', 'Jordan Dale');
  await screen.findByText('His sister is here');
  // Leaves no failed message behind for later tests that open this chat as the same user.
  press('Discard');
});

test('a message that is discarded after its answer got lost is deleted once there is a network', async () => {
  await openChat('maya@sentrova.test', 'Jordan Dale');
  await screen.findByText('I take over at the tent. His sister is on the way.');
  // Reads fail too, so the app can't find out that the message whose answer is lost was stored
  // after all. It has to show it as failed.
  await backend.fault({ kind: 'fail', path: '/rest/v1/messages', method: 'GET', times: null });
  loseAnswer('messages');
  await write('Wrong patient');
  await screen.findByText('Failed to send');
  press('Discard');
  // Vanishes while there is still no network; the deletion on the server follows later.
  await waitFor(() => expect(screen.queryByText('Wrong patient')).toBeNull());

  await backend.liftFaults();
  // The row remains and is marked as deleted. The match also demands exactly one row, so the
  // message was neither lost on the way nor stored twice.
  await waitFor(async () => expect(await stored('Wrong patient')).toMatchObject([{ is_deleted: true }]));
  expect(screen.queryByText('Wrong patient')).toBeNull();
});

// Builds by hand what an app that ended in the middle of sending leaves behind: a message on the
// server and a record on the phone that still says 'sending'. No screen is opened, as loading the
// chat has to clear this up by itself.
test('a message whose answer got lost with the app isn’t told as failed later', async () => {
  await forgetWork();
  const account = await signIn('maya@sentrova.test');
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  // The name and the key used below must be those of the chat itself, or loading wouldn't find the
  // record.
  const unsent = unsentStorage<ChatMessage[]>(account, 'chart-messages');
  const { threadId } = await chartChat(chartId, 'chart').load();
  const message = blankMessage({ id: randomUuid(), senderId: account, text: 'He is awake' });
  // Stored under the same id as the record on the phone, which is how the two can be recognised as
  // one message.
  await sendMessage(account, threadId!, message.text, { id: message.id });
  unsent.keep(`${chartId}_chart`, [{ ...message, localDeliveryStatus: 'sending' }]);
  // Run for its side effect: it finds the message among the stored ones and drops the record.
  await chartChat(chartId, 'chart').load();
  await waitFor(async () => expect(await unsent.readAll()).toEqual([]));
});

test('a guardian gets what was stored without an answer', async () => {
  const chartId = await openChat('grace@sentrova.test', 'Sam Whitlock');
  // Matched by its beginning, since the label can go on with a count, as in 'Guardian · 2 new'.
  fireEvent.press(await screen.findByRole('tab', { name: /^Guardian/ }));
  await screen.findByLabelText('Reply to guardian via SMS...');
  // The server stores the message, but the app doesn't learn of it and shows it as failed.
  loseAnswer('messages');
  await write('We take him to St. Mary', 'Reply to guardian via SMS...');
  await screen.findByText('Failed to send');
  // Reading the chat again finds the message, which takes the failure mark away. The guardian must
  // then still get the text.
  reloadChartChats(chartId);
  await waitFor(() => expect(screen.queryByText('Failed to send')).toBeNull());
  await waitFor(async () => {
    const texts = await fetch(`${backend.url}/local/phone?number=%2B12125550177`, {
      headers: { apikey: backend.serviceKey },
    });
    expect(((await texts.json()) as { text: string }[]).map(({ text }) => text)).toContain(
      'We take him to St. Mary',
    );
  });
});

// The team has no messages here yet, so the first one has to bring its thread into being.
test('the first message begins the team’s conversation, and what is for the guardian stays apart', async () => {
  const chartId = await openChat('grace@sentrova.test', 'Sam Whitlock');
  fireEvent.press(await screen.findByRole('tab', { name: 'Care Team' }));
  await screen.findByText('Start a conversation with the care team.');
  await write('Does he see double?');
  // Waits until the first message is stored, so that the second is written when the thread exists.
  // Both must end up in the same one.
  await waitFor(async () => expect(await stored('Does he see double?')).toHaveLength(1));
  await write('No');
  await waitFor(async () => expect(await stored('No')).toHaveLength(1));

  fireEvent.press(await screen.findByRole('tab', { name: 'Guardian' }));
  await screen.findByLabelText('Reply to guardian via SMS...');
  // The guardian's input is already there, so the team's question would show if the conversations
  // were mixed.
  expect(screen.queryByText('Does he see double?')).toBeNull();
  await write('He is well', 'Reply to guardian via SMS...');
  await waitFor(async () => expect(await stored('He is well')).toHaveLength(1));

  // The texts were written through the screen; their threads are compared in the database, where a
  // mix-up would reach the guardian.
  const [question, no, reply] = await Promise.all(['Does he see double?', 'No', 'He is well'].map(stored));
  expect(question![0]!.threads).toEqual({ type: 'chart', chart_id: chartId });
  expect(no![0]!.thread_id).toBe(question![0]!.thread_id);
  expect(reply![0]!.threads).toEqual({ type: 'chart_guardian', chart_id: chartId });
});

const CARE_TEAM = 'Message care team...';
const GUARDIAN = 'Reply to guardian via SMS...';
/**
 * The asynchronous `act` lets the updates that follow the navigation settle before the test goes
 * on.
 */
const tapNotice = (notice: NotificationPayload) => act(async () => routeNotification(notice));

test('a guardian’s text marks the tab until a medic on their own reads it there', async () => {
  const chartId = await openChat('grace@sentrova.test', 'Sam Whitlock', 'details');
  // The exact name means that the tab has no mark yet. With one, it reads 'Chat, needs attention'.
  const chat = await screen.findByRole('tab', { name: 'Chat' });
  const { threadId } = await chartChat(chartId, 'chart_guardian').load();
  const text = { thread_id: threadId, sender_name: 'Joan Whitlock', text: "He's allergic to penicillin" };
  // Inserted with a name but without a sender id, so it doesn't come from an account. It goes
  // straight into the table, and the open chart has to notice it.
  await backend.serviceClient().from('messages').insert(text).throwOnError();
  await screen.findByRole('tab', { name: 'Chat, needs attention' });
  fireEvent.press(chat);
  await screen.findByText(text.text);
  // No conversation was chosen, so the chat has opened at the guardian's by itself. Reading it
  // there takes the mark off the tab.
  await screen.findByLabelText(GUARDIAN);
  await screen.findByRole('tab', { name: 'Chat' });
});

test('a care team hears of its patient again when they wait for an ambulance after their release', async () => {
  const service = backend.serviceClient();
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  const change = (fields: object) => service.from('charts').update(fields).eq('id', chartId).throwOnError();
  const now = new Date().toISOString();
  // A release with a discharge time closes the conversation.
  await change({ disposition: 'Treated & Released', disposition_at: now, discharge_time: now });
  // The list of conversations leaves out Jordan's.
  await openScreen('owen@sentrova.test', 'ChatHub');
  await screen.findAllByText('field-ops');
  // The patient now waits for transport, which opens the conversation again although the discharge
  // time stays.
  await change({ pending_transport: true });
  act(() => navigationRef.navigate('ChartDetail', { chartId, initialTab: 'chat' }));
  // The input exists only while the chat can be written in; a closed chat has a notice in its
  // place.
  await screen.findByLabelText(CARE_TEAM);
  const { threadId } = await chartChat(chartId, 'chart').load();
  const message = { thread_id: threadId, sender_name: 'Elena', text: 'He fainted' };
  // Sent after the chat was opened, so it has to arrive live and not with the first load.
  await service.from('messages').insert(message).throwOnError();
  await screen.findByText('He fainted');
});

test('a dose that is corrected while the live connection is away is read as corrected', async () => {
  const chartId = await openChat('maya@sentrova.test', 'Jordan Dale');
  await screen.findByText('I take over at the tent. His sister is on the way.');
  const { threadId } = await chartChat(chartId, 'chart').load();
  const messages = backend.serviceClient().from('messages');
  const message = { id: randomUuid(), thread_id: threadId, sender_name: 'Elena', text: 'Give 5 mg' };
  await messages.insert(message).throwOnError();
  await screen.findByText('Give 5 mg');
  // Cut once the first dose is on the screen, so the correction is made while nothing can announce
  // it. The chat has to read again by itself, or the tenfold dose would remain in view.
  await backend.fault({ kind: 'cut' });
  await messages.update({ text: 'Give 0.5 mg' }).eq('id', message.id).throwOnError();
  await screen.findByText('Give 0.5 mg');
});

test('a guardian who is asked from another device while the chart is open can be read from then on', async () => {
  // Takes the discharge time away, so that the chart counts as open.
  const patient = backend.serviceClient().from('charts').update({ discharge_time: null });
  await patient.eq('patient_record', 'Dana Kowalski').throwOnError();
  const chart_id = await openChat('maya@sentrova.test', 'Dana Kowalski', 'details');
  await screen.findByRole('tab', { name: 'Actions' });
  // The tab 'Actions' is there already, so the chat tab is really absent and not just late.
  expect(screen.queryByRole('tab', { name: /^Chat/ })).toBeNull();
  // A second session of the same user plays the other device. The open screen learns of the
  // request from the server alone.
  const elsewhere = await backend.signedIn('maya@sentrova.test');
  const request = { chart_id, guardian_name: 'Ola Kowalski', guardian_phone: '2125550164' };
  const requests = elsewhere.from('guardian_authorizations');
  const { data: asked } = await requests.insert(request).select('id').single().throwOnError();
  // Asking the guardian is what brings the chat tab to the open chart.
  await elsewhere.functions.invoke('send-guardian-auth-sms', { body: { authId: asked.id } });
  await screen.findByRole('tab', { name: 'Chat' });

  act(() => navigationRef.navigate('GuardianAuth', { chartId: chart_id }));
  await screen.findByText('Waiting for response...');
  const body = JSON.stringify({ from: '+12125550164', text: 'Which tent?' });
  // Plays the guardian's answer by SMS, which arrives while the screen on the consent is open.
  await fetch(`${backend.url}/local/phone`, {
    method: 'POST',
    headers: { apikey: backend.serviceKey },
    body,
  });
  await pressOnceThere('The guardian has texted you');
  await screen.findByText('Which tent?');
  act(() => navigationRef.goBack());
  // One step back leads out of the chart, so the notice returned to the chart that was open and
  // didn't lay a second one on top.
  expect(navigationRef.getCurrentRoute()?.name).toBe('Blank');
});

test('a notice opens the conversation it tells of, and what was written in the other one stays there', async () => {
  const chartId = await openChat('grace@sentrova.test', 'Sam Whitlock', 'details');
  await screen.findByRole('tab', { name: /^Chat/ });
  // Each entry has a notice, the input it must lead to and words that are typed but never sent.
  const notices = [
    [{ type: 'guardian_thread_message', chartId }, GUARDIAN, 'We take him'],
    [{ type: 'chart_chat', chartId }, CARE_TEAM, 'Who has'],
  ] as const;
  for (const [notice, field, words] of notices) {
    await tapNotice(notice);
    fireEvent.changeText(await screen.findByLabelText(field), words);
  }
  // Goes through both again after both were filled in: each draft must be back in its own
  // conversation, not in the one opened last.
  for (const [notice, field, words] of notices) {
    await tapNotice(notice);
    await waitFor(() => expect(screen.getByLabelText(field)).toHaveDisplayValue(words));
  }
  // The reader has since moved to the other conversation by hand, and a notice must still bring
  // them back.
  fireEvent.press(screen.getByRole('tab', { name: 'Guardian' }));
  await tapNotice(notices[1][0]);
  await screen.findByLabelText(CARE_TEAM);
  fireEvent.press(screen.getByRole('tab', { name: 'Details' }));
  // The very same notice a second time, now from another tab. It must work again although nothing
  // in it has changed.
  await tapNotice(notices[1][0]);
  await screen.findByLabelText(CARE_TEAM);
});

// Prepares a guardian thread in which a colleague has read a message, and a team thread with a
// wrong dose. Both are in place before the chart is opened.
test('who isn’t alone begins with the care team, comes back to corrected doses, and no colleague reads for a guardian', async () => {
  const service = backend.serviceClient();
  const chart_id = await chartIdOf(backend, 'Jordan Dale');
  const maya = await signIn('maya@sentrova.test');
  const owen = await signIn('owen@sentrova.test');
  const thread = { type: 'chart_guardian', chart_id };
  const { data: talk } = await service.from('threads').insert(thread).select('id').single().throwOnError();
  const text = { thread_id: talk.id, sender_id: maya, text: 'He can be picked up' };
  const { data: sent } = await service.from('messages').insert(text).select('id').single().throwOnError();
  // Without this record, the check below that nobody is named as a reader would prove nothing.
  await service.from('message_reads').insert({ message_id: sent.id, user_id: owen }).throwOnError();

  const { data: team } = await service
    .from('threads')
    .select('id')
    .match({ type: 'chart', chart_id })
    .single()
    .throwOnError();
  const order = { id: randomUuid(), thread_id: team.id, sender_name: 'Elena', text: 'Give 8 mg' };
  await service.from('messages').insert(order).throwOnError();

  await openChat('maya@sentrova.test', 'Jordan Dale');
  // Found without choosing a tab, so the chat has begun with the care team, although there is a
  // guardian thread as well.
  await screen.findByText('Give 8 mg');
  fireEvent.press(await screen.findByRole('tab', { name: 'Guardian' }));
  await screen.findByText('He can be picked up');
  expect(screen.queryByText(/^Read by/)).toBeNull();

  const correct = (id: string, to: string) =>
    service.from('messages').update({ text: to }).eq('id', id).throwOnError();
  // Corrects the team's message while the guardian's conversation is on the screen, so the change
  // happens out of sight.
  await correct(order.id, 'Give 0.8 mg');
  await correct(sent.id, 'He can be picked up at 9');
  // This correction was made last. Once it shows, the test goes back to the team, where the new
  // dose must have replaced the old one.
  await screen.findByText('He can be picked up at 9');
  fireEvent.press(screen.getByRole('tab', { name: 'Care Team' }));
  await screen.findByText('Give 0.8 mg');
});

// This user can open the chart but isn't in its care team, so the notice takes the place of the
// messages.
test('who checks charts doesn’t read along', async () => {
  await openChat('elena@sentrova.test', 'Jordan Dale');
  await screen.findByText("Only the patient's care team can read and write here.");
});
