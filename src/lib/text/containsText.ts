/**
 * A filter for `or()`: rows with the text in one of the columns, in any case. Whatever somebody types only ever matches as
 * text. (With `ilike` a typed star would stand for anything.)
 */
export const containsText = (columns: string[], text: string): string => matches(columns, escaped(text));

/** Letters that keyboards lack, by those that people type in their place. */
const VARIANTS: Record<string, string> = {
  a: 'àáâãäåāăą',
  c: 'çćč',
  d: 'ďđ',
  e: 'èéêëēėęě',
  g: 'ğ',
  i: 'ìíîïīįı',
  l: 'ł',
  n: 'ñńň',
  o: 'òóôõöøōő',
  r: 'ř',
  s: 'śşšș',
  t: 'ťțţ',
  u: 'ùúûüūůű',
  y: 'ýÿ',
  z: 'źżž',
  "'": '’',
};
const TYPED = new Map(
  Object.entries(VARIANTS).flatMap(([plain, others]) => [...others].map((letter) => [letter, plain])),
);

/** As `containsText`, for names of people: "munoz" also finds Muñoz. */
export function containsName(columns: string[], text: string): string {
  const letters = [...text.normalize('NFC')].map((letter) => {
    const plain = TYPED.get(letter.toLowerCase()) ?? letter.toLowerCase();
    return VARIANTS[plain] ? `[${plain}${VARIANTS[plain]}]` : escaped(letter);
  });
  return matches(columns, letters.join(''));
}

/**
 * Whether one of the names contains the text: "munoz" also finds Muñoz, and "obrien" O'Brien. For lists that the phone has
 * already loaded.
 */
export function isNamed(names: readonly (string | null | undefined)[], text: string): boolean {
  const typed = asTyped(text.trim());
  return names.some((name) => asTyped(name ?? '').includes(typed));
}

const asTyped = (words: string) =>
  [...words.normalize('NFC').toLowerCase()]
    .map((letter) => TYPED.get(letter) ?? letter)
    .join('')
    .replaceAll("'", '');

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&');

function matches(columns: string[], pattern: string): string {
  const quoted = `"${pattern.replace(/["\\]/g, '\\$&')}"`;
  return columns.map((column) => `${column}.imatch.${quoted}`).join(',');
}
