import { explainError, isOnlyLooking, messageOf, ONLY_LOOKING_SENTENCE } from '../lib/text/errorText';

import { showAlert } from './alert';
import { muteForOthers } from './alertQueue';

/** The task did nothing, and the user knows why. */
type NotDone = false;

export type Task<Answer> = () => Promise<Answer | NotDone>;

export interface Outcome<Answer> {
  failureTitle?: string;
  /** Shown when the error has no words for users. */
  failureMessage?: string;
  /** What the user can do about the failure. It stands below the message. */
  failureAdvice?: string;
  /** Puts an error into words for users. */
  explain?: (error: unknown) => { title?: string; message: string };
  /** Shows the failure, if not in an alert. */
  tell?: (title: string, message: string) => void;
  /** An alert that says it is done. `then` runs once the user has closed it. */
  success?: (answer: Answer) => readonly [title: string, message?: string];
  then?: (answer: Answer) => void;
}

/** Runs a task and tells the user how it ended, if need be. Returns whether it was done, and doesn't throw if it fails. */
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
  // An administrator who sees the app as somebody else may change nothing. The screen's own words might tell them to try
  // again.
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
