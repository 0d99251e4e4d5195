/*
 * Keeps the start and end of hours within an allowed window and says what is wrong with them.
 * limitsOf derives the window from one moment, withStart moves a span inside it, and problemOfSpan
 * judges the result. withStart can still return a span that problemOfSpan refuses, so the check
 * has to come after it. explainRefusal stands apart and turns an error into a title and a message.
 */
import { explainError, messageOf } from '@/lib/text/errorText';
import { formatDateTime24Full } from '@/lib/time/time24';
import { addDays } from '@/lib/time/week';

const USUAL_LENGTH_MS = 30 * 60_000;

export interface Span {
  start: Date;
  end: Date;
}

/** The earliest start and the latest end that are allowed. */
export interface Limits {
  earliest: Date;
  latest: Date;
}

export function limitsOf(openedAt: Date, windowDays: number): Limits {
  return { earliest: addDays(openedAt, -windowDays), latest: openedAt };
}

/** Sets the start. If that isn't before the end, the end moves too. */
export function withStart({ end }: Span, start: Date, { latest }: Limits): Span {
  // With a start of 11:10 and an end of 11:10, the end becomes 11:40. A start at the latest moment
  // gets that same moment as its end.
  if (end > start) return { start, end };
  return { start, end: new Date(Math.min(start.getTime() + USUAL_LENGTH_MS, latest.getTime())) };
}

export function problemOfSpan({ start, end }: Span, { earliest, latest }: Limits): string | null {
  if (start < earliest) return `The start must be ${formatDateTime24Full(earliest)} or later.`;
  if (end > latest) return `The end must be ${formatDateTime24Full(latest)} or earlier.`;
  return end <= start ? 'The end must be after the start.' : null;
}

/** Titles for the server's refusals, by a part of their text. */
const REFUSALS: readonly [part: string, title: string][] = [
  ['passes remaining', 'No Passes Left'],
  ['overlaps', 'Overlap Detected'],
  ['submission window', 'Too Far Back'],
  ['Duration cannot exceed', 'Duration Issue'],
  ['Duration must be', 'Duration Issue'],
  ['Permission denied', 'Permission Denied'],
  ['Explanation must be', 'Explanation Too Short'],
];

export function explainRefusal(error: unknown): { title: string; message: string } {
  const said = messageOf(error);
  // The first matching part wins, so the order of REFUSALS decides when a text holds two of them.
  // Without a match, the empty array leaves the title undefined.
  const [, title] = REFUSALS.find(([part]) => said.includes(part)) ?? [];
  return title
    ? { title, message: said }
    : { title: 'Submission Failed', message: explainError(error, 'Could not submit. Please try again.') };
}
