type Modules = Record<string, object>;
type Done = (errors?: null, found?: unknown) => void;

/** Modules that only exist in a debug build, in Expo Go or on another system. */
const ABSENT = ['EXDevLauncher', 'ExpoGo', 'ExpoObserve', 'PlatformLocalStorage', 'RNC_AsyncSQLiteDBStorage'];

const allowed = { granted: true, status: 'granted', canAskAgain: true };
export const SCREEN_SIZE = { width: 390, height: 844 };
const display = { ...SCREEN_SIZE, scale: 2, fontScale: 1 };

const PLAIN: Modules = {
  AppState: { getConstants: () => ({ initialAppState: 'active' }) },
  DeviceInfo: { getConstants: () => ({ Dimensions: { window: display, screen: display } }) },
  ExpoNetwork: {
    getNetworkStateAsync: async () => ({ type: 'WIFI', isConnected: true, isInternetReachable: true }),
  },
  ExpoNotificationPresenter: { getPresentedNotificationsAsync: async () => [] },
  ExpoUpdates: { manifestString: null },
  ExponentConstants: { manifest: { name: 'Sentrova', slug: 'sentrova' } },
  /** Every animation ends at once. */
  NativeAnimatedModule: {
    startAnimatingNode: (_id: number, _value: number, _way: object, tell: (end: object) => void) =>
      setTimeout(tell, 0, { finished: true }),
  },
  NativeMicrotasksCxx: { queueMicrotask },
  NativePerformanceCxx: { now: () => performance.now() },
  PlatformConstants: { getConstants: () => ({ Version: 36, reactNativeVersion: {} }) },
};

/**
 * Stands in for a native object. It does what `known` does. All its other functions do nothing, except that every permission
 * is granted.
 */
export function standIn(known: object): object {
  return new Proxy(known, {
    get(_, name) {
      if (name in known || typeof name === 'symbol' || name.startsWith('__')) return Reflect.get(known, name);
      if (name.endsWith('PermissionsAsync')) return async () => allowed;
      return name.endsWith('Async') ? async () => {} : function () {};
    },
  });
}

/** The native modules of React Native and Expo, which the app asks for by name. */
export function offerModules(special: Modules): object {
  const known: Modules = { ...PLAIN, ...createStores(), ...special };
  const offered = new Map<string, object>();
  return new Proxy(known, {
    get(_, name: string) {
      if (ABSENT.includes(name)) return null;
      if (!offered.has(name)) offered.set(name, standIn({ getConstants: () => ({}), ...known[name] }));
      return offered.get(name);
    },
  });
}

function createStores(): Modules {
  const stored = new Map<string, string>();
  const secrets = new Map<string, string>();
  return {
    RNCAsyncStorage: {
      getAllKeys: (done: Done) => done(null, [...stored.keys()]),
      multiGet: (keys: string[], done: Done) => {
        const found = keys.map((key) => [key, stored.get(key) ?? null]);
        done(null, found);
      },
      multiSet: (entries: [string, string][], done: Done) => {
        entries.forEach(([key, value]) => stored.set(key, value));
        done();
      },
      multiRemove: (keys: string[], done: Done) => {
        keys.forEach((key) => stored.delete(key));
        done();
      },
    },
    ExpoSecureStore: {
      getValueWithKeyAsync: async (key: string) => secrets.get(key) ?? null,
      setValueWithKeyAsync: async (value: string, key: string) => void secrets.set(key, value),
      deleteValueWithKeyAsync: async (key: string) => void secrets.delete(key),
    },
  };
}
