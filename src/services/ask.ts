import { showAlert } from './alert';

interface Answers {
  yes: string;
  no?: string;
  isDestructive?: boolean;
}

/** Asks before it does something: `askFirst('Delete task', 'For everybody?', { yes: 'Delete', then: remove })`. */
export function askFirst(
  title: string,
  question: string | undefined,
  { yes, no = 'Cancel', isDestructive, then }: Answers & { then: () => unknown },
): void {
  showAlert(title, question, [
    { text: no, style: 'cancel' },
    { text: yes, style: isDestructive ? 'destructive' : 'default', onPress: () => void then() },
  ]);
}

/** Asks a question with two answers. Leaving it without an answer means no. */
export function ask(title: string, question: string, { yes, no = 'Cancel', isDestructive }: Answers) {
  return new Promise<boolean>((resolve) =>
    showAlert(title, question, [
      { text: no, style: 'cancel', onPress: () => resolve(false) },
      { text: yes, style: isDestructive ? 'destructive' : 'default', onPress: () => resolve(true) },
    ]),
  );
}

/**
 * Asks whether to save over what somebody else has changed in the same record. `theirs` has a line for each of those fields.
 */
export const askToWriteOver = (theirs = '') =>
  ask(
    'Already changed',
    `Somebody else has changed this since you began. ${theirs && `It now says:${theirs}\n`}Save yours anyway?`,
    { yes: 'Save mine', isDestructive: true },
  );

/** Says what failed, and offers another try. */
export const offerAgain = (title: string, message: string, tryAgain: () => unknown) =>
  askFirst(title, message, { yes: 'Try again', then: tryAgain });
