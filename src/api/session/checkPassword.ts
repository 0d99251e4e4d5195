import { formatErrorForUser, UNREACHABLE_SENTENCE } from '@/lib/text/errorText';
import { hasNoVerdict } from '@/services/signIn/hostedSignIn';
import { openSession, suppressSessionLost } from '@/services/signIn/ownSession';

/** Null if the password is right: the hosted session is then a new one. Otherwise a text for the user. */
export async function checkPassword(email: string, password: string): Promise<string | null> {
  suppressSessionLost(true);
  try {
    const { error } = await openSession({ email, password });
    if (hasNoVerdict(error)) return UNREACHABLE_SENTENCE;
    return error && 'Incorrect password. Please try again.';
  } catch (error) {
    return formatErrorForUser(error);
  } finally {
    suppressSessionLost(false);
  }
}
