/** Nothing to ask: a phone's app isn't reloaded by accident. */
export function askBeforePageExit(): () => void {
  return () => {};
}
