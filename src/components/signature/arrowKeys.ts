import type { ViewProps } from 'react-native';

/**
 * Phones have no arrow keys. In a browser, the function is told in which direction an arrow key leads, each part being -1, 0
 * or 1.
 */
export function followArrowKeys(_onStep: (right: number, down: number) => void): ViewProps {
  return {};
}
