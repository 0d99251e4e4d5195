import { createStore } from '../lib/state/store';

import { readStoredJson, storeJson } from './storedJson';

const MINUTE_MS = 60_000;
/** A clock that is off by no more than this misleads nobody. */
const TOLERATED_MINUTES = 5;

/** How many minutes this phone's clock is ahead of the server's; less than zero when it is behind, zero when it is right. */
export const phoneClock = createStore({ minutesAhead: 0 });

/**
 * The time by the server's clock, as far as the phone knows it. Use it for decisions and records: the phone's own clock may
 * be wrong.
 */
export const serverTime = () => Date.now() - phoneClock.current().minutesAhead * MINUTE_MS;
export const serverNow = () => new Date(serverTime()).toISOString();

const KEPT_AS = 'sentrova_phone_clock';
let isCompared = false;

/** An app that starts without a network uses the last known difference, unless the phone's clock was set back since. */
export async function recallClock(): Promise<void> {
  const last = await readStoredJson<{ minutesAhead: number; at: number }>(KEPT_AS);
  if (last && !isCompared && last.at <= Date.now()) phoneClock.change({ minutesAhead: last.minutesAhead });
}

/** Compares the phone's clock with the time in a server's answer. An answer from a cache is too old for that. */
export function compareClocks({ headers }: Response): void {
  const madeAt = Date.parse(headers.get('date') ?? '');
  if (Number.isNaN(madeAt) || headers.has('age')) return;
  const ahead = Math.round((Date.now() - madeAt) / MINUTE_MS);
  const minutesAhead = Math.abs(ahead) > TOLERATED_MINUTES ? ahead : 0;
  if (isCompared && minutesAhead === phoneClock.current().minutesAhead) return;
  isCompared = true;
  phoneClock.change({ minutesAhead });
  void storeJson(KEPT_AS, { minutesAhead, at: Date.now() });
}
