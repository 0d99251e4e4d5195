/** A phone's own reader goes on beside what went away. */
export function keepFocus(): () => void {
  return () => {};
}
