/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native';
import { Modal } from 'react-native';

import { openScreen } from '@/testing/openScreen';

const press = async (role: 'button' | 'checkbox', name: string | RegExp) =>
  fireEvent.press(await screen.findByRole(role, { name }));

test('what somebody chose and wrote to close a date outlives a closed sheet, for that date alone', async () => {
  await openScreen('sofia@sentrova.test', 'SchedulingCalendar');
  const openSheet = () => press('button', /^Manage capacity/);
  const closeSheet = async () => {
    // Other modals, such as the date picker, can be mounted too, so the sheet is found by its
    // title.
    const [sheet] = screen
      .UNSAFE_getAllByType(Modal)
      .filter((layer) => within(layer).queryByText('Block date'));
    // Closes the sheet the way Android's back button does.
    act(() => sheet!.props.onRequestClose());
    await waitFor(() => expect(screen.queryByText('Block date')).toBeNull());
  };
  await openSheet();
  await press('checkbox', 'VT');
  await press('button', /^Reason \(optional\)/);
  fireEvent.changeText(await screen.findByLabelText('Block reason'), 'Two marathons');
  await press('button', 'Save');
  // The note is back in the sheet, so it went through the slot and the sheet opened again.
  await screen.findByText('Two marathons');
  await closeSheet();

  await press('button', 'Next day');
  await openSheet();
  // The next day starts without any chosen state.
  await screen.findByText('Select states to block');
  await closeSheet();

  await press('button', 'Previous day');
  await openSheet();
  // Nothing is chosen again here: the state and the note come from the kept draft.
  await screen.findByText('Two marathons');
  await press('button', 'Block 1 state');
  await screen.findByText('Hard block · Two marathons');
  // Once sent, the draft is cleared.
  await screen.findByText('Select states to block');
});
