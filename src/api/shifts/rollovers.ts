import type { Database } from '@sentrova/api';

import { messageOf } from '@/lib/text/errorText';
import { lookBeforeTelling, sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { loadNow, type Read } from '@/services/data/reads';
import { parseEfEnvelope, textOf } from '@/services/edgeEnvelope';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

/** One shift ran straight into the next, and the provider is to say whether they are on site for it. */
export type PendingRollover = Database['public']['Tables']['shift_rollover_pending']['Row'];

const AWAITING_CONFIRM = 'awaiting_confirm';

/** The latest question that waits for an answer. */
export async function fetchPendingRollover(): Promise<PendingRollover | null> {
  const { data } = await getDataClient()
    .from('shift_rollover_pending')
    .select()
    .eq('status', AWAITING_CONFIRM)
    .order('boundary_at', { ascending: false })
    .limit(1)
    .maybeSingle()
    .throwOnError();
  return data;
}

/** Whether the server ended this shift as the next one began, and the provider hasn't said yet whether they are there. */
export async function isEndInQuestion(shiftId: string): Promise<boolean> {
  const { data } = await getDataClient()
    .from('shift_rollover_pending')
    .select('id')
    .match({ prev_shift_id: shiftId, status: AWAITING_CONFIRM })
    .throwOnError();
  return data.length > 0;
}

/** How the question was answered, also on another phone, or "cancelled" when the check-in that it is about has ended. */
export type RolloverEnd = 'confirmed' | 'rejected' | 'cancelled';

/** Null as long as the question waits for an answer. */
export const endOfRollover = (rolloverId: string): Read<RolloverEnd | null> => ({
  name: ['shifts', 'rollover', rolloverId],
  async load() {
    const { data } = await getDataClient()
      .from('shift_rollover_pending')
      .select('status')
      .eq('id', rolloverId)
      .maybeSingle()
      .throwOnError();
    if (!data) return 'cancelled';
    return data.status === AWAITING_CONFIRM ? null : (data.status as RolloverEnd);
  },
  follows: [{ table: 'shift_rollover_pending', filter: `id=eq.${rolloverId}` }],
});

export async function confirmShiftRollover(
  rolloverId: string,
  lat: number | null,
  lng: number | null,
): Promise<void> {
  await answerRollover('confirmed', { action: 'confirm', rolloverId, lat, lng });
}

/**
 * Tells that the provider isn't on site for the next shift and, as an ISO text, when they left the last one if the record is
 * wrong. Returns when the last shift's hours end now, if that is known. Only a reviewer changes hours that are in review.
 */
export async function rejectShiftRollover(
  rolloverId: string,
  reason: string | null,
  leftAt?: string,
): Promise<string | undefined> {
  const answer = { action: 'reject', rolloverId, reason, left_at: leftAt };
  return textOf((await answerRollover('rejected', answer))?.clock_out_time);
}

async function answerRollover(
  wanted: RolloverEnd,
  body: Record<string, unknown> & { rolloverId: string },
): Promise<Record<string, unknown> | null> {
  try {
    return await sendAgainIfLost(() => sendAnswer(body));
  } catch (failure) {
    // `loadNow` also tells the screens that show the question how it has ended.
    const end = await lookBeforeTelling(failure, () => loadNow(endOfRollover(body.rolloverId)));
    if (end !== wanted) throw failure;
    return null;
  }
}

async function sendAnswer(body: Record<string, unknown>) {
  const answer = await invokeEdgeFunction<Record<string, unknown>>('confirm-shift-rollover', { body });
  if (!answer.error) return answer.data;
  const envelope = await parseEfEnvelope(answer);
  const reason = envelope.ok ? undefined : envelope.errorMessage;
  throw new Error(`confirm-shift-rollover failed: ${reason ?? messageOf(answer.error)}`, {
    cause: answer.error,
  });
}
