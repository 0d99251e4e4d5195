import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';

import { fetchEventTexts, type EventText } from '@/api/events/settings';
import { fetchOrder, type OrderLogEntry } from '@/api/uniforms/order';
import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { isIn, type OwnText } from '@/services/data/sharedText';
import { drafts } from '@/services/drafts';
import { sentIds } from '@/services/sentIds';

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
  const sent = await sentIds.find(key);
  return notes.find(({ id }) => id === sent?.id)?.log ?? '';
}

const PATIENCE_MS = 3_000;

/** Whether an event or an order lacks what was written for it on this phone. In doubt it does; one that is gone doesn't. */
export async function isTextMissing(): Promise<boolean> {
  const kept = [...(await findUnsavedTexts())].map(async ([key, mine]) => {
    const now = await readStored(key);
    return now !== null && !isIn(mine, now);
  });
  return withTimeLimit(Promise.all(kept), PATIENCE_MS, 'What is stored').then(
    (missing) => missing.includes(true),
    () => true,
  );
}

async function readStored(key: string): Promise<string | null> {
  const [, kind, id = '', name = ''] = /^text of (\w+) (.+): (.+)$/.exec(key) ?? [];
  if (kind === 'event') {
    const event = await fetchEventTexts(id);
    return event && (event[name as EventText | 'event_name'] ?? '');
  }
  const order = await fetchOrder(id);
  if (!order) return null;
  if (name === 'new note') return findSentNote(key, order.logs);
  return (name === 'notes' ? order.notes : order.shippingAddress) ?? '';
}
