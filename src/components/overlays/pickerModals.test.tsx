/*
 * Drives the date and time pickers as a user would, by labels and scroll events, and compares what
 * `onSelect` receives with the value they started from. What is chosen stays inside the picker
 * until Confirm hands it over; closing in another way drops it. The mocks are shared by all tests
 * and cleared before each.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';

import { formatDateTime24Full, formatTimeWithSeconds24 } from '@/lib/time/time24';
import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';

import { CalendarPickerModal } from './CalendarPickerModal';
import { TimePickerModal } from './TimePickerModal';

const onSelect = jest.fn();
const onClose = jest.fn();
const form = { visible: true, onSelect, onClose };

// The time tests read the first recorded call, which would otherwise belong to an earlier row of
// the table.
beforeEach(() => jest.clearAllMocks());

test('another day keeps the time, and turning the months picks nothing', async () => {
  await renderInApp(<CalendarPickerModal {...form} selectedDate={new Date(2026, 0, 5, 18, 45, 30)} />);
  press('31 January 2026');
  press('Previous month');
  screen.getByText('December 2025');
  press('Next month');
  press('Next month');
  screen.getByText('February 2026');
  // February is in view, but the choice is still 31 January: it isn't moved to the visible month
  // or shortened to its length.
  press('Confirm');
  expect(onSelect).toHaveBeenCalledWith(new Date(2026, 0, 31, 18, 45, 30));
  expect(onClose).toHaveBeenCalledTimes(1);
});

test('a birthday long ago is a few taps away', async () => {
  await renderInApp(<CalendarPickerModal {...form} selectedDate={new Date(2026, 0, 31)} />);
  for (const name of ['January 2026', 'Earlier years', 'Earlier years', '1985', 'Feb', '28 February 1985'])
    press(name);
  press('Confirm');
  expect(onSelect).toHaveBeenCalledWith(new Date(1985, 1, 28));
});

// The untouched parts stay as they were. In the second row, 23:59 with Hour 00 becomes 00:59
// although 59 is no multiple of 15, and the day remains March 5. The third row shows that a step
// of 0 still offers minute 45.
test.each([
  [[10, 53, 9], undefined, [], '10:53:09'],
  [[23, 59, 0], 15, ['Hour 00'], '00:59:00'],
  [[10, 7, 0], 0, ['Hour 23', 'Minute 45'], '23:45:00'],
  [[21, 15, 0], 1, ['Minute 20'], '21:20:00'],
])(
  'the time %p in steps of %p minutes, with %p tapped, becomes %s',
  async (time, minuteStep, taps, expected) => {
    const selectedTime = new Date(2026, 2, 5, ...time);
    await renderInApp(<TimePickerModal {...form} selectedTime={selectedTime} minuteStep={minuteStep} />);
    taps.forEach(press);
    screen.getByText(expected.slice(0, 5));
    press('Confirm');
    const picked = onSelect.mock.calls[0][0];
    expect(formatDateTime24Full(picked)).toBe(`Thu, Mar 5, ${expected.slice(0, 5)}`);
    expect(formatTimeWithSeconds24(picked)).toBe(expected);
  },
);

test('a turned wheel chooses what stands in its middle', async () => {
  await renderInApp(<TimePickerModal {...form} selectedTime={new Date(2026, 2, 5, 10, 0)} />);
  const wheel = screen.getByRole('button', { name: 'Hour 10' }).parent!;
  // The offset is 644, or about 13.4 rows of 48, so the nearest hour is 13.
  fireEvent.scroll(wheel, { nativeEvent: { contentOffset: { y: 48 * 13 + 20 } } });
  screen.getByText('13:00');
  // A wheel that is turned past its end springs back.
  fireEvent.scroll(wheel, { nativeEvent: { contentOffset: { y: 48 * 25 } } });
  // Row 25 lies past the last hour, and the choice is held at 23 instead of running on to 01.
  screen.getByText('23:00');
});

test('a tapped time stays, also where a busy phone lets the wheel pause on its way', async () => {
  await renderInApp(<TimePickerModal {...form} selectedTime={new Date(2026, 2, 5, 10, 0)} />);
  const wheel = screen.getByRole('button', { name: 'Hour 10' }).parent!;
  press('Hour 14');
  jest.useFakeTimers();
  // The wheel is at hour 12 on its way from 10 to 14. Resting there for a second must not replace
  // the tapped hour.
  fireEvent.scroll(wheel, { nativeEvent: { contentOffset: { y: 48 * 12 } } });
  act(() => jest.advanceTimersByTime(1000));
  jest.useRealTimers();
  screen.getByText('14:00');
});

test('who is choosing keeps what they chose while the present time goes on', async () => {
  const picker = (minute: number) => (
    <TimePickerModal {...form} minuteStep={1} selectedTime={new Date(2026, 2, 5, 10, minute)} />
  );
  const { rerender } = await renderInApp(picker(0));
  press('Hour 14');
  // The caller's time moves on to 10:01 while the picker is open, which must not overwrite the
  // hour just tapped.
  rerender(picker(1));
  screen.getByText('14:00');
});

// Both ways out are tried after another hour was tapped, so that there is a choice to lose.
test.each([
  ['the cross', () => press('Close')],
  ['a tap beside the card', () => fireEvent(screen.getByTestId('dimmed-layer'), 'responderRelease')],
])('%s changes nothing', async (_, leave) => {
  await renderInApp(<TimePickerModal {...form} selectedTime={new Date(2026, 2, 5, 10, 0)} />);
  press('Hour 12');
  leave();
  expect(onClose).toHaveBeenCalledTimes(1);
  expect(onSelect).not.toHaveBeenCalled();
});
