import type { GestureResponderEvent, ViewProps } from 'react-native';

import { isStrayTouch, noteChange } from './quickTaps';

/** To be called when something that fills the window comes or goes. */
export const settleTaps = noteChange;

/** For what handles touches itself. */
export const isStray = ({ nativeEvent: { timestamp, pageX, pageY } }: GestureResponderEvent): boolean =>
  isStrayTouch({ at: timestamp, x: pageX, y: pageY });

/** For a view that keeps stray touches from the buttons in it. Lists can still be scrolled. */
export const catchStrayTouches: ViewProps = { onStartShouldSetResponderCapture: isStray };
