import { QueryObserver } from '@tanstack/react-query';
import { waitFor } from '@testing-library/react-native';

import { changed, queries } from './reads';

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
