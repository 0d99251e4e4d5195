/** Only browsers need a decoder: phones can read codes by themselves. */
export {};
