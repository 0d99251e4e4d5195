/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere } from '@/testing/press';

const LATE_MS = 1_500;
const isAt = (name: string) => expect(navigationRef.getCurrentRoute()?.name).toBe(name);

async function completeChart() {
  const chartId = await chartIdOf(backend, 'Priya Raman');
  await openScreen('owen@sentrova.test', 'ChartDetail', { chartId, initialTab: 'actions' });
  await pressOnceThere('Complete Chart');
  const buttons = () => screen.getAllByRole('button', { name: 'Complete Chart', disabled: false });
  await waitFor(() => expect(buttons()).toHaveLength(2));
  fireEvent.press(buttons()[1]!);
}

async function writeToHana() {
  await openScreen('owen@sentrova.test', 'NewMessage');
  fireEvent.changeText(await screen.findByPlaceholderText('Search by name...'), 'Hana');
  await pressOnceThere('Hana Wells');
}

async function skipTriage() {
  const events = backend.serviceClient().from('events');
  const { data: event } = await events.select('bubble_id').limit(1).single().throwOnError();
  await openScreen('elena@sentrova.test', 'CreatePatientWizard', { eventId: event.bubble_id as string });
  await pressOnceThere('Skip Triage');
  await pressOnceThere('Continue');
}

afterEach(() => jest.restoreAllMocks());

test.each([
  ['completes a chart', completeChart, '/rest/v1/charts', 'PATCH', 'ChartDetail'],
  ['begins a conversation', writeToHana, 'find_or_create_dm', 'POST', 'NewMessage'],
  ['skips triage', skipTriage, '/rest/v1/charts', 'POST', 'ChartDetail'],
])('whoever %s and opens a form before the answer comes stays in it', async (_, ask, path, method, below) => {
  const requests = jest.spyOn(global, 'fetch');
  const isMeant = ([url, init]: Parameters<typeof fetch>) =>
    String(url).includes(path) && init?.method === method;
  await backend.fault({ kind: 'slow', path, method, delayMs: LATE_MS });
  await ask();
  await waitFor(() => expect(requests.mock.calls.some(isMeant)).toBe(true));
  act(() => navigationRef.navigate('NewRequest'));
  isAt('NewRequest');

  await act(async () => void (await requests.mock.results[requests.mock.calls.findIndex(isMeant)]!.value));
  await act(() => new Promise((resolve) => setTimeout(resolve, 500)));
  isAt('NewRequest');
  act(() => navigationRef.goBack());
  await waitFor(() => isAt(below));
});
