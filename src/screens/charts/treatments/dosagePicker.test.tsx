/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { textResult } from '@/components/editors/editorHandBack';
import { navigationRef } from '@/services/navigation';
import { openScreen } from '@/testing/openScreen';
import { press, pressOnceThere } from '@/testing/press';

const open = () =>
  openScreen('maya@sentrova.test', 'DosagePicker', {
    currentDose: '100',
    unit: 'mg',
    presets: '["50", "100"]',
    fieldKey: 'medDose',
  });
const goBack = () => act(() => navigationRef.goBack());
const isClosed = () => waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'));

test('only the way back asks before it drops a new dose, and not "Confirm"', async () => {
  await open();
  fireEvent.changeText(screen.getByLabelText('Custom dose'), '75');
  goBack();
  await screen.findByText('Discard changes?');
  await pressOnceThere('Keep editing');
  press('Confirm');
  await isClosed();
  expect(textResult.consume()).toEqual({ fieldKey: 'medDose', value: '75' });
});

test('whoever only taps on the field for another dose can go back at once', async () => {
  await open();
  fireEvent(screen.getByLabelText('Custom dose'), 'focus');
  goBack();
  await isClosed();
});
