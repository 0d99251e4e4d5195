import { useEffect, useEffectEvent, useId } from 'react';

/** By the field whose text is open in the editor. */
const hearers = new Map<string, (text: string) => void>();

/**
 * Hears each letter that is typed for this field in the text editor: its form then keeps it, whatever ends the app. Answers
 * by which name the editor knows the field.
 */
export function useTyping(hear: ((text: string) => void) | undefined): string | undefined {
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
