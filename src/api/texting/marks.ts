import type { AccountId } from '@/lib/ids';
import { countOf } from '@/lib/text/countOf';
import { messageOf } from '@/lib/text/errorText';
import { formatDateTime24 } from '@/lib/time/time24';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { TEXTS } from './channels';
import { resolveUserName } from './logs';

/** A conversation of one channel, and who does something with it. */
export interface Marked {
  channelTag: string;
  phoneNumber: string;
  userId: AccountId;
  /** When the newest text came that the user sees. A conversation with a newer text isn't put away. */
  seenAt?: string;
}

const HOUR_MS = 3_600_000;

/** For how long a conversation can be put off. */
export const SNOOZES = [
  { label: '4 Hours', hours: 4 },
  { label: '8 Hours', hours: 8 },
  { label: '24 Hours', hours: 24 },
  { label: '3 Days', hours: 72 },
] as const;

const ONE_PER_PHONE = { onConflict: 'channel_tag,phone_number' };

const asSeen = ({ seenAt = '' }: Marked) => ['if-match', seenAt && `"${seenAt}"`] as const;
/** Loads the texts again, also after a refusal: a new one may have come. */
const putAway = (send: () => PromiseLike<unknown>) => sendAgainIfLost(send).finally(() => changed(TEXTS));

export async function resolveConversation(marked: Marked): Promise<void> {
  await putAway(() =>
    getDataClient()
      .from('sms_conversation_resolved')
      .upsert({ ...keyOf(marked), resolved_by: marked.userId, resolved_at: serverNow() }, ONE_PER_PHONE)
      .setHeader(...asSeen(marked))
      .throwOnError(),
  );
  await note(marked, `marked this conversation as resolved · ${formatDateTime24(serverNow())}`);
}

export async function unresolveConversation(marked: Marked): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient().from('sms_conversation_resolved').delete().match(keyOf(marked)).throwOnError(),
  );
  await note(marked, 'marked this conversation as unresolved');
}

export async function snoozeConversation(marked: Marked, hours: number): Promise<void> {
  const until = new Date(Date.parse(serverNow()) + hours * HOUR_MS).toISOString();
  await putAway(() =>
    getDataClient()
      .from('sms_conversation_snoozed')
      .upsert({ ...keyOf(marked), snoozed_by: marked.userId, snoozed_until: until }, ONE_PER_PHONE)
      .setHeader(...asSeen(marked))
      .throwOnError(),
  );
  await note(marked, `snoozed this conversation for ${formatSnooze(hours)}`);
}

export async function unsnoozeConversation(marked: Marked): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient().from('sms_conversation_snoozed').delete().match(keyOf(marked)).throwOnError(),
  );
  await note(marked, 'unsnoozed this conversation');
}

/** Puts the conversation away for the whole team, until its phone writes again. */
export async function archiveSmsConversation(marked: Marked): Promise<void> {
  await putAway(() =>
    getDataClient()
      .from('sms_conversation_archived')
      .upsert(
        { ...keyOf(marked), archived_by: marked.userId },
        { onConflict: 'channel_tag,phone_number,archived_by' },
      )
      .setHeader(...asSeen(marked))
      .throwOnError(),
  );
}

/** Takes back what the user has put away. A colleague may have put the conversation away too. */
export async function unarchiveSmsConversation(marked: Marked): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .from('sms_conversation_archived')
      .delete()
      .match({ ...keyOf(marked), archived_by: marked.userId })
      .throwOnError(),
  );
  changed(TEXTS);
}

const keyOf = ({ channelTag, phoneNumber }: Marked) => ({
  channel_tag: channelTag,
  phone_number: phoneNumber.startsWith('+') ? phoneNumber : `+${phoneNumber}`,
});

/** 3 days */
function formatSnooze(hours: number): string {
  return hours < 24 ? countOf(hours, 'hour') : countOf(hours / 24, 'day');
}

/** Tells in the conversation who did what. The mark counts without this note, so a failure is only logged. */
async function note(marked: Marked, done: string): Promise<void> {
  const { channel_tag, phone_number } = keyOf(marked);
  const { error } = await getDataClient()
    .from('communication_logs')
    .insert({
      direction: 'system',
      channel: 'sms',
      from_number: phone_number,
      to_number: phone_number,
      channel_tag,
      body: `${await resolveUserName(marked.userId)} ${done}`,
      initiated_by: marked.userId,
    });
  if (error) console.warn('[SMS] Failed to insert system event:', messageOf(error));
  changed(TEXTS);
}

/** Moves the conversation with a phone from one channel to another. Returns 0 if there was nothing to move. */
export async function reassignConversation(
  channelTag: string,
  phone: string,
  sourceChannel: string,
  logId?: string,
): Promise<number> {
  const { data } = await sendAgainIfLost(() =>
    getDataClient()
      .rpc('assign_pending_to_channel', {
        p_log_id: logId,
        p_channel_tag: channelTag,
        p_from_number: phone,
        p_source_channel: sourceChannel,
      })
      .throwOnError(),
  );
  changed(TEXTS);
  return data ?? 0;
}

export async function moveSingleMessage(ids: string[], channelTag: string): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .rpc('move_single_sms_message', { p_log_ids: ids, p_channel_tag: channelTag })
      .throwOnError(),
  );
  changed(TEXTS);
}

interface ConversationState {
  resolvedAt: string | null;
  /** Null also when the snooze is over. */
  snoozedUntil: string | null;
}

export const conversationState = (channelTag: string, phoneNumber: string): Read<ConversationState> => ({
  name: [TEXTS, 'state', channelTag, phoneNumber],
  follows: [{ table: 'sms_conversation_resolved' }, { table: 'sms_conversation_snoozed' }],
  async load() {
    const key = { channel_tag: channelTag, phone_number: phoneNumber };
    const client = getDataClient();
    const [resolved, snoozed] = await Promise.all([
      client.from('sms_conversation_resolved').select('resolved_at').match(key).maybeSingle().throwOnError(),
      client
        .from('sms_conversation_snoozed')
        .select('snoozed_until')
        .match(key)
        .gt('snoozed_until', serverNow())
        .maybeSingle()
        .throwOnError(),
    ]);
    return {
      resolvedAt: resolved.data?.resolved_at ?? null,
      snoozedUntil: snoozed.data?.snoozed_until ?? null,
    };
  },
});
