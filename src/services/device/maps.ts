import { isRunningInExpoGo } from 'expo';
import Constants from 'expo-constants';
import { Platform } from 'react-native';

/** On Android a map without a Google Maps key ends the app. Expo Go brings one of its own. */
export function canDrawMaps(): boolean {
  return (
    Platform.OS !== 'android' || isRunningInExpoGo() || Constants.expoConfig?.extra?.hasGoogleMaps === true
  );
}
