/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { blankMessage } from '@/api/chat/blankMessage';
import { chartChat, reloadChartChats } from '@/api/chat/careTeamChat';
import { sendMessage } from '@/api/chat/messages';
import type { ChatMessage } from '@/api/chat/types';
import { forgetWork } from '@/api/session/keptWork';
import { randomUuid } from '@/lib/randomUuid';
import { navigationRef } from '@/services/navigation';
import { unsentStorage } from '@/services/unsent/unsentStorage';
import { backend, signIn } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

async function openChat(
  email: string,
  patient: string,
  initialTab: 'chat' | 'details' = 'chat',
): Promise<string> {
  const chartId = await chartIdOf(backend, patient);
  await openScreen(email, 'ChartDetail', { chartId, initialTab });
  return chartId;
}

async function write(text: string, field = 'Message care team...'): Promise<void> {
  fireEvent.changeText(await screen.findByLabelText(field), text);
  press('Send');
}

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
  await backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'POST', times: null });
  await write('He needs a blanket');
  await screen.findByText('Failed to send');

  fireEvent.press(screen.getByRole('tab', { name: /^Actions/ }));
  await screen.findByText('Attach File');
  await backend.liftFaults();
  fireEvent.press(screen.getByRole('tab', { name: /^Chat/ }));
  await screen.findByText('Failed to send');
  expect(await stored('He needs a blanket')).toEqual([]);

  press('Send again');
  await waitFor(async () => expect(await stored('He needs a blanket')).toHaveLength(1));
  expect(screen.queryByText('Failed to send')).toBeNull();
  expect(screen.getAllByText('He needs a blanket')).toHaveLength(1);
});

test('a message that failed waits for its writer over a sign-out, and nobody else sees it', async () => {
  await openChat('maya@sentrova.test', 'Jordan Dale');
  await backend.fault({ kind: 'refuse', path: '/rest/v1/messages', method: 'POST', times: null });
  await write('His sister is here');
  await screen.findByText('Failed to send');
  await forgetWork();

  await openChat('owen@sentrova.test', 'Jordan Dale');
  await screen.findByText('I take over at the tent. His sister is on the way.');
  expect(screen.queryByText('His sister is here')).toBeNull();
  await forgetWork();
  await openChat('maya@sentrova.test', 'Jordan Dale');
  await screen.findByText('His sister is here');
  press('Discard');
});

test('a message that is discarded after its answer got lost is deleted once there is a network', async () => {
  await openChat('maya@sentrova.test', 'Jordan Dale');
  await screen.findByText('I take over at the tent. His sister is on the way.');
  await backend.fault({ kind: 'fail', path: '/rest/v1/messages', method: 'GET', times: null });
  loseAnswer('messages');
  await write('Wrong patient');
  await screen.findByText('Failed to send');
  press('Discard');
  await waitFor(() => expect(screen.queryByText('Wrong patient')).toBeNull());

  await backend.liftFaults();
  await waitFor(async () => expect(await stored('Wrong patient')).toMatchObject([{ is_deleted: true }]));
  expect(screen.queryByText('Wrong patient')).toBeNull();
});

test('a message whose answer got lost with the app isn’t told as failed later', async () => {
  await forgetWork();
  const account = await signIn('maya@sentrova.test');
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  const unsent = unsentStorage<ChatMessage[]>(account, 'chart-messages');
  const { threadId } = await chartChat(chartId, 'chart').load();
  const message = blankMessage({ id: randomUuid(), senderId: account, text: 'He is awake' });
  await sendMessage(account, threadId!, message.text, { id: message.id });
  unsent.keep(`${chartId}_chart`, [{ ...message, localDeliveryStatus: 'sending' }]);
  await chartChat(chartId, 'chart').load();
  await waitFor(async () => expect(await unsent.readAll()).toEqual([]));
});

test('a guardian gets what was stored without an answer', async () => {
  const chartId = await openChat('grace@sentrova.test', 'Sam Whitlock');
  fireEvent.press(await screen.findByRole('tab', { name: /^Guardian/ }));
  await screen.findByLabelText('Reply to guardian via SMS...');
  loseAnswer('messages');
  await write('We take him to St. Mary', 'Reply to guardian via SMS...');
  await screen.findByText('Failed to send');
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

test('the first message begins the team’s conversation, and what is for the guardian stays apart', async () => {
  const chartId = await openChat('grace@sentrova.test', 'Sam Whitlock');
  await screen.findByText('Start a conversation with the care team.');
  await write('Does he see double?');
  await waitFor(async () => expect(await stored('Does he see double?')).toHaveLength(1));
  await write('No');
  await waitFor(async () => expect(await stored('No')).toHaveLength(1));

  fireEvent.press(await screen.findByRole('tab', { name: 'Guardian' }));
  await screen.findByLabelText('Reply to guardian via SMS...');
  expect(screen.queryByText('Does he see double?')).toBeNull();
  await write('He is well', 'Reply to guardian via SMS...');
  await waitFor(async () => expect(await stored('He is well')).toHaveLength(1));

  const [question, no, reply] = await Promise.all(['Does he see double?', 'No', 'He is well'].map(stored));
  expect(question![0]!.threads).toEqual({ type: 'chart', chart_id: chartId });
  expect(no![0]!.thread_id).toBe(question![0]!.thread_id);
  expect(reply![0]!.threads).toEqual({ type: 'chart_guardian', chart_id: chartId });
});

test('a guardian reaches who cares for the patient alone, also while the chart is open', async () => {
  const chartId = await openChat('grace@sentrova.test', 'Sam Whitlock', 'details');
  await screen.findByText('Triage Level');
  await screen.findByRole('tab', { name: /^Chat/ });
  for (let tap = 0; tap < 2; tap++) {
    await act(async () => navigationRef.navigate('ChartDetail', { chartId, initialTab: 'chat' }));
    await screen.findByRole('tab', { name: /^Guardian/ });
    fireEvent.press(screen.getByRole('tab', { name: 'Details' }));
    await screen.findByText('Triage Level');
  }
});

test('who checks charts doesn’t read along', async () => {
  await openChat('elena@sentrova.test', 'Jordan Dale');
  await screen.findByText("Only the patient's care team can read and write here.");
});
