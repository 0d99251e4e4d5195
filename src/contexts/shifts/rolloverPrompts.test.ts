/** @jest-environment ./src/testing/withBackend.ts */
import { renderHook } from '@testing-library/react-native';
import { AppState } from 'react-native';

import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { GRACE } from '@/testing/people';

import { useOpenLayer } from '../shell/openLayers';
import { watchRollovers } from './rolloverPrompts';

interface OpenRoute {
  name: string;
  params?: Record<string, string>;
}

const mockNavigation = {
  routes: [] as OpenRoute[],
  listeners: [] as (() => void)[],
  isReady: () => mockNavigation.routes.length > 0,
  getRootState: () => ({ routes: mockNavigation.routes }),
  addListener(_event: string, listener: () => void) {
    this.listeners.push(listener);
    return () => {};
  },
  navigate: jest.fn((name: string, params: Record<string, string>): void => open(name, params)),
};
jest.mock('@/services/navigation', () => ({
  get navigationRef() {
    return mockNavigation;
  },
}));

function show(routes: OpenRoute[]): void {
  Object.assign(mockNavigation, { routes });
  mockNavigation.listeners.forEach((listener) => listener());
}
const open = (name: string, params = {}) => show([...mockNavigation.routes, { name, params }]);
const showTabs = () => show([{ name: 'Main' }]);

const service = backend.serviceClient();
const refresh = jest.fn(async () => {});
const asked = () => mockNavigation.navigate.mock.calls.map(([, params]) => params);
let stop: () => void;

beforeAll(() => signIn('grace@sentrova.test'));
beforeEach(async () => {
  jest.clearAllMocks();
  Object.assign(mockNavigation, { routes: [], listeners: [] });
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
});
afterEach(() => stop());

/** Creates a shift that ends in so many hours, and the one before it, in which a call kept Grace a little longer. */
async function rollOver(endsIn: number, clock: object = {}): Promise<string> {
  const shift = { provider: GRACE, status: 'Assigned' };
  const wentOverAt = inHours(-0.05);
  const boundary = inHours(-0.1);
  const { data: grace } = await service.from('users').select('id').eq('first_name', 'Grace').single();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service
    .from('shifts')
    .insert([
      { ...shift, bubble_id: 'first', shift_start_date: inHours(-8), shift_end_date: boundary },
      {
        ...shift,
        bubble_id: 'second',
        shift_start_date: boundary,
        shift_end_date: inHours(endsIn),
        clock_in: wentOverAt,
        ...clock,
      },
    ])
    .throwOnError();
  await service
    .from('shift_rollover_pending')
    .insert({ user_id: grace!.id, prev_shift_id: 'first', next_shift_id: 'second', boundary_at: wentOverAt })
    .throwOnError();
  return wentOverAt;
}

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));
async function until(isSo: () => boolean): Promise<void> {
  while (!isSo()) await pause(10);
}

test('a rollover from before the start is asked about once the screens are there and no chart is open', async () => {
  const wentOverAt = Date.parse(await rollOver(8));
  stop = watchRollovers(GRACE, refresh);
  await pause(300);
  show([{ name: 'Main' }, { name: 'ChartDetail' }, { name: 'DosagePicker' }]);
  await pause(400);
  expect(asked()).toEqual([]);

  // Providers who are about to go home check out on this page.
  show([{ name: 'Main' }, { name: 'EventPage' }]);
  await until(() => asked().length > 0);
  expect(asked()).toEqual([
    expect.objectContaining({ rolloverId: expect.any(String), prevShiftId: 'first', nextShiftId: 'second' }),
  ]);
  const { prevEnd, nextStart } = asked()[0]!;
  expect([prevEnd!, nextStart!].map(Date.parse)).toEqual([wentOverAt, wentOverAt]);
  expect(refresh).toHaveBeenCalledTimes(1);
  showTabs();
  await pause(100);
  expect(asked()).toHaveLength(1);
});

test('whoever hasn’t answered by the end of the shift is asked still', async () => {
  await rollOver(0);
  showTabs();
  stop = watchRollovers(GRACE, refresh);
  await until(() => asked().length > 0);
});

test('one that arises meanwhile is asked about at once', async () => {
  showTabs();
  stop = watchRollovers(GRACE, refresh);
  // Nobody knows when the live connection is open, so this tries until it is.
  while (asked().length === 0) {
    await rollOver(8);
    await pause(300);
  }
  expect(asked()).toHaveLength(1);
});

test('whoever goes back is asked again on their return, and about another one at once', async () => {
  const returned = jest.spyOn(AppState, 'addEventListener');
  await rollOver(8);
  showTabs();
  stop = watchRollovers(GRACE, refresh);
  const comeBack = () => returned.mock.calls.forEach(([, listener]) => listener('active'));
  await until(() => asked().length === 1);
  showTabs();
  // When the connection is back, everything is read again.
  await backend.fault({ kind: 'cut' });
  await pause(4_000);
  expect(asked()).toHaveLength(1);
  comeBack();
  await until(() => asked().length === 2);

  await rollOver(8);
  comeBack();
  await pause(300);
  expect(asked()).toHaveLength(2);
  showTabs();
  await until(() => asked().length === 3);
  const [, second, third] = asked().map(({ rolloverId }) => rolloverId);
  expect(third).not.toBe(second);
});

test('the question waits until a sheet has closed, and the form that is opened from it', async () => {
  const layer = renderHook(useOpenLayer, { initialProps: true });
  await rollOver(8);
  showTabs();
  stop = watchRollovers(GRACE, refresh);
  await pause(600);
  layer.rerender(false);
  await pause(300);
  layer.rerender(true);
  await pause(1_500);
  expect(asked()).toEqual([]);
  layer.unmount();
  await until(() => asked().length === 1);
});

test.each([
  [
    'answered elsewhere',
    () =>
      service.from('shift_rollover_pending').update({ status: 'confirmed' }).eq('next_shift_id', 'second'),
  ],
  [
    'opened by its notification',
    async () => {
      const { data } = await service
        .from('shift_rollover_pending')
        .select()
        .eq('status', 'awaiting_confirm')
        .single()
        .throwOnError();
      open('ShiftRolloverConfirm', { rolloverId: data.id });
      await pause(1_200);
    },
  ],
])('a question that waits for the end of a chart doesn’t come once it was %s', async (_, end) => {
  await rollOver(8);
  show([{ name: 'Main' }, { name: 'ChartDetail' }]);
  stop = watchRollovers(GRACE, refresh);
  await pause(600);
  await end();
  showTabs();
  await pause(1_800);
  expect(asked()).toEqual([]);
});

test.each([
  ['a check-in that was taken back', { clock_in: null }],
  ['one that has ended', { clock_out: inHours(0) }],
])('nobody is asked about %s', async (_, clock) => {
  await rollOver(8, clock);
  showTabs();
  stop = watchRollovers(GRACE, refresh);
  await pause(600);
  expect(asked()).toEqual([]);
});
