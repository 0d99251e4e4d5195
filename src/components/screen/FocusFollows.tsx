import type { ReactElement } from 'react';

export interface FocusFollowsProps {
  /** Names the part that shows now, on a screen that shows one part after the other. */
  part?: string | number;
  children: ReactElement;
}

/** Phones need no help here: they take their screen reader along to what shows. */
export const FocusFollows = ({ children }: FocusFollowsProps) => children;
