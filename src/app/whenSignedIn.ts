let signedIn = false;
let waiting: (() => void) | null = null;

/**
 * Opens a screen as soon as the main screens are there: at once, or after the start and the sign-in. Of several that
 * wait, the last one counts.
 */
export function whenSignedIn(open: () => void): void {
  if (signedIn) open();
  else waiting = open;
}

/** Told by the root navigator whenever the main screens appear or go. */
export function setSignedInScreens(areThere: boolean): void {
  signedIn = areThere;
  if (!areThere || !waiting) return;
  const open = waiting;
  waiting = null;
  open();
}
