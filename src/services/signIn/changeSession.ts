import { createQueue } from '../../lib/state/createQueue';

/**
 * Runs all changes of this phone's session one after another. Otherwise a late answer could replace somebody else's session.
 */
export const changeSession = createQueue();
