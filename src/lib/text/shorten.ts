/** The beginning of a text that is longer than this many letters, with "…" at its end. No emoji is cut in half. */
export function shorten(text: string, most: number): string {
  // An emoji counts as two characters in a string, and as one letter in this list.
  const letters = [...text];
  return letters.length > most ? `${letters.slice(0, most).join('')}…` : text;
}
