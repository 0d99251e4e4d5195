/*
 * Tests the style editor through its real route: entering colors, applying them, editing the other
 * mode and resetting. Each test starts with `openEditor`, changes colors as a user would, and then
 * checks the color of the "Colors" title or what is in storage. The title serves as the probe
 * because it is drawn in the primary text color.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import { StyleSheet } from 'react-native';

import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';
import { contrastBetween, TEXT_CONTRAST } from '@/theme/ink';
import { DARK_THEME_COLORS, LIGHT_THEME_COLORS } from '@/theme/tokens';
import { showAlert } from '@/services/alert';

import { settingsRoutes, type SettingsRoutes } from './routes';

// No alert is drawn here, so a test that needs an answer takes the button from the recorded call
// and runs its handler.
jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));

const Stack = createNativeStackNavigator<SettingsRoutes>();

/**
 * The storage must be cleared before rendering, or the app would start with colors kept by an
 * earlier test.
 */
async function openEditor() {
  jest.spyOn(console, 'log').mockImplementation();
  await AsyncStorage.clear();
  await renderInApp(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="StyleEditor" {...settingsRoutes.StyleEditor} />
      </Stack.Navigator>
    </NavigationContainer>,
  );
  await screen.findByText('Colors');
}

/**
 * A style can be a nested array, so it is flattened before the color is read.
 */
const colorOf = (text: string) => StyleSheet.flatten(screen.getByText(text).props.style).color;
const titleColor = () => colorOf('Colors');
/**
 * Until something is stored, `getItem` gives null, which `JSON.parse` returns as null. The matcher
 * then fails and a surrounding `waitFor` tries again.
 */
const storedColors = async (mode: 'dark' | 'light') =>
  JSON.parse((await AsyncStorage.getItem(`sentrova_theme_${mode}_colors`))!);

/**
 * Leaves the color as a draft in the open dialog; the caller presses "Apply Color". The variable's
 * card must be unfolded first, which is why tests press "Text" before "Primary Text" but not
 * before "Primary".
 */
function enterColor(variable: string, color: string) {
  fireEvent.press(screen.getByText(variable));
  fireEvent.changeText(screen.getByLabelText('Hex color'), color);
}

test('a colour shows at once everywhere, and is kept in the form that tints need', async () => {
  await openEditor();
  fireEvent.press(screen.getByText('Text'));
  enterColor('Primary Text', '#aBc');
  // The dialog holds a valid color by now, but the title keeps the default until it is applied.
  expect(titleColor()).toBe('#FFFFFF');
  press('Apply Color');
  expect(titleColor()).toBe('#aaBBcc');
  // The screen changes at once, while the write to storage is asynchronous and has to be waited
  // for.
  await waitFor(async () => expect(await storedColors('dark')).toMatchObject({ textPrimary: '#aaBBcc' }));
});

// The columns are the text, whether the error shows and whether the button works. An empty text is
// the special case: it can't be applied, yet it isn't called wrong.
test.each([
  ['', false, false],
  ['abc', true, false],
  ['#12345', true, false],
  ['#12345G', true, false],
  ['#fff', false, true],
])('%j is told to be wrong: %s, and can be applied: %s', async (text, isWrong, canApply) => {
  await openEditor();
  enterColor('Primary', text);
  expect(screen.queryByText('Invalid hex') !== null).toBe(isWrong);
  const apply = screen.getByRole('button', { name: 'Apply Color' });
  if (canApply) expect(apply).toBeEnabled();
  else expect(apply).toBeDisabled();
});

test('errors on dark cards can still be read over a light background', async () => {
  await openEditor();
  // Only the background turns light; the cards keep their dark default. An error color fitted to
  // the background would then be hard to read on a card, so the contrast is measured against the
  // card.
  enterColor('Background', '#FFFFFF');
  press('Apply Color');
  enterColor('Primary', 'abc');
  const contrast = contrastBetween(colorOf('Invalid hex'), DARK_THEME_COLORS.card);
  expect(contrast).toBeGreaterThanOrEqual(TEXT_CONTRAST);
});

test("the other mode's colours are edited without changing what shows, until a reset", async () => {
  const alert = jest.mocked(showAlert);
  await openEditor();
  fireEvent.press(screen.getByRole('tab', { name: 'Light Mode Colors' }));
  fireEvent.press(screen.getByText('Text'));
  enterColor('Primary Text', '#123456');
  press('Apply Color');
  // The title still has the dark mode's color, since the edit went to the light one. After the
  // switch below it shows `#123456`.
  expect(titleColor()).toBe('#FFFFFF');
  fireEvent.press(screen.getByRole('switch', { name: 'Dark Mode' }));
  expect(titleColor()).toBe('#123456');

  press('Reset to Defaults');
  // The third argument of `showAlert` is the list of buttons. The reset runs only when the handler
  // of "Reset" is called.
  const reset = alert.mock.lastCall![2]!.find(({ text }) => text === 'Reset')!;
  await waitFor(() => reset.onPress!());
  // Finding the switch under this name shows that the reset has also brought back dark mode.
  screen.getByRole('switch', { name: 'Dark Mode' });
  expect(await storedColors('light')).toEqual(LIGHT_THEME_COLORS);
});

test('a preset that is tapped changes nothing before it is applied', async () => {
  await openEditor();
  fireEvent.press(screen.getByText('Primary'));
  fireEvent.press(screen.getByLabelText('#2659D2'));
  expect(screen.getByLabelText('Hex color').props.value).toBe('#2659D2');
  press('Close');
  // Each row prints its stored color, so the missing text shows that the dialog is gone and the
  // preset wasn't kept.
  expect(screen.queryByText('#2659D2')).toBeNull();
});
