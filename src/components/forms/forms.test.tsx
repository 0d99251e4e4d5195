/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '../../services/navigation';
import { openScreen } from '../../testing/openScreen';

const editor = { title: 'Notes', fieldKey: 'notes', initialValue: 'Left knee' };

test('asks before typed text is thrown away by back or by a notification, and saving asks nothing', async () => {
  await openScreen('maya@sentrova.test', 'AppSettings');
  act(() => navigationRef.navigate('TextEditor', editor));
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Left knee, swollen');

  fireEvent.press(screen.getByRole('button', { name: 'Back' }));
  fireEvent.press(await screen.findByRole('button', { name: 'Keep editing' }));
  expect(screen.getByDisplayValue('Left knee, swollen')).toBeTruthy();

  // As a tapped notification does.
  act(() => navigationRef.navigate('ShiftsTab'));
  expect(await screen.findByText('Discard changes?')).toBeTruthy();
  fireEvent.press(await screen.findByRole('button', { name: 'Keep editing' }));
  expect(screen.getByDisplayValue('Left knee, swollen')).toBeTruthy();

  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await waitFor(() => expect(screen.queryByDisplayValue('Left knee, swollen')).not.toBeOnTheScreen());
  expect(screen.queryByText('Discard changes?')).toBeNull();
});
