import { useEffect, useEffectEvent, useId } from 'react';

import type { OwnText } from '@/services/data/sharedText';

/** `mine` comes with what is to be saved. */
type Hearer = (text: string, mine?: OwnText) => unknown;

/** By the field whose text is open in the editor. */
const hearers = new Map<string, Hearer>();

/**
 * Hears each letter that is typed for this field in the text editor: its form then keeps it, whatever ends the app. Answers
 * by which name the editor knows the field.
 */
export function useTyping(hear: Hearer | undefined): string | undefined {
  const field = useId();
  const isHeard = hear !== undefined;
  const take = useEffectEvent<Hearer>((text, mine) => hear?.(text, mine));
  useEffect(() => {
    if (!isHeard) return;
    hearers.set(field, (text, mine) => take(text, mine));
    return () => void hearers.delete(field);
  }, [field, isHeard]);
  return isHeard ? field : undefined;
}

export function tellTyped(field: string | undefined, text: string): void {
  if (field) hearers.get(field)?.(text);
}

/** For a field that hears its text only to save it. Whether it has. */
export async function saveTyped(field: string, mine: OwnText): Promise<boolean> {
  return (await hearers.get(field)?.(mine.text, mine)) === true;
}
