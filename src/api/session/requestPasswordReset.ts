import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { postToFunction } from '@/services/serverFunction';

/** Has a link for a new password mailed. The answer never tells whether anybody has the address. */
export async function requestPasswordReset(email: string): Promise<void> {
  const answer = await sendAgainIfLost(() => postToFunction('auth-forgot-password', { email }));
  if (!answer.ok) throw new Error('Failed to send reset email. Please try again.');
}
