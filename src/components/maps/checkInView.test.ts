import { viewOfBoth } from './checkInView';

const GATE = { lat: 40, lng: -74 };

test.each([
  [null, GATE, 0.005, 0.005],
  [GATE, GATE, 0.005, 0.005],
  [{ lat: 40.01, lng: -73.998 }, { lat: 40.005, lng: -73.999 }, 0.03, 0.006],
])('a check-out at %j', (checkOut, center, latSpan, lngSpan) => {
  const view = viewOfBoth(GATE, checkOut);
  expect(view.center.lat).toBeCloseTo(center.lat);
  expect(view.center.lng).toBeCloseTo(center.lng);
  expect(view.latSpan).toBeCloseTo(latSpan);
  expect(view.lngSpan).toBeCloseTo(lngSpan);
});
