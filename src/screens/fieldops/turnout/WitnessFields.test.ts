import { stillThere } from './WitnessFields';

test('a draft from last night doesn’t give a kit out on last night’s signature', () => {
  const MINUTE = 60 * 1000;
  const seen = (minutesAgo: number) => ({
    id: 'owen',
    name: 'Owen Reid',
    signature: 'M1,1 L9,9',
    seenAt: Date.now() - minutesAgo * MINUTE,
  });
  const now = seen(5);
  expect(stillThere(now)).toBe(now);
  expect(stillThere(seen(60))).toBeNull();
  // The phone's clock was ahead then.
  expect(stillThere(seen(-60))).toBeNull();
});
