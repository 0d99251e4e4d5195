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
      await queries.fetchQuery({ queryKey: read.name, queryFn: read.load });
      expect(shown()).toEqual(['A', 'B', 'C']);
    },
    { again: true },
  );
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
    const sent = Promise.withResolvers<void>();
    const ended = showAtOnce(
      read,
      (steps) => [...steps, step],
      () => sent.promise,
    ).catch(() => {});
    return { ...sent, ended };
  };
  const [b, c, d] = ['B', 'C', 'D'].map(add) as [ReturnType<typeof add>, ...ReturnType<typeof add>[]];
  expect(shown()).toEqual(['A', 'B', 'C', 'D']);
  b.reject(new Error('refused'));
  await b.ended;
  expect(shown()).toEqual(['A', 'C', 'D']);
  d!.resolve();
  await d!.ended;
  c!.reject(new Error('refused'));
  await c!.ended;
  expect(shown()).toEqual(['A', 'D']);
});
