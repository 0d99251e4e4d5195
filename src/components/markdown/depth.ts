import { createContext } from 'react';

/**
 * How deep quotes and lists may be nested. For emphases, the limit is twice as high. Phones can't draw hundreds of levels,
 * so deeper ones show as they were typed.
 */
export const DEEPEST = 10;
export const Depth = createContext(0);
