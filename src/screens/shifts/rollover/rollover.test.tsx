/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

const service = backend.serviceClient();
const REASON = "I'm at gate 4 of another venue";

test('"Not me" is asked why, keeps the words when it fails, and takes the check-in back', async () => {
  const { data: rollover } = await service
    .from('shift_rollover_pending')
    .select('id, next_shift_id')
    .eq('status', 'awaiting_confirm')
    .limit(1)
    .single()
    .throwOnError();
  // A notification may tell no more than the ids.
  const told = { rolloverId: rollover.id, nextShiftId: rollover.next_shift_id, prevShiftId: '' };
  await openScreen('grace@sentrova.test', 'ShiftRolloverConfirm', told);
  await screen.findByText(
    /^Your shift at NY \/ Ironbridge Arena ended at \d\d:\d\d and your next shift started at \d\d:\d\d\./,
  );

  fireEvent.press(screen.getByRole('button', { name: 'Not me, wrong shift' }));
  fireEvent.changeText(await screen.findByLabelText('Reason'), REASON);
  await backend.fault({ kind: 'fail', path: 'confirm-shift-rollover', times: null });
  fireEvent.press(screen.getByRole('button', { name: 'Submit rejection' }));
  await screen.findByText('Could not reject');
  fireEvent.press(screen.getByRole('button', { name: 'OK' }));
  await backend.liftFaults();
  await screen.findByDisplayValue(REASON);

  fireEvent.press(screen.getByRole('button', { name: 'Submit rejection' }));
  await waitFor(() => expect(screen.queryAllByText(/^(Why\?|Your next shift started)$/)).toHaveLength(0));
  const { data } = await service
    .from('shifts')
    .select('clock_in')
    .eq('bubble_id', rollover.next_shift_id)
    .single();
  expect(data).toEqual({ clock_in: null });
});
