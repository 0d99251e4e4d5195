/*
 * Renders the card for a shift that hasn't been checked in to, with times counted from the phone's
 * clock, and checks which button and which words it shows as time passes or the clock is off.
 */
import { act, screen } from '@testing-library/react-native';

import type { Shift } from '@/api/shifts/shift';
import { phoneClock } from '@/services/serverClock';
import { renderInApp } from '@/testing/render';

import { CurrentShiftCard } from './CurrentShiftCard';
import { CardSheets } from './ShiftSheets';

const MINUTE = 60_000;

// The buttons are only looked for and never pressed, so the card gets an empty set of actions.
jest.mock('@/contexts/shifts/useShiftActions', () => ({ useShiftActions: () => ({}) }));

const renderCard = (shift: Shift) =>
  renderInApp(
    <CardSheets>
      <CurrentShiftCard shift={shift} loading={false} onPress={() => {}} />
    </CardSheets>,
  );

test('the check-in is offered as soon as it is time, without news from the server', async () => {
  // The fake timers also hold `Date.now()`, so the clock moves only by `advanceTimersByTime`.
  jest.useFakeTimers();
  const inMinutes = (minutes: number) => new Date(Date.now() + minutes * MINUTE).toISOString();
  // The start is 17 minutes away at first and 14 after the advance, so the check-in has to open
  // somewhere between the two.
  const times = { startDate: inMinutes(17), endDate: inMinutes(500) };
  const shift = { shiftId: '1', eventName: 'Tip-Off', status: 'not_checked_in', ...times } as Shift;
  await renderCard(shift);
  expect(screen.queryByRole('button', { name: 'Check In' })).toBeNull();
  act(() => jest.advanceTimersByTime(3 * MINUTE));
  screen.getByRole('button', { name: 'Check In' });
});

test('a phone whose clock is hours ahead calls nobody late', async () => {
  const inMinutes = (minutes: number) => new Date(Date.now() + minutes * MINUTE).toISOString();
  const times = { startDate: inMinutes(60), endDate: inMinutes(500) };
  const shift = { shiftId: '1', eventName: 'Tip-Off', status: 'not_checked_in', ...times } as Shift;
  phoneClock.change({ minutesAhead: 180 });
  await renderCard(shift);
  screen.getByText('Not Checked In');
  expect(screen.queryByText(/^Late/)).toBeNull();
  // The offset lives outside the rendered tree and would stay for later tests. The card is still
  // mounted here, hence `act`.
  act(() => phoneClock.change({ minutesAhead: 0 }));
});
