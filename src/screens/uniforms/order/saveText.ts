import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';

/** Saves what somebody wrote in the text editor. Where that fails, only they throw it away. */
export async function saveText(save: () => Promise<void>, failureMessage: string): Promise<void> {
  await attempt(save, {
    failureTitle: 'Error',
    failureMessage,
    tell: (title, message) =>
      showAlert(title, `${message}\n\nWhat you wrote is not saved yet.`, [
        { text: 'Discard', style: 'destructive' },
        { text: 'Try again', onPress: () => void saveText(save, failureMessage) },
      ]),
  });
}
