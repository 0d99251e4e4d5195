import { SwitchRow } from '../../components/SwitchRow';
import { useAppSettings } from '../../theme/AppSettings';
import { EditorCard } from './EditorCard';

export function ThemeModeCard() {
  const { themeMode, toggleThemeMode } = useAppSettings();
  const isDark = themeMode === 'dark';
  return (
    <EditorCard title="Theme Mode" subtitle="Toggle between dark and light appearance for the entire app.">
      <SwitchRow
        icon={isDark ? 'moon' : 'sunny'}
        title={isDark ? 'Dark Mode' : 'Light Mode'}
        subtitle={
          isDark ? 'Using darker colors for better night viewing' : 'Using lighter colors for daytime use'
        }
        value={!isDark}
        onValueChange={toggleThemeMode}
      />
    </EditorCard>
  );
}
