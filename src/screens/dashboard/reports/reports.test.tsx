/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { changed } from '@/services/data/reads';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

test('the count of deaths follows the charts until somebody types another, and is sent by whoever knows them', async () => {
  await openScreen('marcus@sentrova.test', 'DashboardTab');
  // The row joins number and word with a no-break space; the query still matches because the
  // testing library turns whitespace into plain spaces first.
  fireEvent.press(await screen.findByText(/ deceased$/));
  const field = await screen.findByLabelText('Deceased patients');
  // Changes the pending requests in the backend only. The app hears nothing of it until changed()
  // is called.
  const mark = (deceased: number) =>
    backend
      .serviceClient()
      .from('report_confirmation_requests')
      .update({ auto_deceased_count: deceased })
      .eq('status', 'pending')
      .throwOnError();
  // Also announces the change, then waits until the screen shows the new number, so that later
  // checks don't run too early.
  async function count(deceased: number) {
    await mark(deceased);
    changed('report-confirmations');
    await waitFor(() =>
      expect(screen.getByText(/^Auto count from chart records/)).toHaveTextContent(`: ${deceased}. `, {
        exact: false,
      }),
    );
  }
  await count(7);
  expect(field).toHaveDisplayValue('7');
  // With slow answers and no announcement, the form still holds 7 when Approve is pressed, though
  // the charts say 6.
  await backend.fault({ kind: 'slow', path: 'report_confirmation_requests', delayMs: 1000, times: null });
  await mark(6);
  press('Approve & send');
  await screen.findByText(/^The charts now show 6 deceased/);
  await waitFor(() => expect(field).toHaveDisplayValue('6'));
  await backend.liftFaults();
  // From here on the typed 5 must outlast a new count of 8.
  fireEvent.changeText(field, '5');
  await count(8);
  expect(field).toHaveDisplayValue('5');
  press('Approve & send');
  await screen.findByText('Report approved');
});
