/** Longer than between the two taps of a shaking hand, shorter than it takes to read what has come. */
export const QUICK_TAP_MS = 350;

let touchedAt = 0;

export const noteTouch = () => void (touchedAt = Date.now());

/** Another tap may still come that was meant for what stands here now. */
export const wasJustTouched = () => Date.now() - touchedAt < QUICK_TAP_MS;
