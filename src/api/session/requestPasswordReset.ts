import { postToFunction } from '@/services/serverFunction';

/** Has a link for a new password mailed. The answer never tells whether anybody has the address. */
export async function requestPasswordReset(email: string): Promise<void> {
  await postToFunction('auth-forgot-password', { email });
}
