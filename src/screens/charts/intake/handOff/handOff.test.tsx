/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { isStrayTouch } from '@/services/device/quickTaps';
import { drafts, writeAs } from '@/services/unsent/drafts';
import { backend, signIn } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere } from '@/testing/press';

test('a patient who waited at another event is received only when somebody says so, and where they were then', async () => {
  const chartId = await chartIdOf(backend, 'Priya Raman');
  const received = async () =>
    (
      await backend
        .serviceClient()
        .from('chart_completion_log')
        .select('subject')
        .match({ chart_id: chartId, action: 'received' })
        .throwOnError()
    ).data;
  const waiting = {
    patient: { chartRef: chartId },
    eventId: 'yesterday',
    facilityName: 'North tent',
    since: new Date(Date.now() - 86_400_000).toISOString(),
  };
  const owen = await signIn('owen@sentrova.test');
  writeAs(owen);
  await drafts.keep('patient-to-receive', JSON.stringify(waiting));
  await openScreen('owen@sentrova.test', 'ReceiveFromUnit', { eventId: 'today', facilityName: 'South tent' });
  await screen.findByText('Was this patient received?');
  expect(await received()).toEqual([]);
  fireEvent.press(screen.getByRole('button', { name: 'Receive them now' }));
  await waitFor(async () => expect(await received()).toEqual([{ subject: 'North tent' }]));
});

test('a finger that comes down while a call leaves the list takes over nobody else’s patient', async () => {
  const service = backend.serviceClient();
  const chart = service.from('charts').select('reference_event').eq('patient_record', 'Priya Raman');
  const eventId = (await chart.single().throwOnError()).data.reference_event!;
  const numbers = [901, 902];
  await service
    .from('cad_incidents')
    .insert(numbers.map((incident_num) => ({ event_id: eventId, status: 'Pending', incident_num })))
    .throwOnError();
  await openScreen('owen@sentrova.test', 'ReceiveFromUnit', { eventId });
  await pressOnceThere('Browse active units');
  await screen.findByText(/^#901/);
  const touch = () => ({ x: 200, y: 400, at: performance.now() });
  await waitFor(() => expect(isStrayTouch(touch())).toBe(false));
  const early = touch();
  await service
    .from('cad_incidents')
    .update({ status: 'Completed' })
    .match({ event_id: eventId, incident_num: 901 })
    .throwOnError();
  await waitFor(() => expect(screen.queryByText(/^#901/)).toBeNull());
  screen.getByText(/^#902/);
  expect(isStrayTouch(early)).toBe(true);
});
