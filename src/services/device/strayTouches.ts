import type { GestureResponderEvent, ViewProps } from 'react-native';

import { isStrayTouch, lastTouchAt, noteChange, type Touch } from './quickTaps';

/** Call this when something that fills the window appears or disappears. */
export const settleTaps = noteChange;

const touchOf = ({ nativeEvent: { timestamp, pageX, pageY } }: GestureResponderEvent): Touch => ({
  at: timestamp,
  x: pageX,
  y: pageY,
});

/** For a view that keeps stray touches from the buttons in it. Lists can still be scrolled. */
export const catchStrayTouches: ViewProps = {
  onStartShouldSetResponderCapture: (event) => isStrayTouch(touchOf(event)),
};

/** For a view with keys that people find by heart: only the second tap on what opened it is stray there. */
export const keypad: ViewProps = {};

/** For a keypad, which handles touches itself: whether a touch was meant for what was on the screen before. */
export const isStrayKey = (event: GestureResponderEvent): boolean =>
  isStrayTouch({ ...touchOf(event), isOnKeypad: true });

/** When somebody did what is being handled now. A busy phone gets to it later. */
export const actedAt = lastTouchAt;
