import { explainError, messageOf } from '@/lib/text/errorText';

/** The server's own sentence, without the name of what was called. */
export function explainRefusal(error: unknown): string {
  return explainError(
    new Error(messageOf(error).replace(/^confirm-shift-rollover failed: /, '')),
    'Please try again.',
  );
}
