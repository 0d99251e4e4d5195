import type { SmartPhrase } from '@/api/charts/smartPhrases';

/** Where the text's last word begins. Only spaces separate words. */
const lastWordAt = (text: string) => text.lastIndexOf(' ') + 1;

/** The phrase whose shortcut is the text's last word, in any letter case. */
export function triggeredPhrase(phrases: readonly SmartPhrase[], text: string): SmartPhrase | undefined {
  const word = text.slice(lastWordAt(text)).toLowerCase();
  if (!word.startsWith('.')) return undefined;
  return phrases.findLast(({ trigger }) => trigger.toLowerCase() === word);
}

/** The text with the phrase in place of its shortcut. */
export function withPhrase(text: string, { content }: SmartPhrase): string {
  return text.slice(0, lastWordAt(text)) + content;
}
