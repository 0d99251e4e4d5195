import { useState } from 'react';
import type { TextInputProps } from 'react-native';

interface Caret {
  /** The text in which the caret stands. */
  text: string;
  place: number;
  /** The field must still move its caret to `place`. */
  isMoved: boolean;
}

/** Keeps the caret where somebody writes when the text around it changes. It begins at the end. */
export function useCaret(text: string) {
  const [caret, setCaret] = useState<Caret>({ text, place: text.length, isMoved: true });
  if (text !== caret.text) setCaret({ text, place: placeAfter(caret, text), isMoved: true });

  const props: Pick<TextInputProps, 'selection' | 'onSelectionChange'> = {
    selection: caret.isMoved ? { start: caret.place } : undefined,
    onSelectionChange: ({ nativeEvent }) =>
      setCaret((latest) => ({ ...latest, place: nativeEvent.selection.end, isMoved: false })),
  };
  return {
    props,
    /** For text that the user types. The field, which held `before`, then moves its caret by itself. */
    follow: (before: string, typed: string) =>
      setCaret((latest) => ({
        text: typed,
        // An estimate, until the field reports where its caret is.
        place: placeAfter(latest, before) + typed.length - before.length,
        isMoved: false,
      })),
    moveToEnd: (changed: string) => setCaret({ text: changed, place: changed.length, isMoved: true }),
  };
}

function placeAfter({ text, place }: Caret, changed: string): number {
  const isSameBefore = changed.startsWith(text.slice(0, place));
  return isSameBefore ? place : Math.max(0, place + changed.length - text.length);
}
