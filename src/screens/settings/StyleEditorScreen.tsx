/*
 * Draws the page for the app's look: a header with a back button, the style settings in their full
 * form, and a button that resets them. The reset comes from the same app settings that the theme
 * card reads, and it runs only once the user has confirmed it.
 */
import { useNavigation } from '@react-navigation/native';

import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { askFirst } from '@/services/ask';
import { OriginalColors, useAppSettings } from '@/theme/AppSettings';

import { StyleEditorSection } from './StyleEditorSection';

/** Changes how the app looks on this device; every change shows at once. */
export function StyleEditorScreen() {
  const navigation = useNavigation();
  const { resetAll } = useAppSettings();
  // The screen hands its own header to `Screen`, so the shared one is hidden to keep two from
  // showing.
  useHideSharedHeader();

  // `resetAll` is passed on as a function and not called here, so a tap on the button changes
  // nothing until the user answers "Reset".
  function askToReset() {
    askFirst(
      'Reset All Settings',
      'This will reset all colors, fonts, and logos to their defaults. Are you sure?',
      { yes: 'Reset', isDestructive: true, then: resetAll },
    );
  }

  return (
    <Screen header={<ScreenHeader title="Style Editor" onBack={navigation.goBack} />}>
      <StyleEditorSection variant="full" />
      <OriginalColors>
        <Column background="background" radius="md">
          <Button kind="caution" icon="refresh" label="Reset to Defaults" onPress={askToReset} />
        </Column>
      </OriginalColors>
    </Screen>
  );
}
