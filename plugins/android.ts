import {
  AndroidConfig,
  WarningAggregator,
  withDangerousMod,
  withAndroidManifest,
  withAndroidStyles,
  withGradleProperties,
  withMainActivity,
  withMainApplication,
  type ConfigPlugin,
} from 'expo/config-plugins';

/**
 * Changes of the phone's settings that the app itself adapts to. For all others Android restarts the app's activity, and a
 * picture that is being taken gets lost.
 */
const DRAWN_BY_ITSELF = ['fontScale', 'locale', 'layoutDirection', 'navigation'];

const withLastingActivity: ConfigPlugin = (config) =>
  withAndroidManifest(config, (changed) => {
    const activity = AndroidConfig.Manifest.getMainActivityOrThrow(changed.modResults);
    const known = activity.$['android:configChanges']?.split('|') ?? [];
    activity.$['android:configChanges'] = [...new Set([...known, ...DRAWN_BY_ITSELF])].join('|');
    return changed;
  });

/**
 * Has Android break lines by the widths that React Native measures. From Android 15 on, some texts would otherwise lose their
 * last word (react-native 53286).
 */
const withMeasuredLines: ConfigPlugin = (config) =>
  withAndroidStyles(config, (changed) => {
    changed.modResults = AndroidConfig.Styles.assignStylesValue(changed.modResults, {
      add: true,
      parent: AndroidConfig.Styles.getAppThemeGroup(),
      name: 'android:useBoundsForWidth',
      value: 'false',
    });
    return changed;
  });

/** Settings of the build, by their names in `gradle.properties`. */
const BUILD_SETTINGS = {
  // The app stores drafts, unsent work and the data that it shows without a network. The storage module's usual limit is 6 MB.
  AsyncStorage_db_size_in_MB: '50',
  // With the usual 512 MB for classes, a release build can run out of memory.
  'org.gradle.jvmargs': '-Xmx4096m -XX:MaxMetaspaceSize=1536m',
};

const withBuildSettings: ConfigPlugin = (config) =>
  withGradleProperties(config, (changed) => {
    const others = changed.modResults.filter(
      (item) => item.type !== 'property' || !(item.key in BUILD_SETTINGS),
    );
    const ours = Object.entries(BUILD_SETTINGS).map(([key, value]) => ({
      type: 'property' as const,
      key,
      value,
    }));
    changed.modResults = [...others, ...ours];
    return changed;
  });

const BAR_FOLLOWS_MODE = `
  /** The system's bar below the app is as dark or light as the app itself. */
  override fun onConfigurationChanged(newConfig: android.content.res.Configuration) {
    super.onConfigurationChanged(newConfig)
    val night = newConfig.uiMode and android.content.res.Configuration.UI_MODE_NIGHT_MASK
    androidx.core.view.WindowCompat.getInsetsController(window, window.decorView).isAppearanceLightNavigationBars =
      night != android.content.res.Configuration.UI_MODE_NIGHT_YES
  }
`;

/**
 * Keeps the system's navigation bar as dark or light as the app. React Native sets it only when the activity starts, before
 * the app has chosen its mode.
 */
const withBarInAppsMode: ConfigPlugin = (config) =>
  withMainActivity(config, (changed) => {
    const { contents } = changed.modResults;
    if (contents.includes('onConfigurationChanged')) return changed;
    const end = contents.lastIndexOf('}');
    changed.modResults.contents = `${contents.slice(0, end)}${BAR_FOLLOWS_MODE}}\n`;
    return changed;
  });

const LAST_AT_START = 'ApplicationLifecycleDispatcher.onApplicationCreate(this)\n';
const AT_START = `\
    // Otherwise a tap on a text field can close the app (react-native 57951).
    runCatching {
      val flags = object : com.facebook.react.internal.featureflags.ReactNativeNewArchitectureFeatureFlagsDefaults() {
        override fun fixFindShadowNodeByTagRaceCondition() = true
      }
      com.facebook.react.internal.featureflags.ReactNativeFeatureFlags.dangerouslyForceOverride(flags)
    }
    // Otherwise background tasks belong to the first run of the app's code, and end with it (expo 48936, 49495).
    runCatching { expo.modules.taskManager.TaskManagerPackage().getTaskServiceImpl(this) }
    runCatching {
      com.facebook.react.modules.network.NetworkingModule.setCustomClientBuilder {
        // Ends connections that no longer answer, as when a Wi-Fi loses its internet (react-native 19709, 29624). In a crowd,
        // an answer can take 20 seconds.
        it.pingInterval(30, java.util.concurrent.TimeUnit.SECONDS)
        // Usually only five requests go out at a time, and a save behind them can be given up before its turn. With many more
        // than ten, a thin line would be busy with new connections. All requests share the dispatcher of this client.
        it.build().dispatcher.maxRequestsPerHost = 10
      }
    }
    // Ends a live connection that doesn't open. An open one may stay silent.
    runCatching { com.facebook.react.modules.websocket.WebSocketModule.setCustomClientBuilder { it.readTimeout(30, java.util.concurrent.TimeUnit.SECONDS) } }
`;

/** Against bugs that can only be avoided before the app's own code runs. */
const withLinesAtStart: ConfigPlugin = (config) =>
  withMainApplication(config, (changed) => {
    const { contents } = changed.modResults;
    if (contents.includes(AT_START)) return changed;
    changed.modResults.contents = contents.replace(LAST_AT_START, LAST_AT_START + AT_START);
    return changed;
  });

/**
 * Warns when an app is built without the settings that phones need to ring for calls. This is no error, as everything else
 * works without them.
 */
const withWordOnMissingPushes: ConfigPlugin = (config) =>
  withDangerousMod(config, [
    'android',
    (made) => {
      const missing = [
        !made.android?.googleServicesFile && 'GOOGLE_SERVICES_FILE',
        !made.extra?.eas?.projectId && 'EXPO_PROJECT_ID',
      ].filter(Boolean);
      if (missing.length > 0) {
        const text =
          `Phones never ring for calls with an app that is made without ${missing.join(' and ')}. ` +
          'Once set, run "npx expo prebuild --clean --platform android" again.';
        WarningAggregator.addWarningAndroid('notifications', text);
      }
      return made;
    },
  ]);

/** Settings of the Android app that have no place in app.json. */
const withAndroidSettings: ConfigPlugin = (config) =>
  withWordOnMissingPushes(
    withLinesAtStart(withBarInAppsMode(withBuildSettings(withMeasuredLines(withLastingActivity(config))))),
  );

export default withAndroidSettings;
