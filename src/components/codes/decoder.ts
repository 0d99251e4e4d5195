/** Phones read codes by themselves. */
export {};
