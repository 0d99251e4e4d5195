import { createQueue } from '../../lib/state/createQueue';

/** Whatever gives this phone another session does it alone: a late answer would take the place of somebody else's. */
export const changeSession = createQueue();
