/** A phone doesn't go back to an app that has ended. */
export function renewOldPage(): () => void {
  return () => {};
}
