import { explainError, isOnlyLooking, messageOf, ONLY_LOOKING_SENTENCE } from '../lib/text/errorText';

import { showAlert } from './alert';
import { muteForOthers } from './alertQueue';

/** Nothing was done, and the user knows why. */
type NotDone = false;

export type Task<Answer> = () => Promise<Answer | NotDone>;

export interface Outcome<Answer> {
  failureTitle?: string;
  /** Where the failure has no words for people. */
  failureMessage?: string;
  /** What to do about a failure, below what it was. */
  failureAdvice?: string;
  /** For refusals with words of their own. */
  explain?: (error: unknown) => { title?: string; message: string };
  /** Where it is said what failed, if not in an alert. */
  tell?: (title: string, message: string) => void;
  /** Is said, and read, before `then`. */
  success?: (answer: Answer) => readonly [title: string, message?: string];
  then?: (answer: Answer) => void;
}

/** Does something and tells whoever began it how it ended, if need be. Answers whether it was done, and never fails. */
export async function attempt<Answer>(task: Task<Answer>, outcome: Outcome<Answer> = {}): Promise<boolean> {
  const muteIfOver = muteForOthers();
  let answer;
  try {
    answer = await task();
    muteIfOver();
  } catch (error) {
    muteIfOver();
    tellFailure(error, outcome);
    return false;
  }
  if (answer === false) return false;
  tellSuccess(answer, outcome);
  return true;
}

function tellSuccess<Answer>(answer: Answer, { success, then }: Outcome<Answer>): void {
  const go = () => then?.(answer);
  if (!success) return go();
  const [title, message] = success(answer);
  showAlert(title, message, [{ text: 'OK', onPress: go }]);
}

function tellFailure(error: unknown, outcome: Outcome<never>): void {
  const { failureTitle = 'Not saved', failureMessage = 'Please try again.', failureAdvice } = outcome;
  const { explain = withOwnTitle, tell = showAlert } = outcome;
  // Whatever else a screen says about its failures, another try wouldn't help.
  const reason = isOnlyLooking(error) ? { message: ONLY_LOOKING_SENTENCE } : explain(error);
  const { title = failureTitle, message } = reason ?? { message: explainError(error, failureMessage) };
  console.warn(`[App] ${title}:`, messageOf(error));
  tell(title, failureAdvice ? `${message}\n\n${failureAdvice}` : message);
}

/** An error with a title has its words for people already. */
function withOwnTitle(error: unknown): { title?: string; message: string } | null {
  const { title, message } = (error ?? {}) as { title?: unknown; message?: unknown };
  return typeof title === 'string' && typeof message === 'string' ? { title, message } : null;
}
