/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { HANA, MAYA } from '@/testing/people';
import { setShifts } from '@/testing/shifts';

const LIVE = { timeout: 15_000 };

test('a notice leads straight to a part of the tab, and again after it was closed; to the first page if there is none', async () => {
  await openScreen('maya@sentrova.test', 'ShiftsTab', { initialCategory: 'previous_shifts' });
  await screen.findAllByText(/^Scheduled/);
  const goBack = () => fireEvent.press(screen.getByRole('button', { name: 'Back' }));
  goBack();
  await screen.findByRole('button', { name: /My Upcoming Shifts/ });

  act(() => navigationRef.navigate('ShiftsTab', { initialCategory: 'previous_shifts' }));
  await screen.findByRole('header', { name: 'My Timesheets' });
  goBack();
  act(() => navigationRef.navigate('ShiftsTab', { initialCategory: 'trade_board' }));
  await screen.findByRole('header', { name: 'Shifts' });
});

test('a shift given by mistake leaves the list when somebody else gets it, though nobody tells of it', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await openScreen('maya@sentrova.test', 'ShiftsTab', { initialCategory: 'my_upcoming' });
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const give = (provider: string) =>
    sofia.rpc('rpc_shift_update_with_audit', { p_id: a, p_changes: { provider } }).throwOnError();
  await give(MAYA);
  await screen.findAllByText(/Autumn Fair/, {}, LIVE);
  await give(HANA);
  await waitFor(() => expect(screen.queryAllByText(/Autumn Fair/)).toEqual([]), LIVE);
});
