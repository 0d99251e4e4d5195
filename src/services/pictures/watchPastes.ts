import type { LocalMedia } from './media';

/** A phone's keyboard pastes only texts; there one chooses the copied picture. */
export function watchPastes(_input: unknown, _onPaste: (pictures: LocalMedia[]) => void): () => void {
  return () => {};
}
