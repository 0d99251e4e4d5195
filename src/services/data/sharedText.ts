import { holdsChange, mergeTexts } from '@/lib/text/mergeTexts';

import { ChangedMeanwhile } from './writeOver';

/** Two who save at the same moment find each other's text at the second look. */
const MOST_TRIES = 3;

interface SharedText {
  /** From which `mine` was made. */
  before: string;
  mine: string;
  read(): Promise<string>;
  /** Where it fails with `ChangedMeanwhile`, the text is read again. */
  write(text: string): Promise<void>;
}

/** Saves a text in which others write too: what they have written since, seen here or not, stays beside it. */
export async function saveSharedText({ before, mine, read, write }: SharedText): Promise<string> {
  let written: string | undefined;
  for (let tries = 0; ; tries++) {
    const now = await read();
    if (now.trim() === written?.trim() || holdsChange(now, before, mine)) return now;
    const merged = mergeTexts(before, mine, now).text;
    if (merged === now) return now;
    if (tries === MOST_TRIES) throw new Error("This text didn't arrive. Please try again.");
    try {
      await write(merged);
      written = merged;
    } catch (failure) {
      if (!(failure instanceof ChangedMeanwhile)) throw failure;
    }
  }
}
