import AsyncStorage from '@react-native-async-storage/async-storage';
import { createContext, useContext, useEffect, useMemo, useState, type ReactNode } from 'react';

import { createStore, useStore, type Store } from '../lib/state/store';
import {
  DARK_THEME_COLORS,
  DEFAULT_FONTS,
  LIGHT_THEME_COLORS,
  type FontRole,
  type ThemeColor,
  type ThemeColors,
} from './tokens';

export type ThemeMode = 'dark' | 'light';

export interface Logos {
  fullLogo: string | null;
  iconLogo: string | null;
  lightVariant: string | null;
  darkVariant: string | null;
}

export interface DashboardPrefs {
  showInsidePerimeter: boolean;
}

export const DEFAULT_LOGOS: Logos = { fullLogo: null, iconLogo: null, lightVariant: null, darkVariant: null };
export const DEFAULT_DASHBOARD_PREFS: DashboardPrefs = { showInsidePerimeter: true };

/** What is kept on the phone: it belongs to the device and stays when somebody else signs in. */
interface Settings {
  themeMode: ThemeMode;
  darkColors: ThemeColors;
  lightColors: ThemeColors;
  fonts: Record<FontRole, string>;
  logos: Logos;
  dashboardPrefs: DashboardPrefs;
}

const DEFAULTS: Settings = {
  themeMode: 'dark',
  darkColors: DARK_THEME_COLORS,
  lightColors: LIGHT_THEME_COLORS,
  fonts: DEFAULT_FONTS,
  logos: DEFAULT_LOGOS,
  dashboardPrefs: DEFAULT_DASHBOARD_PREFS,
};

/** The settings are restored in this order. */
const STORAGE_KEYS: Record<keyof Settings, string> = {
  themeMode: 'sentrova_theme_mode',
  darkColors: 'sentrova_theme_dark_colors',
  lightColors: 'sentrova_theme_light_colors',
  fonts: 'sentrova_fonts',
  logos: 'sentrova_logos',
  dashboardPrefs: 'sentrova_dashboard_prefs',
};
const SETTING_NAMES = Object.keys(STORAGE_KEYS) as (keyof Settings)[];

const RESTORE_LIMIT_MS = 3000;

interface Operations {
  setThemeMode(mode: ThemeMode): void;
  toggleThemeMode(): void;
  setThemeColor(mode: ThemeMode, key: ThemeColor, value: string): void;
  resetThemeColors(mode?: ThemeMode): void;
  setFont(role: FontRole, key: string): void;
  resetFonts(): void;
  setLogo(kind: keyof Logos, value: string | null): void;
  resetLogos(): void;
  setDashboardPref<Key extends keyof DashboardPrefs>(key: Key, value: DashboardPrefs[Key]): void;
  resetDashboardPrefs(): void;
  resetAll(): void;
}

export interface AppSettings extends Settings, Operations {
  /** The colors of the current mode. */
  theme: ThemeColors;
  themeColors: ThemeColors;
}

const AppSettingsContext = createContext<AppSettings | null>(null);

export function AppSettingsProvider({ children }: { children: ReactNode }) {
  const [store] = useState(() => createStore(DEFAULTS));
  const [operations] = useState(() => makeOperations(store));
  const settings = useStore(store);
  const [restored, setRestored] = useState(false);

  useEffect(() => {
    console.log('[BOOT] AppSettingsProvider restore starting');
    const limit = setTimeout(() => {
      console.warn('[BOOT] AppSettingsProvider: restore timed out after 3s, using defaults');
      setRestored(true);
    }, RESTORE_LIMIT_MS);

    restore(store)
      .catch((error) => console.error('[BOOT] AppSettingsProvider restore error:', error))
      .finally(() => {
        clearTimeout(limit);
        setRestored(true);
      });
    return () => clearTimeout(limit);
  }, [store]);

  const value = useMemo(() => {
    const theme = settings.themeMode === 'dark' ? settings.darkColors : settings.lightColors;
    return { ...settings, ...operations, theme, themeColors: theme };
  }, [settings, operations]);

  if (!restored) return null;
  return <AppSettingsContext.Provider value={value}>{children}</AppSettingsContext.Provider>;
}

