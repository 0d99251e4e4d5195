/*
 * Draws a card with one switch that turns the app between dark and light, taking both the current
 * mode and the toggle from the app settings.
 */
import { SwitchRow } from '@/components/lists/SwitchRow';
import { useAppSettings } from '@/theme/AppSettings';

import { EditorCard } from './EditorCard';

export interface ThemeModeCardProps {
  showThemeCardHeader?: boolean;
  /**
   * Hides only the line under the switch. The card's own title and subtitle go with
   * `showThemeCardHeader`.
   */
  showThemeDescription?: boolean;
}

export function ThemeModeCard({
  showThemeCardHeader = true,
  showThemeDescription = true,
}: ThemeModeCardProps) {
  const { themeMode, toggleThemeMode } = useAppSettings();
  // The switch is on for light: with `themeMode` 'dark' this is true, so the switch gets `value`
  // false.
  const isDark = themeMode === 'dark';
  const header = {
    title: 'Theme Mode',
    subtitle: 'Toggle between dark and light appearance for the entire app.',
  };
  const description = isDark
    ? 'Using darker colors for better night viewing'
    : 'Using lighter colors for daytime use';
  return (
    <EditorCard {...(showThemeCardHeader && header)}>
      <SwitchRow
        icon={isDark ? 'moon' : 'sunny'}
        title={isDark ? 'Dark Mode' : 'Light Mode'}
        subtitle={showThemeDescription ? description : undefined}
        value={!isDark}
        onValueChange={toggleThemeMode}
      />
    </EditorCard>
  );
}
