import type { View } from 'react-native';

/** Keeps a browser from ignoring the tap that follows a quick swipe on the view. Phones don't. */
export const allowTapAfterSwipe = (_view: View | null): void => {};
