/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { changed } from '@/services/data/reads';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('the count of deaths follows the charts until somebody types another', async () => {
  await openScreen('marcus@sentrova.test', 'DashboardTab');
  fireEvent.press(await screen.findByText(/ deceased$/));
  const field = await screen.findByLabelText('Deceased patients');
  async function count(deceased: number) {
    const requests = backend.serviceClient().from('report_confirmation_requests');
    await requests.update({ auto_deceased_count: deceased }).eq('status', 'pending').throwOnError();
    changed('report-confirmations');
    await waitFor(() =>
      expect(screen.getByText(/^Auto count from chart records/)).toHaveTextContent(`: ${deceased}. `, {
        exact: false,
      }),
    );
  }
  await count(7);
  expect(field).toHaveDisplayValue('7');
  fireEvent.changeText(field, '5');
  await count(8);
  expect(field).toHaveDisplayValue('5');
});
