import { useAppSettings } from '@/theme/AppSettings';

import { IconButton } from './IconButton';

/** Between the dark and the light look. */
export function ThemeSwitch() {
  const { themeMode, toggleThemeMode } = useAppSettings();
  const isDark = themeMode === 'dark';
  return (
    <IconButton
      icon={isDark ? 'sunny-outline' : 'moon-outline'}
      label={isDark ? 'Switch to light mode' : 'Switch to dark mode'}
      background="surface"
      onPress={toggleThemeMode}
    />
  );
}
