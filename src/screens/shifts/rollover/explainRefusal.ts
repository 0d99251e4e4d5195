import { explainError, messageOf } from '@/lib/text/errorText';

/** The reason that the server gives, without the name of the called function. */
export function explainRefusal(error: unknown): string {
  return explainError(
    new Error(messageOf(error).replace(/^confirm-shift-rollover failed: /, '')),
    'Please try again.',
  );
}
