import { mergeTexts, originOf } from '@/lib/text/mergeTexts';

import { askToWriteOver } from '../ask';
import { ChangedMeanwhile } from '../unsent/writeUnlessChanged';

/** Two who save at the same moment find each other's text at the second look. */
const MOST_TRIES = 3;

/** What somebody makes of a stored text, until it is stored itself. */
export interface OwnText {
  text: string;
  /** What was stored when it was begun. */
  over: string;
  /** What it said when it was sent before: `text` corrects that, if it has arrived. */
  sent?: string[];
  /** Only one version can be right, as of an address: so it is called where its writer is asked which. */
  wholeAs?: string;
}

interface SharedText {
  read(): Promise<string>;
  /** Where it fails with `ChangedMeanwhile`, the text is read again. */
  write(text: string): Promise<void>;
}

/** What others have written since, seen here or not, stands beside one's own, unless only one version can be right. */
export const withOthers = ({ text, over, sent = [], wholeAs }: OwnText, now: string) =>
  wholeAs ? text : mergeTexts(originOf(now, over, sent), text, now).text;

/** Whether what is stored by `now` says it already. The server drops spaces around it. */
export const isIn = (mine: OwnText, now: string) => withOthers(mine, now).trim() === now.trim();

/**
 * Saves a text in which others write too. Answers what is stored then, or false where only one version can be right and its
 * writer lets somebody else's stay.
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
      // The question may have stood there for long.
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
