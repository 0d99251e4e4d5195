import { setTimeout } from 'node:timers/promises';

const PATIENCE_MS = 30_000;

/** Waits until `find` returns something. If that takes too long, fails with the message that `complain` returns. */
export async function until<Found>(
  find: () => Found | Promise<Found>,
  complain: () => string,
): Promise<NonNullable<Found>> {
  const end = Date.now() + PATIENCE_MS;
  for (;;) {
    const found = await find();
    if (found) return found;
    if (Date.now() > end) throw new Error(complain());
    await setTimeout(50);
  }
}
