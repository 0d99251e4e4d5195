import { mergeTexts, originOf } from '@/lib/text/mergeTexts';

import { askToWriteOver } from '../ask';
import { ChangedMeanwhile } from '../unsent/writeUnlessChanged';

/** When two people save at the same moment, each finds the other's text at the second try. */
const MOST_TRIES = 3;

/** Somebody's version of a stored text, until it is saved. */
export interface OwnText {
  text: string;
  /** The stored text with which the writer began. */
  over: string;
  /** Earlier versions that were sent and may have arrived. `text` replaces them. */
  sent?: string[];
  /**
   * The text's name, such as "Address", if only one version of it can be right. The writer is then asked which, under this
   * name.
   */
  wholeAs?: string;
}

interface SharedText {
  read(): Promise<string>;
  /** Where it fails with `ChangedMeanwhile`, the text is read again. */
  write(text: string): Promise<void>;
}

/**
 * The writer's version together with what others have written since, whether or not the writer has seen that. If only one
 * version can be right, the writer's alone.
 */
export const withOthers = ({ text, over, sent = [], wholeAs }: OwnText, now: string) =>
  wholeAs ? text : mergeTexts(originOf(now, over, sent), text, now).text;

/**
 * Whether the stored text `now` already contains the writer's version. Spaces at its ends don't count, as the server drops
 * them.
 */
export const isIn = (mine: OwnText, now: string) => withOthers(mine, now).trim() === now.trim();

/**
 * Saves a text in which others write too. Returns the text that is stored in the end. False if only one version can be
 * right, and the writer leaves somebody else's.
 */
export async function saveSharedText(
  { text, over, wholeAs, ...before }: OwnText,
  { read, write }: SharedText,
): Promise<string | false> {
  const sent = [...(before.sent ?? [])];
  const mine = { text, over, wholeAs, sent };
  for (let tries = 0; ; tries++) {
    const now = await read();
    if (isIn(mine, now)) return now;
    if (tries === MOST_TRIES) throw new Error("Your text wasn't saved. Please try again.");
    if (wholeAs && ![over, ...sent].includes(now)) {
      if (!(await askToWriteOver(`\n${wholeAs}: ${now || '—'}`))) return false;
      // The writer has agreed to replace this version, and isn't asked about it again.
      sent.push(now);
    }
    try {
      await write(withOthers(mine, now));
      sent.push(text);
    } catch (failure) {
      if (!(failure instanceof ChangedMeanwhile)) throw failure;
    }
  }
}
