/** Nothing to do: unlike a browser, a phone never brings back an earlier state of the app. */
export function renewOldPage(): () => void {
  return () => {};
}
