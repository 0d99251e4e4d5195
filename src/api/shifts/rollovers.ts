import type { Database } from '@sentrova/api';

import { messageOf } from '@/lib/text/errorText';
import { sendAgainIfLost } from '@/services/data/lostAnswer';
import type { Read } from '@/services/data/reads';
import { parseEfEnvelope } from '@/services/edgeEnvelope';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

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

/** False once it was answered, also on another phone, and when the check-in that it is about has ended. */
export const isRolloverOpen = (rolloverId: string): Read<boolean> => ({
  name: ['shifts', 'rollover', rolloverId],
  async load() {
    const { data } = await getDataClient()
      .from('shift_rollover_pending')
      .select('status')
      .eq('id', rolloverId)
      .maybeSingle()
      .throwOnError();
    return data?.status === AWAITING_CONFIRM;
  },
  follows: [{ table: 'shift_rollover_pending', filter: `id=eq.${rolloverId}` }],
});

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
  await sendAgainIfLost(async () => {
    const answer = await invokeEdgeFunction('confirm-shift-rollover', { body });
    if (!answer.error) return;
    const envelope = await parseEfEnvelope(answer);
    const reason = envelope.ok ? undefined : envelope.errorMessage;
    throw new Error(`confirm-shift-rollover failed: ${reason ?? messageOf(answer.error)}`, {
      cause: answer.error,
    });
  });
}
