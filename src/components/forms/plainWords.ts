import { momentOf } from '@/lib/time/instants';

/** A field's name as people read it: "Home Address" for `homeAddress`, and "Home State" for `homeStateId`. */
export const nameInWords = (name: string) =>
  name
    .replace(/Id$/, '')
    .replace(/[A-Z]/g, ' $&')
    .replace(/^./, (first) => first.toUpperCase());

/**
 * A field's value as people read it. Undefined if it would tell them nothing, as with ids, addresses of pictures, and times,
 * whose zone isn't known here.
 */
export function valueInWords(name: string, value: unknown): string | undefined {
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  const parts = [value ?? []].flat();
  const isReadable = (part: unknown) =>
    typeof part !== 'object' && !/^https?:/.test(String(part)) && Number.isNaN(momentOf(part));
  return !name.endsWith('Id') && parts.every(isReadable) ? parts.join(', ') : undefined;
}
