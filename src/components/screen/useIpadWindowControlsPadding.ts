/**
 * The space that a header leaves free at its left for the system's window buttons. It is zero, because no such buttons are
 * drawn over the app so far.
 */
export function useIpadWindowControlsPadding(): number {
  return 0;
}
