import type { AccountId, LegacyUserId } from '@/lib/ids';
import { createQueue } from '@/lib/state/createQueue';
import { messageOf } from '@/lib/text/errorText';
import { triggerMessagePushNotification } from '@/services/push/messagePush';
import { changed, queries, reloaded, type Read } from '@/services/data/reads';
import { getOwnAuthUserId } from '@/services/supabaseData';
import { unsentStorage } from '@/services/unsent/unsentStorage';

import { notifyChartChatMessage } from '../notifications/notices';

import { createChartThreadWithFirstMessage, findChartGuardianThread, findChartThread } from './chartThreads';
import { fetchMessageById, listMessages, sendMessage } from './messages';
import { deleteForGood } from './store/deletions';
import { isUnsent, mergeMessages } from './store/mergeMessages';
import type { ChatMessage } from './types';

/** With whom one talks about a patient: the care team, or a minor's guardian. */
export type ChartChatKind = 'chart' | 'chart_guardian';

export interface ChartChat {
  /** Null if there is no conversation yet, or the user isn't in it. */
  threadId: string | null;
  /** The newest messages, in no particular order, with the user's own that haven't arrived. */
  messages: ChatMessage[];
}

const TOPIC = 'chart-chats';
queries.setQueryDefaults([TOPIC], { gcTime: Infinity });

const nameOf = (chartId: string, kind: ChartChatKind) => [TOPIC, chartId, kind] as const;
const unsentNameOf = (chartId: string, kind: ChartChatKind) => `${chartId}_${kind}`;
const unsentOf = (writer: AccountId) => unsentStorage<ChatMessage[]>(writer, 'chart-messages');

export const chartChat = (chartId: string, kind: ChartChatKind): Read<ChartChat> => ({
  name: nameOf(chartId, kind),
  async load() {
    const find = kind === 'chart' ? findChartThread : findChartGuardianThread;
    const threadId = await find(chartId);
    const listed = threadId ? await listMessages(threadId) : [];
    const shown = shownOf(chartId, kind)?.messages ?? (await readInterrupted(chartId, kind));
    const oldest = listed.at(-1)?.createdDate ?? '';
    const recent = shown.filter((message) => isUnsent(message) || message.createdDate > oldest);
    const messages = mergeMessages(recent, listed);
    keepUnsent(chartId, kind, shown, messages);
    return { threadId, messages };
  },
});

/** The user's messages that weren't sent before the app ended or they signed out. */
async function readInterrupted(chartId: string, kind: ChartChatKind): Promise<ChatMessage[]> {
  const unsent = new Map(await unsentOf(await getOwnAuthUserId()).readAll());
  return (unsent.get(unsentNameOf(chartId, kind)) ?? []).map((message) => ({
    ...message,
    localDeliveryStatus: 'failed',
  }));
}

/** Loads a patient's conversations again. Resolves when that has ended. */
export function reloadChartChats(chartId: string): Promise<void> {
  changed(TOPIC, chartId);
  return reloaded(TOPIC, chartId);
}

const shownOf = (chartId: string, kind: ChartChatKind) =>
  queries.getQueryData<ChartChat>(nameOf(chartId, kind));

/** Shows a new message, or the new state of one of the user's own. */
export function putChartMessage(
  chartId: string,
  kind: ChartChatKind,
  message: ChatMessage,
  threadId?: string,
): void {
  change(chartId, kind, (chat) => ({
    threadId: threadId ?? chat.threadId,
    messages: [...chat.messages.filter(({ id }) => id !== message.id), message],
  }));
}

/**
 * Removes a message that won't be sent after all. It may have arrived without an answer, so it is also deleted on the
 * server.
 */
export function dropChartMessage(chartId: string, kind: ChartChatKind, messageId: string): void {
  change(chartId, kind, (chat) => ({
    ...chat,
    messages: chat.messages.filter(({ id }) => id !== messageId),
  }));
  void deleteForGood(messageId);
}

