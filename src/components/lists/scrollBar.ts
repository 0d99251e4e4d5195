/** A mouse can scroll a row sideways only by its bar. */
export const SHOWS_SCROLL_BAR = globalThis.document !== undefined;
