/** Nothing to do: when something disappears, a phone's screen reader goes on next to it by itself. */
export function keepFocus(): () => void {
  return () => {};
}
