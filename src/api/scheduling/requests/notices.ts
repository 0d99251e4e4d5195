import { messageOf } from '@/lib/text/errorText';
import { invokeEdgeFunction } from '@/services/supabaseData';

/** What a procedure answered that decides a request. Fails if nothing was decided. */
export function decisionOf<Decision>(answer: unknown): Decision {
  const { ok, error } = answer as { ok: boolean; error?: string };
  if (!ok) throw new Error(error === 'request_not_found' ? 'Request not found.' : error);
  return answer as Decision;
}

/** Sends notices that a procedure has prepared. What they tell of has already happened, so a failure stops nothing. */
export async function sendAppNotifications(prepared: unknown): Promise<void> {
  const notices = Array.isArray(prepared) ? (prepared as Record<string, unknown>[]) : [];
  await Promise.all(
    notices.map((body) =>
      invokeEdgeFunction('send_app_notification', { body }).catch((error) =>
        console.warn('[Scheduling] send_app_notification failed:', messageOf(error)),
      ),
    ),
  );
}
