/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { openScreen } from '@/testing/openScreen';
import { press, pressOnceThere } from '@/testing/press';

import { pickedDob } from './pickerResults';

const ENTRY_HEIGHT = 48;
const REST_MS = 150;

const open = () => openScreen('maya@sentrova.test', 'DOBPicker', { currentDob: '1990-01-31' });
const turn = (firstEntry: string, index: number) =>
  fireEvent.scroll(screen.getByRole('button', { name: firstEntry }).parent!, {
    nativeEvent: { contentOffset: { y: index * ENTRY_HEIGHT } },
  });

test('the day stays as it was chosen while shorter months pass by', async () => {
  await open();
  turn('Month January', 1);
  screen.getByDisplayValue('02/28/1990');
  // The wheel of the days has become shorter, and reports where it stands now.
  await act(() => new Promise((resolve) => setTimeout(resolve, 2 * REST_MS)));
  turn('Day 1', 27);
  turn('Month January', 2);
  screen.getByDisplayValue('03/31/1990');
});

test.each([
  ['Confirm', '1990-03-31'],
  ['Clear DOB', ''],
])('only the way back asks before it drops a new date, and not "%s"', async (button, value) => {
  await open();
  turn('Month January', 2);
  act(() => navigationRef.goBack());
  await screen.findByText('Discard changes?');
  await pressOnceThere('Keep editing');
  press(button);
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'));
  expect(pickedDob.consume()).toEqual({ fieldKey: 'dob', value });
});
