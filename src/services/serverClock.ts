import { createStore } from '../lib/state/store';

const MINUTE_MS = 60_000;
/** Below this nothing that the app shows or allows is misleading. */
const TOLERATED_MINUTES = 5;

/** How many minutes this phone's clock is ahead of the server's; less than zero when it is behind, zero when it is right. */
export const phoneClock = createStore({ minutesAhead: 0 });

/** The time by the server's clock, as far as the phone knows it: what is written down must not follow a wrong one. */
export const serverNow = () =>
  new Date(Date.now() - phoneClock.current().minutesAhead * MINUTE_MS).toISOString();

/** Every answer says when it was made, unless it comes from a cache. */
export function compareClocks({ headers }: Response): void {
  const madeAt = Date.parse(headers.get('date') ?? '');
  if (Number.isNaN(madeAt) || headers.has('age')) return;
  const ahead = Math.round((Date.now() - madeAt) / MINUTE_MS);
  const minutesAhead = Math.abs(ahead) > TOLERATED_MINUTES ? ahead : 0;
  if (minutesAhead !== phoneClock.current().minutesAhead) phoneClock.change({ minutesAhead });
}
