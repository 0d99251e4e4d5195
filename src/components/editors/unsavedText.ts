import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import { mergeTexts } from '@/lib/text/mergeTexts';
import { drafts } from '@/services/drafts';

const TEXT_OF = 'text of ';

/** Under which a text that no form keeps waits on the phone until it is saved. */
export type UnsavedTextKey = `${typeof TEXT_OF}${string}`;

/** As the text editor keeps it. */
interface Written {
  text: string;
  /** What it said when one's own text was begun. */
  over: string;
}

export const findUnsavedTexts = () => drafts.findAll<Written>(TEXT_OF);

/** What others have written since stands beside one's own, unless only one version can be right. */
export const withOthers = ({ text, over }: Written, now: string, isWhole?: boolean) =>
  isWhole ? text : mergeTexts(over, text, now).text;

/** Whether this phone keeps more than what is stored by `now`. */
export function useIsUnsaved(key: UnsavedTextKey, now: string, isWhole?: boolean): boolean {
  const [kept] = useFoundDrafts(findUnsavedTexts, new Map());
  const draft = kept.get(key);
  return draft !== undefined && withOthers(draft, now, isWhole) !== now;
}
