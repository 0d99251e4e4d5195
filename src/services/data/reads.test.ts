import { QueryObserver } from '@tanstack/react-query';
import { waitFor } from '@testing-library/react-native';

import { changed, hasNothingToShow, queries } from './reads';

afterEach(() => queries.clear());

test('a change during the first load is loaded after it', async () => {
  let stored = 'before';
  const answers: (() => void)[] = [];
  const load = () => {
    const seen = stored;
    return new Promise<string>((answer) => answers.push(() => answer(seen)));
  };
  const shown = new QueryObserver(queries, { queryKey: ['things', 'mine'], queryFn: load });
  const stop = shown.subscribe(() => {});

  stored = 'after';
  changed('things');
  answers.shift()!();
  await waitFor(() => expect(answers).toHaveLength(1));
  answers.shift()!();
  await waitFor(() => expect(shown.getCurrentResult().data).toBe('after'));
  stop();
});

test('an empty screen fills soon after the server answers again, and tells of the failure until then', async () => {
  jest.useFakeTimers();
  let answer = () => Promise.reject<string>(new Error('down'));
  const shown = new QueryObserver(queries, { queryKey: ['things'], queryFn: () => answer() });
  const stop = shown.subscribe(() => {});
  await jest.advanceTimersByTimeAsync(0);

  let arrives!: (thing: string) => void;
  answer = () => new Promise((resolve) => (arrives = resolve));
  await jest.advanceTimersByTimeAsync(5_000);
  expect(hasNothingToShow(shown.getCurrentResult())).toBe(true);
  arrives('a thing');
  await jest.advanceTimersByTimeAsync(0);
  expect(hasNothingToShow(shown.getCurrentResult())).toBe(false);
  stop();
  jest.useRealTimers();
});
