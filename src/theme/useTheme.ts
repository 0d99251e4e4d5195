import { useAppSettings } from './AppSettings';

/** The appearance in short: the colors of the current mode and what changes the mode. */
export function useTheme() {
  const { theme, themeMode, setThemeMode, toggleThemeMode, fonts } = useAppSettings();
  return {
    colors: theme,
    mode: themeMode,
    setMode: setThemeMode,
    toggleMode: toggleThemeMode,
    fonts,
    isDark: themeMode === 'dark',
    isLight: themeMode === 'light',
  };
}