function change(chartId: string, kind: ChartChatKind, update: (chat: ChartChat) => ChartChat): void {
  const name = nameOf(chartId, kind);
  const before = queries.getQueryState<ChartChat>(name);
  // The user has signed out since, so nothing may show any more.
  if (!before?.data) return;
  const chat = update(before.data);
  queries.setQueryData(name, chat, { updatedAt: before.dataUpdatedAt });
  if (before.status === 'error') changed(...name);
  keepUnsent(chartId, kind, before.data.messages, chat.messages);
}

/**
 * Keeps unsent messages on the phone, and drops those that have arrived. If only the answer to a message got lost, its
 * readers are notified now.
 */
function keepUnsent(chartId: string, kind: ChartChatKind, before: ChatMessage[], now: ChatMessage[]): void {
  const unsent = now.filter(isUnsent);
  const failed = new Set(before.flatMap((m) => (m.localDeliveryStatus === 'failed' ? m.id : [])));
  now.filter((message) => failed.has(message.id) && !isUnsent(message)).forEach(announce);
  const writer = [...unsent, ...before.filter(isUnsent)][0]?.senderId;
  if (!writer) return;
  if (unsent.length > 0) unsentOf(writer).keep(unsentNameOf(chartId, kind), unsent);
  else unsentOf(writer).drop(unsentNameOf(chartId, kind));
}

function announce({ id, threadId, senderId, senderName, text }: ChatMessage): void {
  void triggerMessagePushNotification({ messageId: id, threadId, senderId, senderName, messageText: text });
}

const underWay = new Set<string>();
const inTurn = createQueue();

export interface PatientTalk {
  chartId: string;
  kind: ChartChatKind;
  patientName: string;
  careTeam: LegacyUserId[];
  sender: { accountId: AccountId; legacyId: LegacyUserId; firstName?: string };
}

/**
 * Sends one of the user's messages, and shows what becomes of it. One that fails isn't sent again by itself: what was meant
 * for a patient at the tent must not leave hours later. Sent twice, it arrives once.
 */
export async function sendChartMessage(talk: PatientTalk, message: ChatMessage): Promise<void> {
  const { chartId, kind } = talk;
  if (underWay.has(message.id)) return;
  underWay.add(message.id);
  putChartMessage(chartId, kind, { ...message, localDeliveryStatus: 'sending' });
  try {
    const stored = await inTurn(() => deliver(talk, message));
    underWay.delete(message.id);
    putChartMessage(chartId, kind, { ...stored, localDeliveryStatus: 'synced' }, stored.threadId);
    void tellCareTeam(talk, message);
  } catch (error) {
    underWay.delete(message.id);
    console.warn('[ChartChatTab] Failed to send message:', messageOf(error));
    putChartMessage(chartId, kind, { ...message, localDeliveryStatus: 'failed' });
  }
}

async function deliver(talk: PatientTalk, message: ChatMessage): Promise<ChatMessage> {
  const { chartId, kind, careTeam, sender, patientName } = talk;
  const { id, text, replyTo } = message;
  const threadId = shownOf(chartId, kind)?.threadId;
  if (threadId) return sendMessage(sender.accountId, threadId, text, { id, replyToId: replyTo?.id });
  if (kind === 'chart_guardian') throw new Error('Nobody has asked the guardian yet');
  const first = { id, chartId, careTeam, senderId: sender.accountId, text, patientName };
  const created = await createChartThreadWithFirstMessage(first);
  void triggerMessagePushNotification({
    messageId: created.messageId,
    threadId: created.threadId,
    senderId: sender.accountId,
    senderName: sender.firstName || 'Someone',
    messageText: text,
  });
  const stored = await fetchMessageById(created.messageId).catch(() => null);
  return stored ?? { ...message, threadId: created.threadId };
}

async function tellCareTeam(talk: PatientTalk, message: ChatMessage) {
  const { chartId, kind, careTeam, sender, patientName } = talk;
  const recipientIds = careTeam.filter((id) => id !== sender.legacyId);
  if (recipientIds.length === 0) return;
  await notifyChartChatMessage({
    chartId,
    isToGuardian: kind === 'chart_guardian',
    messageId: message.id,
    patientLabel: patientName || 'Unknown Patient',
    senderName: sender.firstName || 'Someone',
    text: message.text,
    recipientIds,
  });
}
