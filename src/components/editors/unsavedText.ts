import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';

import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import { withOthers, type OwnText } from '@/services/data/sharedText';
import { drafts } from '@/services/drafts';

const TEXT_OF = 'text of ';

/** Under which a text that no form keeps waits on the phone until it is saved. */
export type UnsavedTextKey = `${typeof TEXT_OF}${string}`;

export const findUnsavedTexts = () => drafts.findAll<OwnText>(TEXT_OF);

/** What others have written since stands beside one's own, unless only one version can be right. */
export const textNow = (mine: OwnText, now: string, isWhole?: boolean) =>
  isWhole ? mine.text : withOthers(mine, now);

/** Whether it is in what is stored by `now`. Set back to what still is, it isn't: it corrects what may arrive yet. */
export const hasArrived = (mine: OwnText, now: string, isWhole?: boolean) =>
  mine.over !== now && textNow(mine, now, isWhole) === now;

/** Whether this phone keeps more than what is stored by `now`. */
export function useIsUnsaved(key: UnsavedTextKey, now: string, isWhole?: boolean): boolean {
  const [kept] = useFoundDrafts(findUnsavedTexts, new Map());
  const draft = kept.get(key);
  const arrived = draft && hasArrived(draft, now, isWhole) ? JSON.stringify(draft) : null;
  const isFocused = useIsFocused();
  // The app may have ended before the answer came. An editor that is open looks after its own.
  useEffect(() => {
    if (isFocused && arrived) void drafts.settle(key, arrived);
  }, [isFocused, key, arrived]);
  return draft !== undefined && textNow(draft, now, isWhole) !== now;
}
