type Screens = 'signedIn' | 'signedOut';

let showing: Screens | null = null;
const waiting: Partial<Record<Screens, () => void>> = {};

/**
 * Opens a screen as soon as the main screens are there: at once, or after the start and the sign-in. Of several that
 * wait, the last one counts.
 */
export function whenSignedIn(open: () => void): void {
  whenShowing('signedIn', open);
}

/** The same for a screen that only somebody who isn't signed in can see. */
export function whenSignedOut(open: () => void): void {
  whenShowing('signedOut', open);
}

export function isShowingSignedIn(): boolean {
  return showing === 'signedIn';
}

/** Told by the navigator which screens can be opened; null while there are none. */
export function setShowingScreens(screens: Screens | null): void {
  showing = screens;
  if (!screens) return;
  const open = waiting[screens];
  delete waiting[screens];
  open?.();
}

function whenShowing(screens: Screens, open: () => void): void {
  if (showing === screens) open();
  else waiting[screens] = open;
}
