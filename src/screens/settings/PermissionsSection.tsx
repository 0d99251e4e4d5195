/*
 * Lists the phone's permissions with their current state and leads to the system settings, where
 * they are changed. The states come from the onboarding context and are looked up by key for each
 * entry of `PERMISSIONS`. Three things refresh them: focus on the screen, a return from the system
 * settings and the row at the end.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { Badge, type BadgeTone } from '@/components/basics/Badge';
import type { IconName } from '@/components/basics/Icon';
import { RowGroup } from '@/components/lists/RowGroup';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import type { Permissions, PermissionState } from '@/lib/permissions';
import { showAlert } from '@/services/alert';
import { openAppSettings, watchReturnFromSettings } from '@/services/device/permissions';

import { BiometricRow } from './BiometricRow';
import { SettingsRow } from './SettingsRow';

/**
 * `Record` demands an entry for each `PermissionState`, so a new state fails to compile until it
 * has a label and a tone.
 */
const STATES: Record<PermissionState, { label: string; tone: BadgeTone }> = {
  granted: { label: 'Enabled', tone: 'success' },
  denied: { label: 'Disabled', tone: 'danger' },
  undetermined: { label: 'Not Set', tone: 'warning' },
};

interface PermissionText {
  /**
   * Looks up the state in `permissions` and is the row's React key as well, so each permission may
   * be listed only once.
   */
  permission: keyof Permissions;
  title: string;
  icon: IconName;
  reason: string;
}

const PERMISSIONS: PermissionText[] = [
  {
    permission: 'notifications',
    title: 'Push Notifications',
    icon: 'notifications-outline',
    reason: 'Shift updates, dispatch alerts, messages, and other time-sensitive events.',
  },
  {
    permission: 'location',
    title: 'Location',
    icon: 'location-outline',
    reason: 'Used during active shifts so dispatch and your team can see your position.',
  },
  {
    permission: 'locationBackground',
    title: 'Background Location',
    icon: 'navigate-outline',
    reason:
      "Only used when you opt in — for shift check-in geofences, and so RIDARU can track your unit's position to assign the closest one when dispatched.",
  },
  {
    permission: 'camera',
    title: 'Camera',
    icon: 'camera-outline',
    reason:
      'Capture photos and short videos for patient charts, incident reports, chat attachments, and your profile.',
  },
  {
    permission: 'microphone',
    title: 'Microphone',
    icon: 'mic-outline',
    reason: 'Voice-to-text dictation when adding treatment notes to patient charts.',
  },
  {
    permission: 'photoLibrary',
    title: 'Photo Library',
    icon: 'images-outline',
    reason: 'Attach existing photos and videos to chats, charts, reports, and your profile.',
  },
];

/** What the phone allows the app. This is read again when the user opens the settings or returns from the phone's own. */
export function PermissionsSection() {
  // `refreshPermissions` is the only dependency of the callback below. Without `useCallback`, the
  // effect would get a new function on each render and run again, and a refresh that causes a
  // render would then set off the next one.
  const { biometric, permissions, refreshPermissions } = useOnboarding();
  useFocusEffect(
    useCallback(() => {
      void refreshPermissions();
      // What `watchReturnFromSettings` returns becomes the cleanup of the focus effect. It runs
      // when the screen loses focus, so the watching doesn't pile up over several visits.
      return watchReturnFromSettings(() => void refreshPermissions());
    }, [refreshPermissions]),
  );

  // Waits for the refresh, so the alert comes after the new states have been read. The automatic
  // refreshes above call the context directly and show no alert.
  async function refresh() {
    await refreshPermissions();
    showAlert('Permissions Refreshed', 'Permission status has been updated.');
  }

  // The biometric row appears only where the phone offers it. The permission rows open the system
  // settings whatever their state is, even if it is already "Enabled".
  return (
    <RowGroup
      title="DEVICE PERMISSIONS"
      note="To change permissions, you'll be redirected to system settings."
    >
      {biometric.isAvailable && <BiometricRow />}
      {PERMISSIONS.map(({ permission, title, icon, reason }) => (
        <SettingsRow
          key={permission}
          icon={icon}
          title={title}
          subtitle={reason}
          badge={<Badge {...STATES[permissions[permission]]} />}
          onPress={openAppSettings}
        />
      ))}
      <SettingsRow icon="refresh-outline" title="Refresh Permissions" onPress={refresh} />
    </RowGroup>
  );
}
