import { keptUntilSent } from '@/services/unsent/keptUntilSent';

import { deletedHere } from '../messageRows';
import { deleteMessage, findMessage } from '../messages';

/** Messages that are to be deleted on the server once it can be reached. Some may never have arrived there. */
export const deletions = keptUntilSent<{ id: string }>({
  kind: 'deletion',
  tag: '[Chat]',
  async deliver({ id }) {
    deletedHere.add(id);
    if (await findMessage(id)) await deleteMessage(id);
    deletions.drop(id);
  },
});

/** Deletes a message on the server, now or when there is a network again, even after a restart of the app. Never throws. */
export async function deleteForGood(id: string): Promise<void> {
  deletions.keep(id, { id });
  await deletions.send(id);
}
