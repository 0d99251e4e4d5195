import type { LocalMedia } from './media';

/**
 * Reports pictures that are pasted into an input, until the returned function is called. Excel copies cells also as a
 * picture: what has words is pasted as text.
 */
export function watchPastes(input: unknown, onPaste: (pictures: LocalMedia[]) => void): () => void {
  function take(event: ClipboardEvent) {
    const files = [...(event.clipboardData?.files ?? [])].filter(({ type }) => type.startsWith('image/'));
    if (files.length === 0 || hasWords(event.clipboardData!.getData('text/html'))) return;
    event.preventDefault();
    onPaste(files.map(toMedia));
  }
  const element = input as HTMLElement;
  element.addEventListener('paste', take);
  return () => element.removeEventListener('paste', take);
}

/** A picture that was copied from a web page comes with HTML too, but without words. */
function hasWords(html: string): boolean {
  return new DOMParser().parseFromString(html, 'text/html').body.textContent!.trim() !== '';
}

function toMedia(file: File): LocalMedia {
  const ending = file.name.split('.').at(-1);
  return {
    uri: URL.createObjectURL(file),
    mimeType: file.type,
    name: `clipboard_${Date.now()}.${ending || 'png'}`,
    size: file.size,
  };
}
