/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { textResult } from '@/components/editors/editorHandBack';
import { navigationRef } from '@/services/navigation';
import { openScreen } from '@/testing/openScreen';
import { press, pressOnceThere } from '@/testing/press';

/**
 * Starts from a dose of 100, which is also a preset, so any other number counts as a change. The
 * presets are passed as JSON text.
 */
const open = () =>
  openScreen('maya@sentrova.test', 'DosagePicker', {
    currentDose: '100',
    unit: 'mg',
    presets: '["50", "100"]',
    fieldKey: 'medDose',
  });
const goBack = () => act(() => navigationRef.goBack());
/**
 * Closing isn't instant, so this waits until the route beneath is the current one again.
 */
const isClosed = () => waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'));

test('only the way back asks before it drops a new dose, and not "Confirm"', async () => {
  await open();
  fireEvent.changeText(screen.getByLabelText('Custom dose'), '75');
  goBack();
  await screen.findByText('Discard changes?');
  await pressOnceThere('Keep editing');
  press('Confirm');
  await isClosed();
  // The result names its field, so that the form can tell which input it belongs to.
  expect(textResult.consume()).toEqual({ fieldKey: 'medDose', value: '75' });
});

test('what isn’t one number is no dose, and isn’t dropped without a question', async () => {
  await open();
  const field = screen.getByLabelText('Custom dose');
  // Each text starts with a digit, so `parseFloat` would accept it as 2, 4 or 1. The test makes
  // sure that such a part is not taken for the dose.
  for (const typed of ['2-4', '4 mcg', '1/2']) {
    fireEvent.changeText(field, typed);
    expect(screen.getByRole('button', { name: 'Confirm' })).toBeDisabled();
    // `getByText` throws if nothing matches, so this line is a check in itself.
    screen.getByText('Choose a dose, or enter a number.');
  }
  goBack();
  await pressOnceThere('Keep editing');
  fireEvent.changeText(field, '0.5');
  press('Confirm');
  await isClosed();
  expect(textResult.consume()).toEqual({ fieldKey: 'medDose', value: '0.5' });
});

// Focus alone changes no text. If a question came up, the screen would stay open and `isClosed`
// would run out of time.
test('whoever only taps on the field for another dose can go back at once', async () => {
  await open();
  fireEvent(screen.getByLabelText('Custom dose'), 'focus');
  goBack();
  await isClosed();
});
