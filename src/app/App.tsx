import { StatusBar } from 'expo-status-bar';
import { initialWindowMetrics, SafeAreaProvider } from 'react-native-safe-area-context';

import { AlertHost } from '../components/AlertHost';
import { AppSettingsProvider, useAppSettings } from '../theme/AppSettings';
import { ConnectionScreen } from './ConnectionScreen';
import { useAppFonts } from './useAppFonts';

export function App() {
  const fontsReady = useAppFonts();
  if (!fontsReady) return null;
  return (
    <SafeAreaProvider initialMetrics={initialWindowMetrics}>
      <AppSettingsProvider>
        <AppContent />
      </AppSettingsProvider>
    </SafeAreaProvider>
  );
}

function AppContent() {
  const { themeMode } = useAppSettings();
  return (
    <>
      <StatusBar style={themeMode === 'dark' ? 'light' : 'dark'} />
      <ConnectionScreen />
      <AlertHost />
    </>
  );
}
