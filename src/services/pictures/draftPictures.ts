import { randomUuid } from '@/lib/randomUuid';

import { draftFiles } from '../unsent/drafts';

import type { LocalMedia } from './media';

interface Kept {
  /** The name of the copy on the phone: the picked file has another address each time the app runs. */
  id: string;
  uri: string;
}

export type DraftPicture = LocalMedia & Kept;

/** The pictures in drafts. Each stays on the phone as long as the draft that names it. */
export const draftPictures = {
  async keep<Picked extends LocalMedia>(picked: Picked, id = randomUuid()): Promise<Picked & Kept> {
    await draftFiles.keep(id, picked.uri).catch(() => {});
    return { ...picked, id };
  },
  /** The draft with its pictures' current addresses, and without pictures that are lost. */
  async findIn(draft: string): Promise<string> {
    const pictures = picturesIn(draft);
    if (pictures.length === 0) return draft;
    const found = new Map(
      await Promise.all(pictures.map(async (kept) => [kept.id, await find(kept)] as const)),
    );
    return JSON.stringify(
      JSON.parse(draft, (_name, value: unknown) => {
        if (isPicture(value)) return found.get(value.id);
        // A lost picture leaves a gap in its list, which is closed here.
        return Array.isArray(value) ? value.filter(() => true) : value;
      }),
    );
  },
  forget(file: Kept | null | undefined): void {
    if (file) void draftFiles.forget(file.id).catch(() => {});
  },
  /** Deletes the pictures of a draft that was sent or thrown away. */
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

/** The pictures that a draft names, each once. */
function picturesIn(draft: string): Kept[] {
  // Most drafts have no pictures, and needn't be parsed.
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
