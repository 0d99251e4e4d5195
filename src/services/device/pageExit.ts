/** A phone's app isn't reloaded by a slip of the finger. */
export function askBeforePageExit(): () => void {
  return () => {};
}
