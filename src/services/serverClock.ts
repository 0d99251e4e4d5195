import { createStore } from '../lib/state/store';

const MINUTE_MS = 60_000;
/** Below this nothing that the app shows or allows is misleading. */
const TOLERATED_MINUTES = 5;

/** How many minutes this phone's clock is ahead of the server's; less than zero when it is behind, zero when it is right. */
export const phoneClock = createStore({ minutesAhead: 0 });

/** Every answer says when it was made, unless it comes from a cache. */
export function compareClocks({ headers }: Response): void {
  const madeAt = Date.parse(headers.get('date') ?? '');
  if (Number.isNaN(madeAt) || headers.has('age')) return;
  const ahead = Math.round((Date.now() - madeAt) / MINUTE_MS);
  const minutesAhead = Math.abs(ahead) > TOLERATED_MINUTES ? ahead : 0;
  if (minutesAhead !== phoneClock.current().minutesAhead) phoneClock.change({ minutesAhead });
}
