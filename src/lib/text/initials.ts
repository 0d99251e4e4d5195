/** The initials of the first and the last word: "Jordan Avery Dale" is "JD". */
export function initialsOf(name: string): string {
  const words = name.trim().split(/\s+/);
  const letters = words.length > 1 ? [words[0], words.at(-1)] : words;
  return (
    letters
      .map((word) => [...(word ?? '')][0] ?? '')
      .join('')
      .toUpperCase() || '?'
  );
}

/** The initials of the first two words: "Jordan Avery Dale" is "JA". */
export function firstLetters(name: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  return words
    .map((word) => [...word][0]!)
    .join('')
    .toUpperCase();
}
