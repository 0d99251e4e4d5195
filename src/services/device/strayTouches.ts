import type { GestureResponderEvent, ViewProps } from 'react-native';

import { isStrayTouch, noteChange } from './quickTaps';

/** Call this when something that fills the window appears or disappears. */
export const settleTaps = noteChange;

/** For views that handle touches themselves: whether a touch was meant for what was on the screen before. */
export const isStray = ({ nativeEvent: { timestamp, pageX, pageY } }: GestureResponderEvent): boolean =>
  isStrayTouch({ at: timestamp, x: pageX, y: pageY });

/** For a view that keeps stray touches from the buttons in it. Lists can still be scrolled. */
export const catchStrayTouches: ViewProps = { onStartShouldSetResponderCapture: isStray };
