import { useNavigation } from '@react-navigation/native';

import { Button } from '../../components/Button';
import { Screen } from '../../components/Screen';
import { ScreenHeader } from '../../components/ScreenHeader';
import { useHideSharedHeader } from '../../contexts/useAppHeader';
import { showAlert } from '../../services/alert';
import { useAppSettings } from '../../theme/AppSettings';
import { StyleEditorSection } from './StyleEditorSection';

/** Changes how the app looks on this device; every change shows at once. */
export function StyleEditorScreen() {
  const navigation = useNavigation();
  const { resetAll } = useAppSettings();
  useHideSharedHeader();

  function askToReset() {
    showAlert(
      'Reset All Settings',
      'This will reset all colors, fonts, and logos to their defaults. Are you sure?',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Reset', style: 'destructive', onPress: resetAll },
      ],
    );
  }

  return (
    <Screen header={<ScreenHeader title="Style Editor" centered onBack={navigation.goBack} />}>
      <StyleEditorSection variant="full" />
      <Button kind="caution" icon="refresh" label="Reset to Defaults" onPress={askToReset} />
    </Screen>
  );
}
