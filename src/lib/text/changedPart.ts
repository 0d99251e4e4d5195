/** Longer texts would push the answers to a question off a small phone. */
const MOST_LETTERS = 200;
const LETTERS_AROUND = 30;

/** A short text as a whole, and of a long one what is new, with a few words around it. */
export function changedPart(before: unknown, now: unknown): string {
  const [old, text] = [before, now].map((value) => [...String(value ?? '')]);
  if (text!.length <= MOST_LETTERS) return text!.join('');
  const start = sameAtStart(old!, text!);
  const atEnd = sameAtStart(old!.slice(start).reverse(), text!.slice(start).reverse());
  const from = Math.max(0, start - LETTERS_AROUND);
  const to = Math.min(text!.length, text!.length - atEnd + LETTERS_AROUND, from + MOST_LETTERS);
  return `${from > 0 ? '…' : ''}${text!.slice(from, to).join('')}${to < text!.length ? '…' : ''}`;
}

function sameAtStart(one: string[], other: string[]): number {
  const end = one.findIndex((letter, at) => letter !== other[at]);
  return end < 0 ? one.length : end;
}
