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

/** The key under which the phone keeps a text that belongs to no form, until it is saved. */
export type UnsavedTextKey = `${typeof TEXT_OF}${Place}`;

export const findUnsavedTexts = () => drafts.findAll<OwnText>(TEXT_OF);

/**
 * Whether the stored text `now` contains the user's text. A text that was changed back to the stored one doesn't count: it
 * corrects an earlier version that may still arrive.
 */
export const hasArrived = (mine: OwnText, now: string) => mine.over !== now && isIn(mine, now);

/** Whether the phone keeps a text that isn't part of the stored text `now`. */
export function useIsUnsaved(key: UnsavedTextKey, now: string): boolean {
  const [kept] = useFoundDrafts(findUnsavedTexts, new Map());
  const draft = kept.get(key);
  const arrived = draft && hasArrived(draft, now) ? JSON.stringify(draft) : null;
  const isFocused = useIsFocused();
  // The text may have arrived although the app ended before the server's answer came. An open editor checks this for its own
  // text.
  useEffect(() => {
    if (isFocused && arrived) void drafts.settle(key, arrived);
  }, [isFocused, key, arrived]);
  return draft !== undefined && !isIn(draft, now);
}

/** The note of an order that was sent under this key, as the server has it. Empty if it never arrived. */
export async function findSentNote(key: string, notes: readonly OrderLogEntry[]): Promise<string> {
  const sent = await newRecordIds.find(key);
  return notes.find(({ id }) => id === sent?.id)?.log ?? '';
}