interface OriginalColorsProps {
  /** The mode to use in place of the user's own, for parts that look the same in both modes. */
  mode?: ThemeMode;
  /** Colors that differ in this part of the app. */
  changes?: Partial<ThemeColors>;
  children: ReactNode;
}

/**
 * Shows its children in the app's original colors. They stay readable whatever colors somebody has chosen: above all the
 * buttons that undo that choice.
 */
export function OriginalColors({ mode, changes, children }: OriginalColorsProps) {
  const settings = useAppSettings();
  const themeMode = mode ?? settings.themeMode;
  const theme = { ...(themeMode === 'dark' ? DARK_THEME_COLORS : LIGHT_THEME_COLORS), ...changes };
  return (
    <AppSettingsContext.Provider value={{ ...settings, themeMode, theme, themeColors: theme }}>
      {children}
    </AppSettingsContext.Provider>
  );
}

export function useAppSettings(): AppSettings {
  const settings = useContext(AppSettingsContext);
  if (!settings) throw new Error('useAppSettings must be used within AppSettingsProvider');
  return settings;
}

/** Every change starts from what is held now, so that several in one go all count. */
function makeOperations(store: Store<Settings>): Operations {
  const held = store.current;
  function change(changes: Partial<Settings>) {
    store.change(changes);
    void save(changes);
  }
  return {
    setThemeMode: (themeMode) => change({ themeMode }),
    toggleThemeMode: () => change({ themeMode: held().themeMode === 'dark' ? 'light' : 'dark' }),
    setThemeColor(mode, key, value) {
      const map = mode === 'dark' ? 'darkColors' : 'lightColors';
      change({ [map]: { ...held()[map], [key]: value } });
    },
    resetThemeColors(mode) {
      if (mode !== 'light') change({ darkColors: DARK_THEME_COLORS });
      if (mode !== 'dark') change({ lightColors: LIGHT_THEME_COLORS });
    },
    setFont: (role, key) => change({ fonts: { ...held().fonts, [role]: key } }),
    resetFonts: () => change({ fonts: DEFAULT_FONTS }),
    setLogo: (kind, value) => change({ logos: { ...held().logos, [kind]: value } }),
    resetLogos: () => change({ logos: DEFAULT_LOGOS }),
    setDashboardPref: (key, value) => change({ dashboardPrefs: { ...held().dashboardPrefs, [key]: value } }),
    resetDashboardPrefs: () => change({ dashboardPrefs: DEFAULT_DASHBOARD_PREFS }),
    resetAll: () => change(DEFAULTS),
  };
}

async function save(changes: Partial<Settings>): Promise<void> {
  const entries = Object.entries(changes) as [keyof Settings, unknown][];
  try {
    await AsyncStorage.multiSet(entries.map(([name, value]) => [STORAGE_KEYS[name], JSON.stringify(value)]));
  } catch {
    // The phone couldn't store the change. It still holds until the app ends.
  }
}

/** Lays what was stored over what is held. A setting that has been changed meanwhile keeps the change. */
async function restore({ current, change }: Store<Settings>): Promise<void> {
  const before = current();
  const stored = await AsyncStorage.multiGet(SETTING_NAMES.map((name) => STORAGE_KEYS[name]));
  for (const [index, name] of SETTING_NAMES.entries()) {
    const text = stored[index]?.[1];
    if (!text || current()[name] !== before[name]) continue;
    const value: unknown = JSON.parse(text);
    if (name === 'themeMode') {
      if (value === 'dark' || value === 'light') change({ themeMode: value });
    } else {
      change({ [name]: { ...before[name], ...(value as object) } });
    }
  }
}
