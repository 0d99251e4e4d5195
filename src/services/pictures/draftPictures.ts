import { randomUuid } from '@/lib/randomUuid';

import { draftFiles } from '../drafts';

import type { LocalMedia } from './media';

interface Kept {
  /** The name of the copy on the phone: the picked file has another address each time the app runs. */
  id: string;
  uri: string;
}

export type DraftPicture = LocalMedia & Kept;

/** Pictures that were picked for what somebody is writing. They last as long as its draft. */
export const draftPictures = {
  async keep<Picked extends LocalMedia>(picked: Picked, id = randomUuid()): Promise<Picked & Kept> {
    await draftFiles.keep(id, picked.uri).catch(() => {});
    return { ...picked, id };
  },
  async find<File extends Kept>(file: File | null | undefined): Promise<File | null> {
    if (!file) return null;
    const findCopy = () => draftFiles.find(file.id);
    try {
      // If the app ended before the copy was made, the picked file may still be there.
      const uri = (await findCopy()) ?? (await draftFiles.keep(file.id, file.uri).then(findCopy));
      return uri ? { ...file, uri } : null;
    } catch {
      return null;
    }
  },
  forget(file: Kept | null | undefined): void {
    if (file) void draftFiles.forget(file.id).catch(() => {});
  },
};
