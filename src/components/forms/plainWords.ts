import { momentOf } from '@/lib/time/instants';

/** Home Address for `homeAddress`, and Home State for `homeStateId`. */
export const nameInWords = (name: string) =>
  name
    .replace(/Id$/, '')
    .replace(/[A-Z]/g, ' $&')
    .replace(/^./, (first) => first.toUpperCase());

/** Undefined for what says nothing to people as it stands: ids, addresses of pictures, times without their zone. */
export function valueInWords(name: string, value: unknown): string | undefined {
  if (typeof value === 'boolean') return value ? 'Yes' : 'No';
  const parts = [value ?? []].flat();
  const isReadable = (part: unknown) =>
    typeof part !== 'object' && !/^https?:/.test(String(part)) && Number.isNaN(momentOf(part));
  return !name.endsWith('Id') && parts.every(isReadable) ? parts.join(', ') : undefined;
}
