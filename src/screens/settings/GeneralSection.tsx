/*
 * Shows the general settings: theme mode, style editor, dashboard panel and auto-lock. The values
 * come from the app settings and the session lock, and changes go straight back to them, so the
 * section has no state of its own.
 */
import { useNavigation } from '@react-navigation/native';

import { RowGroup } from '@/components/lists/RowGroup';
import { useSessionLock } from '@/contexts/session/SessionLockProvider';
import { showAlert } from '@/services/alert';
import { useAppSettings } from '@/theme/AppSettings';

import { SettingsRow, SettingsSwitchRow } from './SettingsRow';

/**
 * Written without a full stop because the row shows it as a subtitle; the alert adds one.
 */
const AUTO_LOCK_REASON = 'Lock the app after a period of inactivity to protect patient data';

export function GeneralSection() {
  const { navigate } = useNavigation();
  const { themeMode, toggleThemeMode, dashboardPrefs, setDashboardPref } = useAppSettings();
  const { autoLockMinutes, lockOptions, setAutoLockMinutes } = useSessionLock();
  // The switch stands for light mode, and its title names the current mode. In dark mode it reads
  // "Dark Mode" and is off; pressing it gives "Light Mode", switched on.
  const isDark = themeMode === 'dark';

  function chooseAutoLock() {
    // The alert serves as the picker, with one button for each time on offer. The current time is
    // marked by the `cancel` style, yet pressing it still sets that time again.
    const buttons = lockOptions.map((minutes) => ({
      text: minutesText(minutes),
      style: minutes === autoLockMinutes ? ('cancel' as const) : undefined,
      onPress: () => void setAutoLockMinutes(minutes),
    }));
    showAlert('Auto-Lock', `${AUTO_LOCK_REASON}.`, buttons);
  }

  return (
    <RowGroup title="GENERAL">
      <SettingsSwitchRow
        icon={isDark ? 'moon-outline' : 'sunny-outline'}
        title={isDark ? 'Dark Mode' : 'Light Mode'}
        value={!isDark}
        onValueChange={toggleThemeMode}
      />
      <SettingsRow
        icon="color-palette-outline"
        title="Style Editor"
        subtitle="Change the colors of each mode"
        onPress={() => navigate('StyleEditor')}
      />
      <SettingsSwitchRow
        icon="megaphone-outline"
        title="Show Inside the Perimeter"
        subtitle="Display the community feed panel on your Dashboard"
        value={dashboardPrefs.showInsidePerimeter}
        onValueChange={(shown) => setDashboardPref('showInsidePerimeter', shown)}
      />
      <SettingsRow
        icon="timer-outline"
        title="Auto-Lock"
        subtitle={AUTO_LOCK_REASON}
        value={minutesText(autoLockMinutes)}
        onPress={chooseAutoLock}
      />
    </RowGroup>
  );
}

/**
 * Only 1 takes the singular, so 5 gives "5 minutes".
 */
function minutesText(minutes: number): string {
  return minutes === 1 ? '1 minute' : `${minutes} minutes`;
}
