/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { drafts, writeAs } from '@/services/unsent/drafts';
import { backend, signIn } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { openScreen } from '@/testing/openScreen';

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
