import { keptUntilSent } from '@/services/unsent/keptUntilSent';

import { deletedHere } from '../messageRows';
import { deleteMessage, findMessage } from '../messages';

/** Of messages that may have arrived although this phone has heard no answer. */
export const deletions = keptUntilSent<{ id: string }>({
  kind: 'deletion',
  tag: '[Chat]',
  async deliver({ id }) {
    deletedHere.add(id);
    if (await findMessage(id)) await deleteMessage(id);
    deletions.drop(id);
  },
});

/** Now or when there is a network again, also after the end of the app. Never fails. */
export async function deleteForGood(id: string): Promise<void> {
  deletions.keep(id, { id });
  await deletions.send(id);
}
