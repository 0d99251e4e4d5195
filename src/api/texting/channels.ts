import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** The channel of texts that no team has claimed yet. */
export const PENDING_CHANNEL = 'pending';

/** Whatever shows texts is loaded again by this topic and these feeds. */
export const TEXTS = 'texts';
export const TEXT_FEEDS = [
  { table: 'communication_logs' },
  { table: 'sms_conversation_resolved' },
  { table: 'sms_conversation_snoozed' },
  // People who leave a team may no longer read its texts.
  { table: 'access_changes' },
];

/** The channel of an office team. */
export interface SmsChannelSummary {
  /** The team's slug. */
  tag: string;
  label: string;
  /** Unanswered texts that came since the user has last looked into the channel, and that they haven't read. */
  unreadCount: number;
  /** Conversations that are neither resolved nor snoozed. */
  unresolvedCount: number;
  snoozedCount: number;
  lastMessageAt: string | null;
  lastMessagePreview: string;
}

export interface SmsChannels {
  channels: SmsChannelSummary[];
  /** How many numbers wait for a team. Only executives see any. */
  pendingCount: number;
}

const LABELS: Record<string, string> = {
  sch: 'Scheduling',
  fest: 'Festivals',
  support: 'Support',
  ops: 'Operations',
  general: 'General',
};

function channelLabel(tag: string): string {
  return LABELS[tag] ?? tag.charAt(0).toUpperCase() + tag.slice(1);
}

export const smsChannels: Read<SmsChannels> = {
  name: [TEXTS, 'channels'],
  load: fetchSmsChannels,
  follows: TEXT_FEEDS,
  isKept: true,
};

/** The channels that the user may work on. */
export async function fetchSmsChannels(): Promise<SmsChannels> {
  const client = getDataClient();
  const [summaries, counts] = await Promise.all([
    client.rpc('get_sms_channel_summary', {}).throwOnError(),
    client.rpc('get_unresolved_sms_count', {}).throwOnError(),
  ]);
  const waiting = new Map(counts.data.map((row) => [row.channel_tag, row]));
  return {
    channels: summaries.data.map((row) => ({
      tag: row.channel_tag,
      label: channelLabel(row.channel_tag),
      unreadCount: row.unread_count,
      unresolvedCount: waiting.get(row.channel_tag)?.unresolved_count ?? 0,
      snoozedCount: waiting.get(row.channel_tag)?.snoozed_count ?? 0,
      lastMessageAt: row.last_message_at,
      lastMessagePreview: row.last_message_preview ?? '',
    })),
    pendingCount: waiting.get(PENDING_CHANNEL)?.unresolved_count ?? 0,
  };
}

/** Takes the count of new texts off the channel's tab. The texts stay unread until their conversation is opened. */
export async function markChannelRead(userId: string, tag: string): Promise<void> {
  await getDataClient()
    .from('sms_channel_reads')
    .upsert(
      { user_id: userId, channel_tag: tag, last_read_at: new Date().toISOString() },
      { onConflict: 'user_id,channel_tag' },
    )
    .throwOnError();
}

/** The conversation where a text is now. */
export async function findText(id: string): Promise<{ channelTag: string; phoneNumber: string } | null> {
  const { data } = await getDataClient()
    .from('communication_logs')
    .select('channel_tag, phone')
    .eq('id', id)
    .maybeSingle()
    .throwOnError();
  return data?.channel_tag && data.phone ? { channelTag: data.channel_tag, phoneNumber: data.phone } : null;
}
