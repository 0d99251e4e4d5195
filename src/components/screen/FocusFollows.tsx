import type { ReactElement } from 'react';

export interface FocusFollowsProps {
  /** What a screen shows just now, where it shows one thing after the other. */
  part?: string | number;
  children: ReactElement;
}

/** A phone itself takes its reader along to what shows. */
export const FocusFollows = ({ children }: FocusFollowsProps) => children;
