import type { Database } from '@sentrova/api';

import { messageOf } from '../../lib/errorText';
import { parseEfEnvelope } from '../../services/edgeEnvelope';
import {
  getCurrentAuthUserId,
  getDataClient,
  invokeEdgeFunction,
  subscribeChannel,
} from '../../services/supabaseData';

/** One shift ran straight into the next, and the provider is to say whether they are on site for it. */
export type PendingRollover = Database['public']['Tables']['shift_rollover_pending']['Row'];

const AWAITING_CONFIRM = 'awaiting_confirm';

/** The latest that waits for an answer; null also when it can't be read. */
export async function fetchPendingRollover(): Promise<PendingRollover | null> {
  const { data } = await getDataClient()
    .from('shift_rollover_pending')
    .select()
    .eq('status', AWAITING_CONFIRM)
    .order('boundary_at', { ascending: false })
    .limit(1)
    .maybeSingle();
  return data;
}

/** Tells of each one that arises for the signed-in user, until the returned function is called. */
export function subscribeToRollovers(tell: (rollover: PendingRollover) => void): () => void {
  let isOver = false;
  let channel: { unsubscribe(): void } | undefined;
  async function open(): Promise<void> {
    const authUserId = await getCurrentAuthUserId();
    const client = getDataClient();
    const { data: person } = await client
      .from('users')
      .select('id')
      .eq('auth_user_id', authUserId)
      .maybeSingle();
    if (!person || isOver) return;
    channel = subscribeChannel(client, `shift-rollover-${person.id}`, (made) =>
      made.on<PendingRollover>(
        'postgres_changes',
        {
          event: 'INSERT',
          schema: 'public',
          table: 'shift_rollover_pending',
          filter: `user_id=eq.${person.id}`,
        },
        ({ new: rollover }) => {
          if (rollover.status === AWAITING_CONFIRM) tell(rollover);
        },
      ),
    );
  }
  open().catch((error) => console.warn('[ShiftContext] No rollover feed:', messageOf(error)));
  return () => {
    isOver = true;
    channel?.unsubscribe();
  };
}

export function confirmShiftRollover(
  rolloverId: string,
  lat: number | null,
  lng: number | null,
): Promise<void> {
  return answerRollover({ action: 'confirm', rolloverId, lat, lng });
}

export function rejectShiftRollover(rolloverId: string, reason: string | null): Promise<void> {
  return answerRollover({ action: 'reject', rolloverId, reason });
}

async function answerRollover(body: Record<string, unknown>): Promise<void> {
  const answer = await invokeEdgeFunction('confirm-shift-rollover', { body });
  if (!answer.error) return;
  const envelope = await parseEfEnvelope(answer);
  const reason = envelope.ok ? undefined : envelope.errorMessage;
  throw new Error(`confirm-shift-rollover failed: ${reason ?? messageOf(answer.error)}`);
}
