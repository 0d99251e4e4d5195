import { useState } from 'react';
import type { TextInputProps } from 'react-native';

interface Caret {
  /** That it stands in. */
  text: string;
  place: number;
  /** The field is told the place, and has not been there yet. */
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
    /** The field's own text: its caret moves by itself. */
    follow: (typed: string) =>
      setCaret(({ text: before, place }) => ({
        text: typed,
        // Until the field tells it.
        place: place + typed.length - before.length,
        isMoved: false,
      })),
    moveToEnd: (changed: string) => setCaret({ text: changed, place: changed.length, isMoved: true }),
  };
}

function placeAfter({ text, place }: Caret, changed: string): number {
  const isSameBefore = changed.startsWith(text.slice(0, place));
  return isSameBefore ? place : Math.max(0, place + changed.length - text.length);
}
