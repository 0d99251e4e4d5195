import type { ViewProps } from 'react-native';

/** Tells in which direction the arrow keys of a browser's keyboard lead, each part being -1, 0 or 1. */
export function followArrowKeys(_onStep: (right: number, down: number) => void): ViewProps {
  return {};
}
