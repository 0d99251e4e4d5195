import { Alert } from 'react-native';

import { areAlertsMuted, queueAlert, type AlertButton } from './alertQueue';

const MAX_BUTTONS_ON_ANDROID = 3;

/** Tells or asks something that can't wait. Without buttons there is an "OK". */
export function showAlert(title: string, message?: string, buttons?: AlertButton[]): void {
  // Android leaves out the buttons after the third, the way out among them.
  if (buttons && buttons.length > MAX_BUTTONS_ON_ANDROID) {
    queueAlert(title, message, buttons);
    return;
  }
  if (areAlertsMuted()) return;
  const cancel = buttons?.find(({ style }) => style === 'cancel');
  Alert.alert(title, message, buttons, { cancelable: cancel !== undefined, onDismiss: cancel?.onPress });
}
