import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

/** A report that tells of a death, and waits until somebody has checked that. */
export interface ReportConfirmationRequest {
  id: string;
  eventName: string;
  periodStartAt: string;
  periodEndAt: string;
  /** How many deaths the charts show, also earlier ones of which no report has told yet. */
  autoDeceasedCount: number;
}

/** Empty for users who don't run events. */
export const pendingReports: Read<ReportConfirmationRequest[]> = {
  name: ['report-confirmations'],
  async load() {
    const { data } = await getDataClient()
      .from('report_confirmation_requests')
      .select('id, period_start_at, period_end_at, auto_deceased_count, event:events (event_name)')
      .eq('status', 'pending')
      .order('period_end_at')
      .throwOnError();
    return data.map((row) => ({
      id: row.id,
      eventName: row.event?.event_name?.trim() || 'Event',
      periodStartAt: row.period_start_at,
      periodEndAt: row.period_end_at,
      autoDeceasedCount: row.auto_deceased_count,
    }));
  },
  follows: [{ table: 'report_confirmation_requests' }],
  isKept: true,
};

/**
 * Approves or rejects a report. Without a count, the report goes out with the one from the charts. Fails if somebody else
 * was quicker, and says who, or if the charts no longer show what the user saw.
 */
export async function answerReport(
  requestId: string,
  action: 'approve' | 'reject',
  deceasedCount?: number,
  seenInCharts?: number,
): Promise<void> {
  const body = {
    request_id: requestId,
    action,
    override_deceased_count: deceasedCount,
    auto_deceased_count: seenInCharts,
  };
  try {
    await sendAgainIfLost(async () => {
      const { error } = await invokeEdgeFunction('approve-report-confirmation', { body });
      if (error) throw error;
    });
  } finally {
    changed('report-confirmations');
  }
}

/** Undefined where nothing was entered; null for what is no count. */
export function deceasedCountIn(text: string): number | null | undefined {
  const entered = text.trim();
  if (entered === '') return undefined;
  const count = Number(entered);
  return Number.isFinite(count) && count >= 0 ? Math.floor(count) : null;
}
