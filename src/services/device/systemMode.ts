import { setBackgroundColorAsync } from 'expo-system-ui';
import { Appearance } from 'react-native';

/** Makes the phone's bars, dialogs and keyboard as dark or light as the app. */
export function setSystemMode(mode: 'dark' | 'light', background: string): void {
  Appearance.setColorScheme(mode);
  // Otherwise a strip in another color shows when the keyboard closes or the phone is turned.
  setBackgroundColorAsync(background).catch(() => {});
}
