/** What a header leaves free at its left for the system's window buttons: none are drawn over the app so far. */
export function useIpadWindowControlsPadding(): number {
  return 0;
}
