import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { getDataClient } from '@/services/supabaseData';

/** A step of a timed protocol. The same step sent twice stays one. */
export interface ProtocolEvent {
  type: string;
  timestamp: string;
  elapsedSeconds: number;
  detail?: string;
}

interface NewSession {
  chartId: string;
  protocolType: string;
  scribeId?: AccountId | null;
  /** Now if it is left out. A session that began without a network reaches the server later, and needs it. */
  startedAt?: string;
}

const sessions = () => getDataClient().from('protocol_sessions');

/** With the same id sent again, it stays one session. */
export async function startProtocolSession(
  { chartId, protocolType, scribeId = null, startedAt }: NewSession,
  id = randomUuid(),
): Promise<{ id: string }> {
  const row = {
    id,
    chart_id: chartId,
    protocol_type: protocolType,
    scribe_id: scribeId,
    started_at: startedAt,
    events: [],
  };
  await sessions().upsert(row, { onConflict: 'id', ignoreDuplicates: true }).throwOnError();
  return { id };
}

export async function appendProtocolEvent(sessionId: string, event: ProtocolEvent): Promise<true> {
  await getDataClient()
    .rpc('append_protocol_event', { p_session_id: sessionId, p_event: { ...event } })
    .throwOnError();
  return true;
}

/** The server adds the narrative to the chart's treatment notes. */
export async function endProtocolSession(
  sessionId: string,
  narrative: string,
  endedAt = new Date().toISOString(),
): Promise<true> {
  await sessions()
    .update({ ended_at: endedAt, auto_narrative: narrative })
    .eq('id', sessionId)
    .select('id')
    .single()
    .throwOnError();
  return true;
}

/** For protocols that tell people that opening them is logged. */
export async function logProtocolOpened(chartId: string, protocol: string, id = randomUuid()): Promise<void> {
  await getDataClient()
    .from('chart_completion_log')
    .upsert(
      { id, chart_id: chartId, action: 'protocol_opened', subject: protocol },
      { onConflict: 'id', ignoreDuplicates: true },
    )
    .throwOnError();
}
