/** Has the screen reader say a text. Older browsers can't. */
export function sayAloud(text: string): void {
  (document as { ariaNotify?: (text: string) => void }).ariaNotify?.(text);
}
