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

test('whoever looks at the way to a post, and no longer, is still followed by dispatch', async () => {
  Object.assign(globalThis, { navigator: { geolocation } });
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
