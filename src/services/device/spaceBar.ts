import type { PressableProps } from 'react-native';

/** Nothing to add: on a phone, a keyboard presses whatever has the focus. */
export const pressBySpaceBar: PressableProps = {};
