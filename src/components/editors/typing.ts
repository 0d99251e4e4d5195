import { useEffect, useEffectEvent, useId } from 'react';

/** By the field whose text is open in the editor. */
const hearers = new Map<string, (text: string) => unknown>();

/**
 * Hears each letter that is typed for this field in the text editor: its form then keeps it, whatever ends the app. Answers
 * by which name the editor knows the field.
 */
export function useTyping(hear: ((text: string) => unknown) | undefined): string | undefined {
  const field = useId();
  const isHeard = hear !== undefined;
  const take = useEffectEvent((text: string) => hear?.(text));
  useEffect(() => {
    if (!isHeard) return;
    hearers.set(field, (text) => take(text));
    return () => void hearers.delete(field);
  }, [field, isHeard]);
  return isHeard ? field : undefined;
}

export function tellTyped(field: string | undefined, text: string): void {
  if (field) hearers.get(field)?.(text);
}

/** For a field that hears its text only to save it. Whether it has. */
export async function saveTyped(field: string, text: string): Promise<boolean> {
  return (await hearers.get(field)?.(text)) === true;
}
