import { AppState } from 'react-native';

import { findPosition } from './findPosition.web';
import { followPosition } from './followPosition.web';
import { startUpdates, stopUpdates } from './positionUpdates.web';
import { setFixHandler } from './fixHandler';

/** The position watches of a browser, which numbers them from one. */
const watches = new Map<number, PositionCallback>();
let begun = 0;
const geolocation = {
  watchPosition: (tell: PositionCallback) => watches.set(++begun, tell) && begun,
  clearWatch: (id: number) => void watches.delete(id),
};
const moveTo = (latitude: number) =>
  watches.forEach((tell) =>
    tell({ coords: { latitude, longitude: -74 }, timestamp: latitude * 100_000 } as GeolocationPosition),
  );

beforeEach(
  () => void Object.assign(globalThis, { navigator: { geolocation, vendor: 'Apple Computer, Inc.' } }),
);

test('whoever looks at the way to a post, and no longer, is still followed by dispatch', async () => {
  const [dispatch, screen] = [jest.fn(), jest.fn()];
  setFixHandler(dispatch);
  await startUpdates('idle');
  const leave = followPosition(screen);
  moveTo(40);
  expect(screen.mock.calls).toEqual([[{ lat: 40, lng: -74 }]]);
  leave();
  moveTo(41);
  expect(dispatch).toHaveBeenCalledTimes(2);
  expect(screen).toHaveBeenCalledTimes(1);
  await stopUpdates();
  expect(watches.size).toBe(0);
});

test('in Safari the followed position holds if there is no new one, but not from before the page was hidden', async () => {
  jest.useFakeTimers();
  const navigator = { geolocation: { getCurrentPosition() {} } };
  const frame = { contentWindow: { navigator }, remove() {} };
  Object.assign(globalThis, { document: { createElement: () => frame, body: { append() {} } } });
  const find = async (seconds: number) => {
    const found = jest.fn();
    void findPosition({}).then(({ coords }) => found(coords.latitude));
    await jest.advanceTimersByTimeAsync(seconds * 1000);
    return found.mock.lastCall?.[0];
  };
  const leave = followPosition(() => {});
  moveTo(40);
  expect([await find(2.9), await find(3)]).toEqual([undefined, 40]);
  jest.mocked(AppState.addEventListener).mock.calls.forEach(([, tell]) => tell('active'));
  expect(await find(60)).toBeUndefined();
  moveTo(41);
  expect(await find(3)).toBe(41);
  leave();
  expect(await find(60)).toBeUndefined();
  jest.useRealTimers();
});
