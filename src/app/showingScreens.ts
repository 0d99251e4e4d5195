type Screens = 'signedIn' | 'signedOut';

let showing: Screens | null = null;
const waiting: Partial<Record<Screens | 'any', () => void>> = {};

/**
 * Opens a screen as soon as the main screens are there: at once, or after the start and the sign-in. Of several that wait,
 * the last one counts.
 */
export function whenSignedIn(open: () => void): void {
  whenShowing('signedIn', open);
}

/**
 * Resolves when the signed-out screens are there or, with "any", as soon as the signed-in or the signed-out ones are. Only
 * the last caller that waits for the same screens gets an answer.
 */
export function screensShown(screens: 'signedOut' | 'any'): Promise<void> {
  return new Promise((resolve) => whenShowing(screens, resolve));
}

/** Told by the navigator which screens can be opened; null while there are none. */
export function setShowingScreens(screens: Screens | null): void {
  showing = screens;
  if (!screens) return;
  for (const awaited of [screens, 'any'] as const) {
    const open = waiting[awaited];
    delete waiting[awaited];
    open?.();
  }
}

function whenShowing(screens: Screens | 'any', open: () => void): void {
  if (showing === screens || (showing && screens === 'any')) open();
  else waiting[screens] = open;
}
