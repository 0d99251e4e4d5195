import type { QueryData } from '@supabase/supabase-js';

import type { AccountId } from '@/lib/ids';
import { pictureAddress } from '@/lib/pictureAddress';
import { inBatches } from '@/services/data/inBatches';
import { changed, type PagedRead, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { TEXTS } from './channels';

export interface CommunicationLogMedia {
  id: string;
  /** Names the stored file for good. To show it, ask `getAttachmentLink` for an address that opens. */
  publicUrl: string;
  contentType: string | null;
  fileName: string | null;
}

/** Who has read a text. */
export interface SmsMessageRead {
  userId: AccountId;
  displayName: string;
  avatarUrl: string | undefined;
  readAt: string;
}

/** A text, a call or a note of what was done, between the office and a phone outside. */
export interface CommunicationLog {
  id: string;
  direction: 'inbound' | 'outbound' | 'system';
  /** "sms", or "voice" for calls. */
  channel: string;
  /** The phone outside. */
  phone: string;
  status: string | null;
  body: string;
  initiatedBy: AccountId | null;
  initiatorName: string;
  initiatorAvatarUrl: string | undefined;
  channelTag: string | null;
  /** "agent" for the automatic answers of the text router. */
  senderType: 'user' | 'agent';
  metadata: { routingFlow?: string; agentType?: string } | null;
  media: CommunicationLogMedia[];
  /** The earliest first. */
  readers: SmsMessageRead[];
  createdAt: string;
  idempotencyKey: string | null;
}

export interface PendingSmsMessage {
  id: string;
  fromNumber: string;
  body: string;
  hasMedia: boolean;
  createdAt: string;
  /** How often its sender was asked which team they want. */
  pendingAttempts: number;
}

const PAGE = 50;
/** People who scroll back read many texts, and each change loads all pages again. */
const OLDER_PAGE = 200;

const selectLogs = () =>
  getDataClient()
    .from('communication_logs')
    .select(
      `id, direction, channel, phone, status, body, initiated_by, channel_tag, sender_type, metadata, created_at,
      idempotency_key, media:communication_log_media (id, public_url, content_type, file_name, created_at),
      reads:sms_message_reads (user_id, read_at, reader:chat_users!sms_message_reads_user_id_fkey (display_name, avatar_url))`,
    );
type LogRow = QueryData<ReturnType<typeof selectLogs>>[number];

/** A conversation, the newest text first. It follows the phone's texts in all channels: a colleague may move them. */
export const smsThread = (channelTag: string, phone: string): PagedRead<CommunicationLog> => ({
  name: [TEXTS, 'thread', channelTag, phone],
  follows: [
    { table: 'communication_logs', filter: `from_number=eq.${phone}` },
    { table: 'communication_logs', filter: `to_number=eq.${phone}` },
  ],
  async loadPage(before) {
    const size = before ? OLDER_PAGE : PAGE;
    let query = selectLogs().eq('channel', 'sms').eq('channel_tag', channelTag).eq('phone', phone);
    if (before) query = query.lt('created_at', before);
    const { data } = await query.order('created_at', { ascending: false }).limit(size).throwOnError();
    const names = await resolveChatUsers(data.map((row) => row.initiated_by));
    return {
      rows: data.map((row) => toLog(row, names)),
      next: data.length === size ? data.at(-1)!.created_at : null,
    };
  },
});

function toLog(row: LogRow, names: Map<string, ChatUserIdentity>): CommunicationLog {
  const initiator = row.initiated_by ? names.get(row.initiated_by) : undefined;
  return {
    id: row.id,
    direction: row.direction as CommunicationLog['direction'],
    channel: row.channel,
    phone: row.phone ?? '',
    status: row.status,
    body: row.body ?? '',
    initiatedBy: row.initiated_by,
    initiatorName: initiator?.displayName ?? 'Team Member',
    initiatorAvatarUrl: initiator?.avatarUrl,
    channelTag: row.channel_tag,
    senderType: row.sender_type as CommunicationLog['senderType'],
    metadata: row.metadata as CommunicationLog['metadata'],
    media: inOrder(row.media, 'created_at').map((file) => ({
      id: file.id,
      publicUrl: file.public_url ?? '',
      contentType: file.content_type,
      fileName: file.file_name,
    })),
    readers: inOrder(row.reads, 'read_at').map((read) => ({
      userId: read.user_id,
      displayName: read.reader?.display_name || 'Unknown',
      avatarUrl: pictureAddress(read.reader?.avatar_url),
      readAt: read.read_at,
    })),
    createdAt: row.created_at,
    idempotencyKey: row.idempotency_key,
  };
}

function inOrder<Column extends string, Row extends Record<Column, string>>(
  rows: Row[],
  column: Column,
): Row[] {
  return [...rows].sort((one, other) => one[column].localeCompare(other[column]));
}

/** The texts that no team has claimed, the newest first. */
export const pendingTexts: Read<PendingSmsMessage[]> = {
  name: [TEXTS, 'pending'],
  follows: [{ table: 'communication_logs' }],
  async load() {
    const { data } = await getDataClient()
      .from('communication_logs')
      .select('id, from_number, body, created_at, pending_attempts, media:communication_log_media (id)')
      .eq('channel', 'sms')
      .eq('direction', 'inbound')
      .eq('pending_routing', true)
      .order('created_at', { ascending: false })
      .throwOnError();
    return data.map((row) => ({
      id: row.id,
      fromNumber: row.from_number ?? '',
      body: row.body ?? '',
      hasMedia: row.media.length > 0,
      createdAt: row.created_at,
      pendingAttempts: row.pending_attempts,
    }));
  },
};

/** A text that was read before keeps the time when it was read. */
export async function markMessagesRead(userId: AccountId, ids: string[]): Promise<void> {
  if (ids.length === 0) return;
  await getDataClient()
    .from('sms_message_reads')
    .upsert(
      ids.map((id) => ({ communication_log_id: id, user_id: userId })),
      { onConflict: 'communication_log_id,user_id', ignoreDuplicates: true },
    )
    .throwOnError();
  // The open conversation isn't loaded again: it can have many pages.
  changed(TEXTS, 'conversations');
  changed(TEXTS, 'channels');
}

interface ChatUserIdentity {
  displayName: string;
  avatarUrl: string | undefined;
}

const knownUsers = new Map<string, ChatUserIdentity>();

export async function resolveUserName(id: AccountId): Promise<string> {
  const known = await resolveChatUsers([id]).catch(() => null);
  return known?.get(id)?.displayName ?? 'A team member';
}

/** Names and pictures of colleagues, asked for once. */
async function resolveChatUsers(ids: (AccountId | null)[]): Promise<Map<string, ChatUserIdentity>> {
  const missing = ids.filter((id) => id && !knownUsers.has(id));
  const rows = await inBatches(missing, (some) =>
    getDataClient().from('chat_users').select('id, display_name, avatar_url').in('id', some).throwOnError(),
  );
  for (const { id, display_name, avatar_url } of rows) {
    knownUsers.set(id, { displayName: display_name || 'Unknown', avatarUrl: pictureAddress(avatar_url) });
  }
  return knownUsers;
}
