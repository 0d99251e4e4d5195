/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor, within } from '@testing-library/react-native';

import { consumePendingShiftType } from '@/components/scheduling/shiftTypePicker';
import { openScreen } from '@/testing/openScreen';

test('one tap chooses a type and leads back', async () => {
  await openScreen('sofia@sentrova.test', 'ShiftTypePicker', { currentType: 'EMT', fieldKey: 'type' });
  // findByRole fails on several matches, so this also proves that just one type is marked.
  const marked = await screen.findByRole('radio', { checked: true });
  expect(within(marked).getByText('EMT')).toBeOnTheScreen();
  fireEvent.press(screen.getByText('Registered nurse'));
  await waitFor(() => expect(screen.queryByText('Shift Type')).not.toBeOnTheScreen());
  // The tap lands on the card's hint, yet the value handed back is the type itself, 'RN'.
  expect(consumePendingShiftType()).toEqual({ fieldKey: 'type', value: 'RN' });
  // Reading the answer uses it up, so it can't be applied twice.
  expect(consumePendingShiftType()).toBeNull();
});
