import { setBackgroundColorAsync } from 'expo-system-ui';
import { Appearance } from 'react-native';

/** The phone's bars, dialogs and keyboard are as dark or light as the app, and so is what shows behind it. */
export function setSystemMode(mode: 'dark' | 'light', background: string): void {
  Appearance.setColorScheme(mode);
  // Without it a keyboard or a turned phone uncovers a strip of another colour.
  setBackgroundColorAsync(background).catch(() => {});
}
