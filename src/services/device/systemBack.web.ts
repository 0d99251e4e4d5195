/** A browser's back belongs to the browser. */
export function takeSystemBack(_goBack: () => void): () => void {
  return () => {};
}
