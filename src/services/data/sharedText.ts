import { mergeTexts, originOf } from '@/lib/text/mergeTexts';

import { askToWriteOver } from '../ask';
import { ChangedMeanwhile } from './writeOver';

/** Two who save at the same moment find each other's text at the second look. */
const MOST_TRIES = 3;

/** What somebody makes of a stored text, until it is stored itself. */
export interface OwnText {
  text: string;
  /** What was stored when it was begun. */
  over: string;
  /** What it said when it was sent before: `text` corrects that, if it has arrived. */
  sent?: string[];
}

interface SharedText {
  read(): Promise<string>;
  /** Where it fails with `ChangedMeanwhile`, the text is read again. */
  write(text: string): Promise<void>;
  /** Only one version can be right, as of an address: so it is called where its writer is asked which. */
  wholeAs?: string;
}

/** With what others have written since, seen here or not, beside one's own. */
export const withOthers = ({ text, over, sent = [] }: OwnText, now: string) =>
  mergeTexts(originOf(now, over, sent), text, now).text;

/**
 * Saves a text in which others write too. Answers what is stored then, or false where only one version can be right and its
 * writer lets somebody else's stay.
 */
export async function saveSharedText(
  { text, over, ...mine }: OwnText,
  { read, write, wholeAs }: SharedText,
): Promise<string | false> {
  const sent = [...(mine.sent ?? [])];
  for (let tries = 0; ; tries++) {
    const now = await read();
    const merged = wholeAs ? text : withOthers({ text, over, sent }, now);
    if (merged.trim() === now.trim()) return now;
    if (tries === MOST_TRIES) throw new Error("This text didn't arrive. Please try again.");
    if (wholeAs && ![over, ...sent].includes(now)) {
      if (!(await askToWriteOver(`\n${wholeAs}: ${now || '—'}`))) return false;
      // The question may have stood there for long.
      sent.push(now);
    }
    try {
      await write(merged);
      sent.push(text);
    } catch (failure) {
      if (!(failure instanceof ChangedMeanwhile)) throw failure;
    }
  }
}
