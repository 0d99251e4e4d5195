import { AccessibilityInfo } from 'react-native';

/** Has the screen reader say a text, wherever the focus is. */
export const sayAloud = (text: string) => AccessibilityInfo.announceForAccessibility(text);
