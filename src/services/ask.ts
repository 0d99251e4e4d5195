import { showAlert } from './alert';

interface Answers {
  yes: string;
  no?: string;
  isDestructive?: boolean;
}

/** A question with two answers. Whoever leaves it says no. */
export function ask(title: string, question: string, { yes, no = 'Cancel', isDestructive }: Answers) {
  return new Promise<boolean>((resolve) =>
    showAlert(title, question, [
      { text: no, style: 'cancel', onPress: () => resolve(false) },
      { text: yes, style: isDestructive ? 'destructive' : 'default', onPress: () => resolve(true) },
    ]),
  );
}

/** Says what failed, and offers another try. */
export const offerAgain = (title: string, message: string, tryAgain: () => unknown) =>
  showAlert(title, message, [
    { text: 'Cancel', style: 'cancel' },
    { text: 'Try again', onPress: () => void tryAgain() },
  ]);
