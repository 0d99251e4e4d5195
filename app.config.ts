import type { ConfigContext, ExpoConfig } from 'expo/config';

/** Adds to app.json what belongs to the firm's accounts with others: an app is built with them or does without. */
export default function configure({ config }: ConfigContext): ExpoConfig {
  const projectId = process.env.EXPO_PROJECT_ID;
  const mapsKey = process.env.GOOGLE_MAPS_KEY;
  const googleServicesFile = process.env.GOOGLE_SERVICES_FILE;
  return {
    ...(config as ExpoConfig),
    android: {
      ...config.android,
      // What the app itself can read of its configuration leaves this out.
      ...(mapsKey && { config: { googleMaps: { apiKey: mapsKey } } }),
      ...(googleServicesFile && { googleServicesFile }),
    },
    extra: {
      hasGoogleMaps: Boolean(mapsKey),
      ...(projectId && { eas: { projectId } }),
    },
  };
}
