import { loadProjectEnv } from '@expo/env';
import type { ConfigContext, ExpoConfig } from 'expo/config';

/**
 * Adds the firm's own accounts at Expo, Google Maps and Firebase to app.json, as far as the environment names them. The app
 * also builds without them.
 */
export default function configure({ config, projectRoot }: ConfigContext): ExpoConfig {
  // Expo's commands read `.env.local` themselves, but Gradle doesn't. Without the project's id, it would leave out the
  // fingerprint that the app looks for at each start.
  loadProjectEnv(projectRoot, { silent: true });
  const projectId = process.env.EXPO_PROJECT_ID;
  const mapsKey = process.env.GOOGLE_MAPS_KEY;
  const googleServicesFile = process.env.GOOGLE_SERVICES_FILE;
  return {
    ...(config as ExpoConfig),
    android: {
      ...config.android,
      // The running app can't read this part of its configuration, so `extra.hasGoogleMaps` tells it whether there is a key.
      ...(mapsKey && { config: { googleMaps: { apiKey: mapsKey } } }),
      ...(googleServicesFile && { googleServicesFile }),
    },
    // Phones get an update only if it was made for the native code that they have.
    ...(projectId && {
      updates: {
        url: `https://u.expo.dev/${projectId}`,
        requestHeaders: { 'expo-channel-name': 'production' },
      },
      runtimeVersion: { policy: 'fingerprint' },
    }),
    extra: {
      hasGoogleMaps: Boolean(mapsKey),
      ...(projectId && { eas: { projectId } }),
    },
  };
}
