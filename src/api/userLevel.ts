/** Searched in this order: the words before the numbers, and "level 10" before "level 1". */
const LEVELS: [text: string, level: number][] = [
  ['administrator', 10],
  ['executive', 7],
  ['manager', 6],
  ['senior', 5],
  ['operations', 4],
  ['auditor', 3],
  ['contractor', 2],
  ['external', 1],
  ['level 10', 10],
  ['level 7', 7],
  ['level 6', 6],
  ['level 5', 5],
  ['level 4', 4],
  ['level 3', 3],
  ['level 2', 2],
  ['level 1', 1],
];

/** The access level that the text for people names, or 1 if it names none. Without a text, the stored number counts. */
export function levelNumberOf(levelText: string, storedLevel: number | null | undefined): number {
  const told = levelText.trim() ? extractLevelNumber(levelText) : 0;
  return told > 0 ? told : (storedLevel ?? 1);
}

export function extractLevelNumber(levelText: string): number {
  const text = levelText.trim().toLowerCase();
  const named = LEVELS.find(([name]) => text.includes(name));
  if (named) return named[1];

  const numbered = /level[_\s]*(\d+)/.exec(text);
  if (numbered) return Number(numbered[1]);

  const number = Number(/\d+/.exec(text)?.[0]);
  return number >= 1 && number <= 10 ? number : 1;
}
