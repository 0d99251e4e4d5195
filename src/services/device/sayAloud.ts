import { AccessibilityInfo } from 'react-native';

/** To who hears the screen, also while the focus is elsewhere. */
export const sayAloud = (text: string) => AccessibilityInfo.announceForAccessibility(text);
