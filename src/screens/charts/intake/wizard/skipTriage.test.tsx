/** @jest-environment ./src/testing/withBackend.ts */
import { act, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { loseSignalAfter } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';

test('a blank chart that got no answer is kept for later, and exists once', async () => {
  const charts = () => backend.serviceClient().from('charts');
  const { data: event } = await backend
    .serviceClient()
    .from('events')
    .select('bubble_id')
    .limit(1)
    .single()
    .throwOnError();
  const before = await charts().select('id').eq('incident_type', 'Unknown').throwOnError();
  const open = () =>
    openScreen('elena@sentrova.test', 'CreatePatientWizard', { eventId: event.bubble_id as string });
  await open();
  const comeBack = loseSignalAfter('charts');
  await press('Skip Triage');
  await press('Continue');
  await screen.findByText(/^The chart may already exist/, {}, { timeout: 30_000 });
  await press('OK');
  act(() => navigationRef.goBack());
  await press('Keep for later');
  comeBack();
  screen.unmount();

  await open();
  await press('Continue');
  await press('Skip Triage');
  await press('Continue');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('ChartDetail'), { timeout: 15_000 });
  const after = await charts().select('id').eq('incident_type', 'Unknown').throwOnError();
  expect(after.data).toHaveLength(before.data!.length + 1);
});
