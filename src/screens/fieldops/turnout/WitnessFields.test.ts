/*
 * Checks both age tests for a witness's signature: a recent one passes through unchanged, and an
 * old one gives null or throws.
 */
import { signedNow, stillThere } from './WitnessFields';

test('no kit goes out on last night’s signature, from a draft or from a phone that lay aside', () => {
  const MINUTE = 60 * 1000;
  // A negative number lies ahead: seen(-60) is an hour from now.
  const seen = (minutesAgo: number) => ({
    id: 'owen',
    name: 'Owen Reid',
    signature: 'M1,1 L9,9',
    seenAt: Date.now() - minutesAgo * MINUTE,
  });
  const now = seen(5);
  // toBe compares identity, so the same object must come back, not a copy.
  expect(stillThere(now)).toBe(now);
  expect(signedNow(now)).toBe(now);
  expect(stillThere(seen(60))).toBeNull();
  expect(() => signedNow(seen(60))).toThrow('show their ID again');
  // The phone's clock was ahead when the witness showed their ID.
  expect(stillThere(seen(-60))).toBeNull();
});
