import type { LiveChange } from './live';
import { liveStore } from './liveStore';
import { queries } from './reads';

afterEach(() => queries.clear());

/** A store with a list of numbers. The test decides when each load answers. */
function makeStore(merge?: (data: number[], change: LiveChange) => number[] | null) {
  const answers: ((data: number[]) => void)[] = [];
  const store = liveStore<number[]>({
    name: ['numbers'],
    feeds: [{ table: 'numbers' }],
    load: () => new Promise((resolve) => answers.push(resolve)),
    merge,
  });
  const load = () => queries.fetchQuery({ queryKey: store.name, queryFn: store.load });
  async function loadWith(data: number[], meanwhile = () => {}) {
    const loading = load();
    await Promise.resolve();
    meanwhile();
    answers.shift()!(data);
    await loading;
  }
  return { ...store, loadWith };
}

const inserted = (id: number): LiveChange => ({ table: 'numbers', event: 'INSERT', row: { id }, old: {} });
const withNumber = (id: number) => (data: number[]) => (data.includes(id) ? data : [...data, id]);
const without = (id: number) => (data: number[]) => data.filter((one) => one !== id);

test('an answer from before a change does not undo it, also not the first one', async () => {
  const store = makeStore((data, { row }) => withNumber(row!.id as number)(data));
  await store.loadWith([1], () => store.take!(inserted(2)));
  expect(store.current()).toEqual([1, 2]);
  await store.loadWith([1, 2], () => store.change(without(1)));
  expect(store.current()).toEqual([2]);
});

test('a change that only a load can tell asks for one', async () => {
  const store = makeStore(() => null);
  await store.loadWith([1]);
  expect(store.take!(inserted(2))).toBe(false);
  expect(store.current()).toEqual([1]);
});

test('a change does not hide that the last load failed', async () => {
  const store = makeStore();
  await store.loadWith([1]);
  const failing = queries.fetchQuery({
    queryKey: store.name,
    queryFn: () => Promise.reject(new Error('down')),
  });
  await expect(failing).rejects.toThrow('down');
  store.change(withNumber(2));
  expect(store.current()).toEqual([1, 2]);
  expect(queries.getQueryState(store.name)!.status).toBe('error');
});

test('what is being written stays through a load begun meanwhile, and goes when the server refuses', async () => {
  const store = makeStore();
  await store.loadWith([1]);
  let refuse!: (error: Error) => void;
  const writing = store.changeAtOnce(
    withNumber(2),
    without(2),
    () => new Promise((_, reject) => (refuse = reject)),
  );
  await store.loadWith([1]);
  expect(store.current()).toEqual([1, 2]);
  refuse(new Error('No'));
  await expect(writing).rejects.toThrow('No');
  expect(store.current()).toEqual([1]);
});
