import { createContext } from 'react';

/** Phones run out of room for hundreds of quotes or emphases in each other: deeper ones show as they were typed. */
export const DEEPEST = 10;
export const Depth = createContext(0);
