import type { PressableProps } from 'react-native';

/** A phone's own keyboard support presses whatever has the focus. */
export const pressBySpaceBar: PressableProps = {};
