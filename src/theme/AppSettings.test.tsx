import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, render, renderHook, waitFor } from '@testing-library/react-native';

import { AppSettingsProvider, useAppSettings } from './AppSettings';
import { COLOR_VARIABLES, DARK_THEME_COLORS, LIGHT_THEME_COLORS } from './tokens';

beforeEach(async () => {
  await AsyncStorage.clear();
  jest.spyOn(console, 'log').mockImplementation();
});
afterEach(() => jest.restoreAllMocks());

async function openSettings() {
  const { result } = renderHook(useAppSettings, { wrapper: AppSettingsProvider });
  await waitFor(() => expect(result.current).not.toBeNull());
  return result;
}

const stored = async (key: string) => JSON.parse((await AsyncStorage.getItem(key)) ?? 'null') as unknown;

test('both modes have a six-digit colour for every variable', () => {
  const keys = COLOR_VARIABLES.map(({ key }) => key);
  for (const map of [DARK_THEME_COLORS, LIGHT_THEME_COLORS]) {
    expect(Object.keys(map)).toEqual(keys);
    for (const color of Object.values(map)) expect(color).toMatch(/^#[0-9A-F]{6}$/);
  }
});

test('starts dark, with every default', async () => {
  const settings = await openSettings();
  expect(settings.current).toMatchObject({
    themeMode: 'dark',
    theme: DARK_THEME_COLORS,
    dashboardPrefs: { showInsidePerimeter: true },
  });
});

test('lays what was saved over the defaults', async () => {
  await AsyncStorage.multiSet([
    ['sentrova_theme_mode', '"light"'],
    ['sentrova_theme_light_colors', '{"primary":"#2659D2"}'],
  ]);
  const settings = await openSettings();
  expect(settings.current.theme).toEqual({ ...LIGHT_THEME_COLORS, primary: '#2659D2' });
});

test('keeps what it had restored when a later setting is broken', async () => {
  const error = jest.spyOn(console, 'error').mockImplementation();
  await AsyncStorage.multiSet([
    ['sentrova_theme_mode', '"light"'],
    ['sentrova_fonts', 'no JSON'],
    ['sentrova_dashboard_prefs', '{"showInsidePerimeter":false}'],
  ]);
  const settings = await openSettings();
  expect(settings.current.themeMode).toBe('light');
  expect(settings.current.dashboardPrefs.showInsidePerimeter).toBe(true);
  expect(error).toHaveBeenCalledWith('[BOOT] AppSettingsProvider restore error:', expect.any(SyntaxError));
});

test('starts with the defaults when the phone does not answer, and takes late answers then', async () => {
  jest.useFakeTimers();
  const warn = jest.spyOn(console, 'warn').mockImplementation();
  let answer: (entries: [string, string | null][]) => void = () => {};
  jest.spyOn(AsyncStorage, 'multiGet').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)));
  const { result } = renderHook(useAppSettings, { wrapper: AppSettingsProvider });

  act(() => jest.advanceTimersByTime(2999));
  expect(result.current).toBeNull();
  act(() => jest.advanceTimersByTime(1));
  expect(result.current.themeMode).toBe('dark');
  expect(warn).toHaveBeenCalledTimes(1);

  act(() => result.current.setFont('primary', 'roboto'));
  await act(async () =>
    answer([
      ['', '"light"'],
      ['', null],
      ['', null],
      ['', '{"primary":"poppins"}'],
      ['', null],
      ['', null],
    ]),
  );
  expect(result.current.themeMode).toBe('light');
  expect(result.current.fonts.primary).toBe('roboto');
  jest.useRealTimers();
});

test('saves each change, and several in one go all count', async () => {
  const settings = await openSettings();
  const { setThemeColor, toggleThemeMode } = settings.current;
  act(() => {
    setThemeColor('light', 'primary', '#2659D2');
    setThemeColor('light', 'accent', '#0DA535');
  });
  expect(settings.current.theme).toEqual(DARK_THEME_COLORS);
  act(toggleThemeMode);
  expect(settings.current.theme).toEqual({ ...LIGHT_THEME_COLORS, primary: '#2659D2', accent: '#0DA535' });
  expect(await stored('sentrova_theme_light_colors')).toEqual(settings.current.theme);
  expect(await stored('sentrova_theme_mode')).toBe('light');
  expect(settings.current.setThemeColor).toBe(setThemeColor);

  act(settings.current.resetAll);
  expect(settings.current).toMatchObject({ themeMode: 'dark', lightColors: LIGHT_THEME_COLORS });
  expect(await stored('sentrova_theme_mode')).toBe('dark');
});

test('says what is missing outside its provider', () => {
  jest.spyOn(console, 'error').mockImplementation();
  const Reader = () => (useAppSettings(), null);
  expect(() => render(<Reader />)).toThrow('useAppSettings must be used within AppSettingsProvider');
});
