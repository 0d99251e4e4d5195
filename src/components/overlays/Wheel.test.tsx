import { act, fireEvent, screen } from '@testing-library/react-native';
import { useLayoutEffect, useState } from 'react';
import { ScrollView } from 'react-native';

import { renderInApp } from '@/testing/render';

import { Wheel } from './Wheel';

const ENTRY_HEIGHT = 48;
const REST_MS = 150;

const at = (index: number) => ({ nativeEvent: { contentOffset: { y: index * ENTRY_HEIGHT } } });
const turnTo = (index: number) => fireEvent.scroll(screen.getAllByRole('button')[0]!.parent!, at(index));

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
  jest.useFakeTimers();
  rerender(days(31, 31));
  turnTo(27);
  expect(onChoose).not.toHaveBeenCalled();
  scrollTo.mockClear();
  act(() => jest.advanceTimersByTime(REST_MS));
  expect(scrollTo).toHaveBeenCalledWith({ y: 30 * ENTRY_HEIGHT, animated: false });

  // A wheel that stood there already doesn't move, and reports the next turn.
  rerender(days(31, 30));
  act(() => jest.advanceTimersByTime(REST_MS));
  turnTo(11);
  expect(onChoose).toHaveBeenLastCalledWith(11);
});

test('a flicked wheel turns on where a busy phone reports the next entry just after it has drawn the last', async () => {
  const scrollTo = jest.spyOn(ScrollView.prototype, 'scrollTo').mockImplementation();
  const minutes = Array.from({ length: 60 }, (_, minute) => String(minute));
  function Minutes() {
    const [minute, setMinute] = useState(33);
    useLayoutEffect(() => {
      if (minute === 20) screen.UNSAFE_getByType(ScrollView).props.onScroll(at(7));
    }, [minute]);
    return <Wheel label="Minute" entries={minutes} chosen={minute} onChoose={setMinute} />;
  }
  await renderInApp(<Minutes />);
  scrollTo.mockClear();
  turnTo(20);
  expect(scrollTo).not.toHaveBeenCalled();
  turnTo(5);
  screen.getByRole('button', { name: 'Minute 5', selected: true });
});
