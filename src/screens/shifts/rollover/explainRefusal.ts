import { explainError, messageOf } from '@/lib/text/errorText';

/** What the user reads after a failure, without the name of the called function. */
export function explainRefusal(error: unknown): string {
  return explainError(
    new Error(messageOf(error).replace(/^confirm-shift-rollover failed: /, '')),
    'Please try again.',
  );
}
