import { isAuthUuid, type AccountId, type LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { inBatches } from '@/services/data/inBatches';
import { followLive } from '@/services/data/live';
import type { Read } from '@/services/data/reads';
import { serverTime } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';
import { mayChange } from '@/services/viewedPerson';

import { hasLeft } from '../charts/rules/closeOut';
import { eventFacts } from '../events/facts';

import type { ChartThreadInfo } from './types';

/** Jordan Avery Dale: J.A.D. */
export function getPatientInitials(name: string): string {
  const words = name.trim().split(/\s+/).filter(Boolean);
  return words.map((word) => `${[...word][0]!.toUpperCase()}.`).join('');
}

const selectCharts = (column: 'id' | 'bubble_id', ids: string[]) =>
  inBatches(ids, (some) =>
    getDataClient()
      .from('charts')
      .select(
        'id, bubble_id, search_name, patient_age, patient_sex, chief_complaint, discharge_time, is_deleted, reference_event',
      )
      .in(column, some)
      .throwOnError(),
  );

/** The charts' facts, each under the chart's legacy id and its hosted one. Charts that the user may not see are missing. */
export async function fetchChartInfoForThreads(chartRefs: string[]): Promise<Map<string, ChartThreadInfo>> {
  const infos = new Map<string, ChartThreadInfo>();
  if (chartRefs.length === 0) return infos;
  const hostedIds = chartRefs.filter(isAuthUuid);
  const legacyIds = chartRefs.filter((ref) => !isAuthUuid(ref));
  const found = await Promise.all([selectCharts('id', hostedIds), selectCharts('bubble_id', legacyIds)]);
  const charts = found.flat();
  const events = await eventFacts(charts.map(({ reference_event }) => reference_event));

  for (const chart of charts) {
    const age = parseInt(chart.patient_age ?? '', 10);
    const info: ChartThreadInfo = {
      chartId: chart.bubble_id ?? chart.id,
      hostedId: chart.id,
      patientInitials: getPatientInitials(chart.search_name ?? '') || '??',
      patientAge: Number.isNaN(age) ? null : age,
      patientSex: chart.patient_sex ?? '',
      chiefComplaint: chart.chief_complaint?.trim() ?? '',
      eventName: events.get(chart.reference_event)?.eventName ?? null,
      discharged: hasLeft({ dischargeTime: chart.discharge_time }, serverTime()),
      isDeleted: chart.is_deleted === true,
    };
    infos.set(chart.id, info);
    if (chart.bubble_id) infos.set(chart.bubble_id, info);
  }
  return infos;
}

/** The care team's conversation about a patient; null while nobody has written, and for who isn't on the team. */
export async function findChartThread(chartId: string): Promise<string | null> {
  if (!mayChange()) return lookForThread(chartId, 'chart');
  const { data } = await getDataClient().rpc('find_chart_thread', { p_chart_id: chartId }).throwOnError();
  return data;
}

/**
 * Finds a thread without joining it, for an administrator who sees the app as somebody else. The server's procedures would
 * make the user a member.
 */
async function lookForThread(chartId: string, type: string): Promise<string | null> {
  const { data } = await getDataClient()
    .from('threads')
    .select('id')
    .match({ chart_id: chartId, type })
    .maybeSingle()
    .throwOnError();
  return data && data.id;
}

/** The conversation with a minor's guardian. */
export async function findChartGuardianThread(chartId: string): Promise<string | null> {
  if (!mayChange()) return lookForThread(chartId, 'chart_guardian');
  const { data } = await getDataClient()
    .rpc('find_chart_guardian_thread', { p_chart_id: chartId })
    .throwOnError();
  return data;
}

/** Whether the guardian has written in this conversation since the given moment. */
export const hasGuardianTexted = (threadId: string, since: string): Read<boolean> => ({
  name: ['threads', threadId, 'texts of the guardian', since],
  async load() {
    const { data } = await getDataClient()
      .from('messages')
      .select('id')
      .eq('thread_id', threadId)
      // Only a guardian's messages name their sender there: colleagues have accounts.
      .not('sender_name', 'is', null)
      .gt('created_at', since)
      .limit(1)
      .throwOnError();
    return data.length > 0;
  },
  follows: [{ table: 'messages', event: 'INSERT', filter: `thread_id=eq.${threadId}` }],
});

/** The message's id is made by the phone, so that a repeated request writes it once. */
export async function createChartThreadWithFirstMessage(first: {
  id: string;
  chartId: string;
  careTeam: LegacyUserId[];
  senderId: AccountId;
  text: string;
  patientName?: string;
}): Promise<{ threadId: string; messageId: string }> {
  const { id, chartId, careTeam, senderId, text, patientName } = first;
  const client = getDataClient();
  const members = await client.from('chat_users').select('id').in('bubble_user_id', careTeam).throwOnError();
  const { data } = await client
    .rpc('create_chart_thread_with_first_message', {
      p_chart_id: chartId,
      p_member_ids: members.data.map((member) => member.id),
      p_sender_id: senderId,
      p_text: text,
      p_thread_name: patientName ? `Care Team — ${getPatientInitials(patientName)}` : 'Care Team Chat',
      p_message_id: id,
    })
    .throwOnError();
  const stored = data[0];
  if (!stored?.thread_id) throw new Error('No result from create_chart_thread_with_first_message');
  return { threadId: stored.thread_id, messageId: stored.message_id ?? id };
}

/** A failure is only logged: who is on the care team is let in anyway when they open its conversation. */
export async function addMemberToChartThread(chartId: string, legacyUserId: LegacyUserId): Promise<void> {
  const client = getDataClient();
  const { data, error } = await client
    .from('chat_users')
    .select('id')
    .eq('bubble_user_id', legacyUserId)
    .maybeSingle();
  const added =
    data && (await client.rpc('add_chart_thread_member', { p_chart_id: chartId, p_user_id: data.id }));
  const failure = error ?? added?.error;
  if (failure) console.warn('[Chat] Failed to add to the care team chat:', messageOf(failure));
}

/**
 * By chart, how many messages from the care team and a minor's guardian are unread. Charts without unread messages are
 * missing.
 */
export async function fetchChartThreadUnreadCounts(chartIds: string[]): Promise<Map<string, number>> {
  if (chartIds.length === 0) return new Map();
  const counts = await fetchUnreadByChart();
  return new Map([...counts].filter(([chartId]) => chartIds.includes(chartId)));
}

/** By chart, how many messages are unread. The list of the user's conversations reports when something is new. */
export const unreadByChart = (userId: AccountId): Read<ReadonlyMap<string, number>> => ({
  name: ['threads', userId, 'unread by chart'],
  load: fetchUnreadByChart,
});

async function fetchUnreadByChart(): Promise<Map<string, number>> {
  const { data } = await getDataClient().rpc('get_unread_counts').throwOnError();
  const counts = new Map<string, number>();
  for (const { chart_id, unread, deleted } of data) {
    const count = (unread ?? 0) - (deleted ?? 0);
    if (chart_id && count > 0) counts.set(chart_id, (counts.get(chart_id) ?? 0) + count);
  }
  return counts;
}

/** Reports when a colleague writes in the care team's conversation about one of these charts. */
export async function subscribeToChartMessages(
  chartIds: string[],
  userId: AccountId,
  onChartMessage: (chartId: string) => void,
): Promise<{ unsubscribe(): void; threadToChart: Map<string, string> }> {
  const threadToChart = new Map<string, string>();
  if (chartIds.length === 0 || !userId) return { unsubscribe() {}, threadToChart };
  const { data } = await getDataClient()
    .from('threads')
    .select('id, chart_id')
    .eq('type', 'chart')
    .in('chart_id', chartIds);
  for (const { id, chart_id } of data ?? []) threadToChart.set(id, chart_id!);
  if (threadToChart.size === 0) return { unsubscribe() {}, threadToChart };

  const follower = followLive({
    name: 'chart-msg-unread',
    feeds: [
      { table: 'messages', event: 'INSERT', filter: `thread_id=in.(${[...threadToChart.keys()].join(',')})` },
    ],
    onEvent({ row }) {
      const chartId = threadToChart.get(String(row?.thread_id));
      if (chartId && row?.sender_id !== userId) onChartMessage(chartId);
    },
  });
  return { unsubscribe: follower.stop, threadToChart };
}
