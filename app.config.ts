import type { ConfigContext, ExpoConfig } from 'expo/config';

/** Adds to app.json what belongs to the firm's accounts with others: an app is built with them or does without. */
export default function configure({ config }: ConfigContext): ExpoConfig {
  const { EXPO_PROJECT_ID, GOOGLE_MAPS_KEY, GOOGLE_SERVICES_FILE } = process.env;
  return {
    ...(config as ExpoConfig),
    android: {
      ...config.android,
      // What the app itself can read of its configuration leaves this out.
      ...(GOOGLE_MAPS_KEY && { config: { googleMaps: { apiKey: GOOGLE_MAPS_KEY } } }),
      ...(GOOGLE_SERVICES_FILE && { googleServicesFile: GOOGLE_SERVICES_FILE }),
    },
    extra: {
      hasGoogleMaps: Boolean(GOOGLE_MAPS_KEY),
      ...(EXPO_PROJECT_ID && { eas: { projectId: EXPO_PROJECT_ID } }),
    },
  };
}
