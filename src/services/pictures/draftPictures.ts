import { randomUuid } from '@/lib/randomUuid';

import { draftFiles } from '../unsent/drafts';

import type { LocalMedia } from './media';

interface Kept {
  /** The name of the copy on the phone: the picked file has another address each time the app runs. */
  id: string;
  uri: string;
}

export type DraftPicture = LocalMedia & Kept;

/** Pictures that were picked for what somebody is writing. They last as long as its draft, which names them. */
export const draftPictures = {
  async keep<Picked extends LocalMedia>(picked: Picked, id = randomUuid()): Promise<Picked & Kept> {
    await draftFiles.keep(id, picked.uri).catch(() => {});
    return { ...picked, id };
  },
  /** The draft with its pictures where they lie now, and without those that are lost. */
  async findIn(draft: string): Promise<string> {
    const pictures = picturesIn(draft);
    if (pictures.length === 0) return draft;
    const found = new Map(
      await Promise.all(pictures.map(async (kept) => [kept.id, await find(kept)] as const)),
    );
    return JSON.stringify(
      JSON.parse(draft, (_name, value: unknown) => {
        if (isPicture(value)) return found.get(value.id);
        // Of a list, what is left out leaves a gap.
        return Array.isArray(value) ? value.filter(() => true) : value;
      }),
    );
  },
  forget(file: Kept | null | undefined): void {
    if (file) void draftFiles.forget(file.id).catch(() => {});
  },
  /** Once the draft is sent or thrown away. */
  forgetIn: (draft: string) => picturesIn(draft).forEach(draftPictures.forget),
};

async function find(file: Kept): Promise<Kept | undefined> {
  const findCopy = () => draftFiles.find(file.id);
  try {
    // If the app ended before the copy was made, the picked file may still be there.
    const uri = (await findCopy()) ?? (await draftFiles.keep(file.id, file.uri).then(findCopy));
    return uri ? { ...file, uri } : undefined;
  } catch {
    return undefined;
  }
}

/** Each once: it may also stand in what was sent before. */
function picturesIn(draft: string): Kept[] {
  // Most have none, and are read at once.
  if (!/"uri":/.test(draft)) return [];
  const pictures = new Map<string, Kept>();
  JSON.parse(draft, (_name, value: unknown) => {
    if (isPicture(value)) pictures.set(value.id, value);
    return value;
  });
  return [...pictures.values()];
}

function isPicture(value: unknown): value is Kept {
  const { id, uri } = (value ?? {}) as Partial<Kept>;
  return typeof id === 'string' && typeof uri === 'string';
}
