import { useEffect, useEffectEvent, useId } from 'react';

import type { OwnText } from '@/services/data/sharedText';

/** Called with the text while it is typed. `mine` is only given when the text is to be saved. */
type Hearer = (text: string, mine?: OwnText) => unknown;

/** By the id of their field. */
const hearers = new Map<string, Hearer>();

/**
 * Calls `hear` with every letter that is typed for this field in the text editor, so that the form has the text even if the
 * app ends. Returns the id by which the editor knows the field.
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

/** Saves the text of a field that belongs to no form. True if it was saved. */
export async function saveTyped(field: string, mine: OwnText): Promise<boolean> {
  return (await hearers.get(field)?.(mine.text, mine)) === true;
}
