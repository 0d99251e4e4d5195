import { createQueue } from '../../lib/state/createQueue';

/** Runs sign-ins one after another. Otherwise a late answer could replace somebody else's session. */
export const changeSession = createQueue();
