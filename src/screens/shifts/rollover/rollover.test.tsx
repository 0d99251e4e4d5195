/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';

jest.mock('@/services/location/requiredLocation', () => ({
  getRequiredLocation: async () => ({ latitude: 40.5, longitude: -74 }),
}));

const service = backend.serviceClient();
const REASON = "I'm at gate 4 of another venue";

async function openQuestion(prevEnd?: string) {
  const { data: rollover } = await service
    .from('shift_rollover_pending')
    .update({ status: 'awaiting_confirm' })
    .not('id', 'is', null)
    .select('id, prev_shift_id, next_shift_id, boundary_at')
    .single()
    .throwOnError();
  // A notification may tell no more than the ids.
  const told = { rolloverId: rollover.id, nextShiftId: rollover.next_shift_id, prevShiftId: '', prevEnd };
  await openScreen('grace@sentrova.test', 'ShiftRolloverConfirm', told);
  return rollover;
}

function pickAnotherMinute(recorded: string): Date {
  const left = new Date(recorded);
  left.setMinutes(left.getMinutes() === 0 ? 1 : left.getMinutes() - 1, 0, 0);
  fireEvent.press(screen.getByRole('button', { name: /^When did you finish your last shift\?/ }));
  fireEvent.press(screen.getByRole('button', { name: 'Confirm' }));
  const minute = String(left.getMinutes()).padStart(2, '0');
  fireEvent.press(screen.getByRole('button', { name: `Minute ${minute}` }));
  fireEvent.press(screen.getByRole('button', { name: 'Confirm' }));
  return left;
}

test('"Not me" is asked why and when they left, keeps that when it fails, and takes the check-in back', async () => {
  const rollover = await openQuestion();
  await screen.findByText(
    /^Your shift ended at \d\d:\d\d and your next shift at NY \/ Ironbridge Arena started at \d\d:\d\d\./,
  );

  fireEvent.press(screen.getByRole('button', { name: 'Not me, wrong shift' }));
  fireEvent.changeText(await screen.findByLabelText('Reason'), REASON);
  const left = pickAnotherMinute(rollover.boundary_at);
  await backend.fault({ kind: 'fail', path: 'confirm-shift-rollover', times: null });
  fireEvent.press(screen.getByRole('button', { name: 'Submit rejection' }));
  await screen.findByText('Could not reject');
  fireEvent.press(screen.getByRole('button', { name: 'OK' }));
  await backend.liftFaults();
  await screen.findByDisplayValue(REASON);

  fireEvent.press(screen.getByRole('button', { name: 'Submit rejection' }));
  await waitFor(() => expect(screen.queryAllByText(/^(Why\?|Your next shift started)$/)).toHaveLength(0));
  const read = async (shift: string) =>
    (await service.from('shifts').select().eq('bubble_id', shift).single().throwOnError()).data;
  expect(await read(rollover.next_shift_id)).toMatchObject({ clock_in: null });
  expect(new Date((await read(rollover.prev_shift_id)).clock_out)).toEqual(left);
});

test('whoever answers long after the end that is filled in is asked whether they worked longer, unless they tell', async () => {
  const prevEnd = inHours(-0.6);
  const { id } = await openQuestion(prevEnd);
  fireEvent.press(await screen.findByRole('button', { name: 'Not me, wrong shift' }));
  fireEvent.press(await screen.findByRole('button', { name: 'Submit rejection' }));
  await screen.findByText(
    /^You are paid until \d\d:\d\d E[DS]T\. If you worked longer, cancel and enter when you finished\.$/,
  );
  fireEvent.press(screen.getByRole('button', { name: 'Cancel' }));
  const status = async () =>
    (await service.from('shift_rollover_pending').select('status').eq('id', id).single().throwOnError()).data;
  expect(await status()).toEqual({ status: 'awaiting_confirm' });

  pickAnotherMinute(prevEnd);
  fireEvent.press(screen.getByRole('button', { name: 'Submit rejection' }));
  await waitFor(() => expect(screen.queryAllByText(/^(Why\?|Your next shift started)$/)).toHaveLength(0));
  expect(await status()).toEqual({ status: 'rejected' });
});

test('whoever tells another time for hours that are approved reads what is recorded, and who can correct it', async () => {
  const { boundary_at, prev_shift_id } = await openQuestion();
  const { data: last } = await service.from('shifts').select('id').eq('bubble_id', prev_shift_id).single();
  const ended = { status: 'Approved', time_end: boundary_at };
  await service.from('timesheets').update(ended).in('source_shift', [last!.id, prev_shift_id]).throwOnError();
  fireEvent.press(await screen.findByRole('button', { name: 'Not me, wrong shift' }));
  await screen.findByLabelText('Reason');
  pickAnotherMinute(boundary_at);
  fireEvent.press(screen.getByRole('button', { name: 'Submit rejection' }));
  await screen.findByText(/^Your hours ended at \d\d:\d\d .+, a reviewer has to correct it\.$/);
  fireEvent.press(screen.getByRole('button', { name: 'OK' }));
  await waitFor(() => expect(screen.queryAllByText(/^(Why\?|Your next shift started)$/)).toHaveLength(0));
});

test.each([
  ["Confirm I'm on-site", 'confirmed'],
  ['Submit rejection', 'rejected'],
])('"%s" is no failure when only its answers got lost', async (label, status) => {
  const { id } = await openQuestion();
  await screen.findByRole('button', { name: "Confirm I'm on-site" });
  if (status === 'rejected') fireEvent.press(screen.getByRole('button', { name: 'Not me, wrong shift' }));
  loseAnswer('confirm-shift-rollover', 3);
  fireEvent.press(await screen.findByRole('button', { name: label }));
  await waitFor(() => expect(screen.queryAllByText(/^(Why\?|Your next shift started)$/).length).toBe(0));
  expect(screen.queryAllByText(/^Could not/).length).toBe(0);
  const { data } = await service.from('shift_rollover_pending').select('status').eq('id', id).single();
  expect(data).toEqual({ status });
});

test('who looks at a question that they have answered reads how', async () => {
  const { id } = await openQuestion();
  await screen.findByRole('button', { name: "Confirm I'm on-site" });
  await service.from('shift_rollover_pending').update({ status: 'confirmed' }).eq('id', id).throwOnError();
  await screen.findByText("You've confirmed");
});

test.each([false, true])(
  'the question goes when its check-in ends meanwhile, asked why: %s',
  async (isAsked) => {
    const { next_shift_id } = await openQuestion();
    await screen.findByRole('button', { name: "Confirm I'm on-site" });
    if (isAsked) {
      fireEvent.press(screen.getByRole('button', { name: 'Not me, wrong shift' }));
      fireEvent.changeText(await screen.findByLabelText('Reason'), REASON);
    }
    await service
      .from('shifts')
      .update({ clock_in: inHours(0) })
      .eq('bubble_id', next_shift_id)
      .throwOnError();
    fireEvent.press(await screen.findByRole('button', { name: 'Close' }));
    await waitFor(() => expect(screen.queryByText('Nothing left to confirm')).toBeNull());
  },
);

test('whoever is asked only after the shift says that they were there, wherever they are now', async () => {
  const { id, next_shift_id } = await openQuestion();
  await service
    .from('shifts')
    .update({ shift_end_date: inHours(0) })
    .eq('bubble_id', next_shift_id)
    .throwOnError();
  fireEvent.press(await screen.findByRole('button', { name: 'I was there' }));
  await waitFor(async () => {
    const { data } = await service.from('shift_rollover_pending').select('status').eq('id', id).single();
    expect(data).toEqual({ status: 'confirmed' });
  });
});
