import { createContext } from 'react';

/**
 * How deep quotes or emphases may be nested. Phones can't draw hundreds of levels, so deeper ones show as they were typed.
 */
export const DEEPEST = 10;
export const Depth = createContext(0);
