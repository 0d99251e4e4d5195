import type { LocalMedia } from './media';

/** Nothing to watch: a phone's keyboard pastes only text. On phones users choose the copied picture themselves. */
export function watchPastes(_input: unknown, _onPaste: (pictures: LocalMedia[]) => void): () => void {
  return () => {};
}
