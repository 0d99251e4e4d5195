import type { ConfigContext, ExpoConfig } from 'expo/config';

/**
 * Adds the firm's own accounts at Expo, Google Maps and Firebase to app.json, as far as the environment names them. The app
 * also builds without them.
 */
export default function configure({ config }: ConfigContext): ExpoConfig {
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
    extra: {
      hasGoogleMaps: Boolean(mapsKey),
      ...(projectId && { eas: { projectId } }),
    },
  };
}
