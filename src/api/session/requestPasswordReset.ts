import { SUPABASE_ANON_KEY, SUPABASE_URL } from '../../services/config';

/** Has a link for a new password mailed. The answer never tells whether anybody has the address. */
export async function requestPasswordReset(email: string): Promise<void> {
  await fetch(`${SUPABASE_URL}/functions/v1/auth-forgot-password`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${SUPABASE_ANON_KEY}` },
    body: JSON.stringify({ email }),
  });
}
