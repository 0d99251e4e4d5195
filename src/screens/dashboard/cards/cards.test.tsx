/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('cards that could not load are named in one line, and come with another try', async () => {
  for (const path of ['report_confirmation_requests', 'tasks']) {
    await backend.fault({ kind: 'fail', path, times: null });
  }
  await openScreen('marcus@sentrova.test', 'DashboardTab');
  await screen.findByText("Couldn't load: reports to confirm, your tasks.", {}, { timeout: 15_000 });
  await backend.liftFaults();
  fireEvent.press(screen.getByRole('button', { name: 'Try again' }));
  await waitFor(() => expect(screen.queryByText(/^Couldn't load/)).toBeNull());
});
