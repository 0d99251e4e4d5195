import { act, fireEvent, screen } from '@testing-library/react-native';
import { ScrollView } from 'react-native';

import { renderInApp } from '@/testing/render';

import { Wheel } from './Wheel';

const ENTRY_HEIGHT = 48;
const REST_MS = 150;

afterEach(() => {
  jest.useRealTimers();
  jest.restoreAllMocks();
});

test('a typed day stays, also where a phone turns the wheel before it has drawn the last days', async () => {
  const scrollTo = jest.spyOn(ScrollView.prototype, 'scrollTo').mockImplementation();
  const onChoose = jest.fn();
  const days = (count: number, chosen: number) => {
    const entries = Array.from({ length: count }, (_, index) => String(index + 1));
    return <Wheel label="Day" entries={entries} chosen={chosen - 1} onChoose={onChoose} />;
  };
  const { rerender } = await renderInApp(days(28, 10));
  const turnedTo = (day: number) =>
    fireEvent.scroll(screen.getByRole('button', { name: 'Day 1' }).parent!, {
      nativeEvent: { contentOffset: { y: (day - 1) * ENTRY_HEIGHT } },
    });
  jest.useFakeTimers();
  rerender(days(31, 31));
  turnedTo(28);
  expect(onChoose).not.toHaveBeenCalled();
  scrollTo.mockClear();
  act(() => jest.advanceTimersByTime(REST_MS));
  expect(scrollTo).toHaveBeenCalledWith({ y: 30 * ENTRY_HEIGHT, animated: false });

  // A wheel that stood there already doesn't move, and reports the next turn.
  rerender(days(31, 30));
  act(() => jest.advanceTimersByTime(REST_MS));
  turnedTo(12);
  expect(onChoose).toHaveBeenLastCalledWith(11);
});
