import type { View } from 'react-native';

const EDITS = /^([\d.,]|Backspace|Delete)$/;

export function watchTypedKeys(view: View | null, onKey: (key: string) => void): () => void {
  function tell(event: KeyboardEvent) {
    const { key, target, ctrlKey, metaKey, altKey } = event;
    // A view that lies under another screen has no size.
    const isShown = (view as unknown as HTMLElement).getClientRects().length > 0;
    const isForField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;
    if (!isShown || isForField || ctrlKey || metaKey || altKey) return;
    // Otherwise Enter would press the button that was clicked last, such as a digit or "Clear".
    if (EDITS.test(key) && target instanceof HTMLElement) target.blur();
    onKey(key);
  }
  document.addEventListener('keydown', tell);
  return () => document.removeEventListener('keydown', tell);
}
