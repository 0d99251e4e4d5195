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
    const uri = file && (await draftFiles.find(file.id).catch(() => null));
    return uri ? { ...file, uri } : null;
  },
  forget(file: Kept | null | undefined): void {
    if (file) void draftFiles.forget(file.id).catch(() => {});
  },
};
