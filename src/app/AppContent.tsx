import { StatusBar } from 'expo-status-bar';
import { useEffect } from 'react';
import { AppState, View } from 'react-native';

import { readWaiting } from '../api/chat/store/storage';
import { useAuth } from '../contexts/session/AuthProvider';
import { useMayChange } from '../contexts/session/ImpersonationProvider';
import { afterStart } from '../lib/state/afterStart';
import { dropStrayFiles } from '../services/unsent/drafts';
import { recordClientInfo } from '../services/reports/clientInfo';
import { flushUsage } from '../services/reports/usageReport';
import { dropLostRecordings } from '../services/device/localFile';
import { setSystemMode } from '../services/device/systemMode';
import { dropOldCopies } from '../services/phoneStore';
import { recallClock } from '../services/serverClock';
import { useAppSettings } from '../theme/AppSettings';
import { RootNavigator } from './RootNavigator';
import { useLostMedia } from './useLostMedia';
import { useNotificationTaps } from './useNotificationTaps';

/** Shows the screens, and runs what the whole app needs, such as opening the notifications that the user taps. */
export function AppContent() {
  const { themeMode, theme } = useAppSettings();
  useClientReports();
  useNotificationTaps();
  useLostMedia();
  useEffect(() => setSystemMode(themeMode, theme.background), [themeMode, theme.background]);
  useEffect(() => void recallClock(), []);
  useEffect(() => afterStart(() => void dropOldCopies().catch(() => {})), []);
  useEffect(() => afterStart(() => void dropStrayFiles(readWaiting).catch(() => {})), []);
  useEffect(() => afterStart(() => void dropLostRecordings().catch(() => {})), []);
  return (
    <View style={{ flex: 1 }}>
      <StatusBar style={themeMode === 'dark' ? 'light' : 'dark'} />
      <RootNavigator />
    </View>
  );
}

/**
 * Reports the device and the app's version under the signed-in person's own name only, never while an administrator looks at
 * the app as somebody else.
 */
function useClientReports(): void {
  const { user } = useAuth();
  const mayChange = useMayChange();
  const userId = mayChange ? user?.chatUserId : null;
  useEffect(() => {
    if (!userId) return;
    const callOff = afterStart(() => void recordClientInfo(userId, { force: true }));
    const listener = AppState.addEventListener('change', (appNow) => {
      if (appNow === 'active') void recordClientInfo(userId);
      if (appNow === 'background') void flushUsage();
    });
    return () => {
      callOff();
      listener.remove();
    };
  }, [userId]);
}
