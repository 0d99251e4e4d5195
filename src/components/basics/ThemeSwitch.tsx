/*
 * Takes the mode and its toggle from the app settings, and keeps no state itself.
 */
import { useAppSettings } from '@/theme/AppSettings';

import { IconButton } from './IconButton';

/** Switches between dark and light mode. */
export function ThemeSwitch() {
  const { themeMode, toggleThemeMode } = useAppSettings();
  const isDark = themeMode === 'dark';
  // Icon and label show where a tap leads: a sun in dark mode.
  return (
    <IconButton
      icon={isDark ? 'sunny-outline' : 'moon-outline'}
      label={isDark ? 'Switch to light mode' : 'Switch to dark mode'}
      background="surface"
      onPress={toggleThemeMode}
    />
  );
}
