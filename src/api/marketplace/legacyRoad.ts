import { BUBBLE_WF_BASE_URL } from '@/services/config';
import { bubbleFetch } from '@/services/signIn/legacyAccess';
import { hasDataToken } from '@/services/supabaseData';

const WORKFLOWS = {
  'shift-request': 'Failed to submit request',
  'shift-request-cancel': 'Failed to cancel request',
  'shift-offer-trade': 'Failed to offer shift for trade',
  'shift-withdraw-trade': 'Failed to withdraw trade offer',
};

/** Whether what the provider asks must go through the legacy back end: they have no session at the hosted one. */
export const needsLegacyRoad = () => !hasDataToken();

/** Has the legacy back end do what the hosted one does otherwise. */
export async function askLegacy(
  workflow: keyof typeof WORKFLOWS,
  body: Record<string, string>,
): Promise<void> {
  const answer = await bubbleFetch(`${BUBBLE_WF_BASE_URL}/${workflow}`, {
    method: 'POST',
    body: JSON.stringify(body),
  });
  if (answer.ok) return;
  const { message } = (await answer.json().catch(() => ({}))) as { message?: string };
  throw new Error(message || `${WORKFLOWS[workflow]} (${answer.status})`);
}
