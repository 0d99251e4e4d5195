/*
 * Checks how a change shown before it is saved mixes with answers that arrive meanwhile. The tests
 * seed the shared query cache, start showAtOnce with a change and a sending function, and compare
 * what the cache then holds. The cache is emptied after each test, since two of them use the same
 * read name.
 */
import { forgetReads, queries } from '@/services/data/reads';

import { showAtOnce } from './showAtOnce';

afterEach(forgetReads);

test('an order that is on its way stays while somebody else’s change is read', async () => {
  const read = { name: ['steps'] as const, load: async () => ['B', 'A', 'C'] };
  queries.setQueryData(read.name, ['B', 'A']);
  const shown = () => queries.getQueryData(read.name);
  const sort = (steps: string[]) => [...steps].sort();
  await showAtOnce(
    read,
    sort,
    async () => {
      // An answer that arrives during sending has the change applied to it: B, A, C is shown as A,
      // B, C.
      await queries.fetchQuery({ queryKey: read.name, queryFn: read.load });
      expect(shown()).toEqual(['A', 'B', 'C']);
    },
    { again: true },
  );
  // Once sending has ended, the change no longer applies, and the same answer appears in its own
  // order.
  await queries.fetchQuery({ queryKey: read.name, queryFn: read.load });
  expect(shown()).toEqual(['B', 'A', 'C']);
});

test('a refused order goes back to what was read last, also without another answer', async () => {
  const name = ['steps'] as const;
  queries.setQueryData(name, ['B', 'A']);
  const refused = showAtOnce(
    { name, load: async () => [] as string[] },
    (steps) => [...steps].sort(),
    async () => {
      // This answer replaces B, A while the change is pending, so the refusal must lead back to B,
      // A, C and not to the list from the start.
      await queries.fetchQuery({ queryKey: name, queryFn: async () => ['B', 'A', 'C'] });
      throw new Error('refused');
    },
    { again: true },
  );
  await expect(refused).rejects.toThrow('refused');
  expect(queries.getQueryData(name)).toEqual(['B', 'A', 'C']);
});

test('of two changes under way each goes back by itself, in whichever order they end', async () => {
  const read = { name: ['steps'] as const, load: async () => [] as string[] };
  queries.setQueryData(read.name, ['A']);
  const shown = () => queries.getQueryData(read.name);
  const add = (step: string) => {
    let end = (_failure?: Error) => {};
    // The promise runs this function at once, so end already holds the real resolver when add
    // returns.
    const sent = new Promise<void>((resolve, reject) => {
      end = (failure) => (failure ? reject(failure) : resolve());
    });
    const ended = showAtOnce(
      read,
      (steps) => [...steps, step],
      () => sent,
    ).catch(() => {});
    return (failure?: Error) => {
      end(failure);
      return ended;
    };
  };
  const [endB, endC, endD] = [add('B'), add('C'), add('D')];
  expect(shown()).toEqual(['A', 'B', 'C', 'D']);
  await endB(new Error('refused'));
  expect(shown()).toEqual(['A', 'C', 'D']);
  await endD();
  // D was added on top of C and has been saved, so refusing C must take out C alone and leave A,
  // D.
  await endC(new Error('refused'));
  expect(shown()).toEqual(['A', 'D']);
});
