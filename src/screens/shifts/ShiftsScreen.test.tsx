/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { openScreen } from '@/testing/openScreen';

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
