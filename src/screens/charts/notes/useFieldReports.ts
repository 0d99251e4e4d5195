import { useEffect, useRef } from 'react';

import { mergeTexts } from '@/lib/text/mergeTexts';

/** After this time without a report, a field has taken the text that the app has put into it. */
const TAKEN_AFTER_MS = 2_000;

export interface FieldReport {
  /** What the field held before somebody typed. */
  before: string;
  /** What the note is now. */
  written: string;
}

/**
 * Tells what a field's report means for the note that is written in it. Android drops a text that the app puts into a field
 * while somebody hits a key there, and the field then reports its old text with the new letter.
 */
export function useFieldReports(text: string): (typed: string, note: string) => FieldReport {
  const reported = useRef(text);
  useEffect(() => {
    const taken = setTimeout(() => (reported.current = text), TAKEN_AFTER_MS);
    return () => clearTimeout(taken);
  }, [text]);

  return (typed, note) => {
    const old = reported.current;
    reported.current = typed;
    const distanceTo = (other: string) => Math.abs(typed.length - other.length);
    const hasMissed = distanceTo(old) < distanceTo(note);
    return hasMissed
      ? { before: old, written: addMissed(old, typed, note) }
      : { before: text, written: typed };
  };
}

function addMissed(old: string, typed: string, note: string): string {
  const start = old.trimEnd();
  const end = note.slice(start.length);
  // What was added at the end stays as it is. Merged, a sentence that somebody is still typing would be there twice.
  return note.startsWith(start) && /^\s/.test(end) ? typed + end : mergeTexts(old, typed, note).text;
}
