/** @jest-environment ./src/testing/withBackend.ts */
import { AppState } from 'react-native';

import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { GRACE } from '@/testing/people';

import { watchRollovers } from './rolloverPrompts';

const mockNavigation = {
  route: null as string | null,
  params: {} as Record<string, string>,
  listeners: [] as (() => void)[],
  isReady: () => mockNavigation.route !== null,
  getCurrentRoute: () => ({ name: mockNavigation.route, params: mockNavigation.params }),
  getRootState: () => ({ routeNames: ['Main', 'ShiftRolloverConfirm'] }),
  addListener(_event: string, listener: () => void) {
    this.listeners.push(listener);
    return () => {};
  },
  navigate: jest.fn((name: string, params: Record<string, string>) => goTo(name, params)),
};
jest.mock('@/services/navigation', () => ({
  get navigationRef() {
    return mockNavigation;
  },
}));

function goTo(route: string, params = {}): void {
  Object.assign(mockNavigation, { route, params });
  mockNavigation.listeners.forEach((listener) => listener());
}

const service = backend.serviceClient();
const refresh = jest.fn(async () => {});
const asking = { refreshShifts: refresh, mayAskOver: (route: string) => route !== 'AddVital' };
const asked = () => mockNavigation.navigate.mock.calls.map(([, params]) => params);
let stop: () => void;

beforeAll(() => signIn('grace@sentrova.test'));
beforeEach(async () => {
  jest.clearAllMocks();
  Object.assign(mockNavigation, { route: null, listeners: [] });
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
});
afterEach(() => stop());

/** A shift that ends in so many hours, and the one before it, where a call kept her a little longer. */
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
  stop = watchRollovers(GRACE, asking);
  await pause(300);
  goTo('AddVital');
  await pause(100);
  expect(asked()).toEqual([]);

  goTo('DashboardTab');
  await until(() => asked().length > 0);
  expect(asked()).toEqual([
    expect.objectContaining({ rolloverId: expect.any(String), prevShiftId: 'first', nextShiftId: 'second' }),
  ]);
  const { prevEnd, nextStart } = asked()[0]!;
  expect([prevEnd!, nextStart!].map(Date.parse)).toEqual([wentOverAt, wentOverAt]);
  expect(refresh).toHaveBeenCalledTimes(1);
  goTo('DashboardTab');
  await pause(100);
  expect(asked()).toHaveLength(1);
});

test('whoever hasn’t answered by the end of the shift is asked still', async () => {
  await rollOver(0);
  goTo('DashboardTab');
  stop = watchRollovers(GRACE, asking);
  await until(() => asked().length > 0);
});

test('one that arises meanwhile is asked about at once', async () => {
  goTo('DashboardTab');
  stop = watchRollovers(GRACE, asking);
  // The feed opens in its own time.
  while (asked().length === 0) {
    await rollOver(8);
    await pause(300);
  }
  expect(asked()).toHaveLength(1);
});

test('whoever goes back is asked again on their return, and about another one at once', async () => {
  const returned = jest.spyOn(AppState, 'addEventListener');
  await rollOver(8);
  goTo('DashboardTab');
  stop = watchRollovers(GRACE, asking);
  const comeBack = () => returned.mock.calls.forEach(([, listener]) => listener('active'));
  await until(() => asked().length === 1);
  goTo('DashboardTab');
  await pause(100);
  expect(asked()).toHaveLength(1);
  comeBack();
  await until(() => asked().length === 2);

  await rollOver(8);
  comeBack();
  await pause(300);
  expect(asked()).toHaveLength(2);
  goTo('DashboardTab');
  await until(() => asked().length === 3);
  const [, second, third] = asked().map(({ rolloverId }) => rolloverId);
  expect(third).not.toBe(second);
});

test.each([
  ['a check-in that was taken back', { clock_in: null }],
  ['one that has ended', { clock_out: inHours(0) }],
])('nobody is asked about %s', async (_, clock) => {
  await rollOver(8, clock);
  goTo('DashboardTab');
  stop = watchRollovers(GRACE, asking);
  await pause(300);
  expect(asked()).toEqual([]);
});
