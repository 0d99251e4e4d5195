/** Nothing to do: a browser keeps its "Back" to itself. */
export function takeSystemBack(_goBack: () => void): () => void {
  return () => {};
}
