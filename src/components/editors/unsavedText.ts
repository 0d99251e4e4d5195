import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';

import type { EventText } from '@/api/events/settings';
import type { OrderLogEntry } from '@/api/uniforms/order';
import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import { isIn, type OwnText } from '@/services/data/sharedText';
import { drafts } from '@/services/unsent/drafts';
import { newRecordIds } from '@/services/unsent/newRecordIds';

const TEXT_OF = 'text of ';

type Place =
  `event ${string}: ${EventText | 'event_name'}` | `order ${string}: ${'address' | 'notes' | 'new note'}`;

/** Under which a text that no form keeps waits on the phone until it is saved. */
export type UnsavedTextKey = `${typeof TEXT_OF}${Place}`;

export const findUnsavedTexts = () => drafts.findAll<OwnText>(TEXT_OF);

/** Whether it is in what is stored by `now`. Set back to what still is, it isn't: it corrects what may arrive yet. */
export const hasArrived = (mine: OwnText, now: string) => mine.over !== now && isIn(mine, now);

/** Whether this phone keeps more than what is stored by `now`. */
export function useIsUnsaved(key: UnsavedTextKey, now: string): boolean {
  const [kept] = useFoundDrafts(findUnsavedTexts, new Map());
  const draft = kept.get(key);
  const arrived = draft && hasArrived(draft, now) ? JSON.stringify(draft) : null;
  const isFocused = useIsFocused();
  // The app may have ended before the answer came. An editor that is open looks after its own.
  useEffect(() => {
    if (isFocused && arrived) void drafts.settle(key, arrived);
  }, [isFocused, key, arrived]);
  return draft !== undefined && !isIn(draft, now);
}

/** What was sent under this key, as it stands among the notes. */
export async function findSentNote(key: string, notes: readonly OrderLogEntry[]): Promise<string> {
  const sent = await newRecordIds.find(key);
  return notes.find(({ id }) => id === sent?.id)?.log ?? '';
}
