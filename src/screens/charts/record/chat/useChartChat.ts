/*
 * Keeps the state behind a chart's two conversations, "chart" with the care team and
 * "chart_guardian" with a minor's guardian, and hands the screen the open one with what it needs
 * to send, retry and discard. Both are loaded side by side, and kind picks which one is shown.
 * Live events don't touch the returned list: they go through putChartMessage or reloadChartChats,
 * and the list is read from what useLoaded gives. Listening and marking as read need the chat to
 * be in front and a thread to exist, so a conversation without a first message does neither.
 */
import { useRoute, type RouteProp } from '@react-navigation/native';
import { useEffect, useEffectEvent, useMemo, useState } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import { hasLeft } from '@/api/charts/rules/closeOut';
import { blankMessage } from '@/api/chat/blankMessage';
import {
  chartChat,
  dropChartMessage,
  putChartMessage,
  reloadChartChats,
  sendChartMessage,
  type ChartChatKind,
  type PatientTalk,
} from '@/api/chat/careTeamChat';
import { fetchMessageById } from '@/api/chat/messages';
import { isUnsent } from '@/api/chat/store/mergeMessages';
import { markMessagesRead, markThreadRead } from '@/api/chat/threads';
import type { ChatMessage, MessageQuote } from '@/api/chat/types';
import { useSilencedToasts } from '@/components/notifications/useSilencedToasts';
import { useChat, type RealtimeMessageEvent } from '@/contexts/chat/ChatProvider';
import { asDeleted } from '@/contexts/chat/shownMessages';
import { useGuardianThread } from '@/contexts/chat/useGuardianThread';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useIsInFront } from '@/contexts/shell/useIsInFront';
import { randomUuid } from '@/lib/randomUuid';
import { loadNow } from '@/services/data/reads';

import type { ChartRoutes } from '../../routes';
import { useAsked } from '../useAsked';

const NONE: ChatMessage[] = [];

/** What is said about a patient, with the care team or with a minor's guardian. */
export function useChartChat(chart: NativeChart) {
  const { user } = useAuth();
  const { conversation } = useRoute<RouteProp<ChartRoutes, 'ChartDetail'>>().params;
  const isAlone = chart.patientCareTeam.length === 1;
  // A conversation named in the route wins. Otherwise a care team of one starts with the guardian,
  // as there is no colleague to write to. If that chart then turns out to have no guardian thread,
  // kind below falls back to "chart" while wantedKind keeps the choice.
  const [wantedKind, setKind] = useState(conversation ?? (isAlone ? 'chart_guardian' : 'chart'));
  useAsked('conversation', setKind);
  const team = useLoaded(chartChat(chart.id, 'chart'));
  const guardian = useLoaded(chartChat(chart.id, 'chart_guardian'));
  const hasGuardian = Boolean(guardian.data?.threadId);
  // Until the guardian's conversation is looked up, the care team's must not stand in its place.
  const kind = guardian.data && !hasGuardian ? 'chart' : wantedKind;
  const { data, failed, oldSince, isRefreshing, refresh } = kind === 'chart' ? team : guardian;

  const accountId = user?.chatUserId ?? '';
  const firstName = user?.firstName;
  const talk: PatientTalk = {
    chartId: chart.id,
    kind,
    patientName: chart.patientRecord,
    careTeam: chart.patientCareTeam,
    sender: { accountId, legacyId: user?.userId ?? '', firstName },
  };

  const unreadOfGuardian = useGuardianThread(chart.id)?.unreadCount ?? 0;
  const isOver = hasLeft(chart, useServerNow(chart.dischargeTime !== null));

  useSilencedToasts(data?.threadId ?? null);
  // Both thread ids are passed, not just the open one's, so that a thread starting in the other
  // conversation is noticed too.
  useNewThreads(chart.id, [team.data?.threadId, guardian.data?.threadId]);
  useNewMessages(chart.id, kind, data?.threadId ?? null, data?.messages ?? NONE);

  // The user's own messages are matched by chat account id and shown under the first name, or
  // "You" without one. The loaded messages are copied, not changed.
  const messages = useMemo(
    () =>
      (data?.messages ?? NONE).map((message) =>
        message.senderId === accountId
          ? {
              ...message,
              senderName: firstName || 'You',
              // Only colleagues are counted as readers, which would look as if the guardian had read the message.
              readByUserIds: kind === 'chart' ? message.readByUserIds : [],
            }
          : message,
      ),
    [data, accountId, firstName, kind],
  );

  return {
    ...{ kind, setKind, isOver, hasGuardian, unreadOfGuardian, messages, accountId },
    ...{ isLoading: !data && !failed, failed, oldSince, isRefreshing, refresh },
    // A new message gets its id here, before it is sent. sendAgain passes the existing message on
    // instead, so a retry keeps the same id.
    send(text: string, replyTo: MessageQuote | null): void {
      void sendChartMessage(talk, blankMessage({ id: randomUuid(), senderId: accountId, text, replyTo }));
    },
    sendAgain: (message: ChatMessage) => void sendChartMessage(talk, message),
    discard: ({ id }: ChatMessage) => dropChartMessage(chart.id, kind, id),
  };
}

/** Loads the chats again when a new one begins: with a colleague's first message, or a request to a guardian. */
function useNewThreads(chartId: string, known: (string | null | undefined)[]): void {
  const { threads } = useChat();
  // An undefined id means that chat isn't loaded yet, null that it has no thread. Without this
  // wait, a thread that is merely still loading would count as new.
  const isAllRead = !known.includes(undefined);
  // With known ids "a" and null, a listed thread "b" of this chart makes this true and reloads
  // once. It turns false again when "b" is among the known ids.
  const hasNew =
    isAllRead && threads.some((thread) => thread.chartId === chartId && !known.includes(thread.id));
  useEffect(() => {
    if (hasNew) reloadChartChats(chartId);
  }, [hasNew, chartId]);
}

/** Shows new messages, and marks them as read while the chat is in view. */
function useNewMessages(
  chartId: string,
  kind: ChartChatKind,
  threadId: string | null,
  messages: ChatMessage[],
): void {
  const chat = useChat();
  const userId = useAuth().user?.chatUserId ?? '';
  const isInFront = useIsInFront();
  const isRead = isInFront && threadId !== null;

  // As an effect event this sees the latest messages and threadId, so the listener needn't be
  // added again whenever the list changes.
  const hear = useEffectEvent(async (event: RealtimeMessageEvent, isChange: boolean) => {
    const { id } = event;
    const shown = messages.find((message) => message.id === id);
    // A new message must not be in the list yet, and a changed one must be. So the live echo of a
    // message that is already shown is dropped, as is a change to one that isn't loaded.
    if (event.threadId !== threadId || Boolean(shown) !== isChange) return;
    try {
      const message = await fetchMessageById(id);
      // The event only says which message is meant, so its content is fetched. If nothing is found
      // for a shown message, it is replaced by its deleted form.
      if (message) putChartMessage(chartId, kind, message);
      else if (shown) putChartMessage(chartId, kind, asDeleted(shown));
    } catch {
      reloadChartChats(chartId);
    }
  });
  // What is corrected while the app is locked or the other conversation is open isn't heard, and has to be loaded.
  useEffect(() => {
    if (isInFront) loadNow(chartChat(chartId, kind)).catch(() => {});
  }, [isInFront, chartId, kind]);
  // Taken out of chat so that the effect depends on this function alone and not on the whole
  // context value, which would renew the subscription more often.
  const { addRealtimeListener } = chat;
  useEffect(() => {
    if (!isRead) return;
    return addRealtimeListener(
      threadId,
      (event) => void hear(event, false),
      (event) => void hear(event, true),
      () => reloadChartChats(chartId),
    );
  }, [isRead, threadId, chartId, addRealtimeListener]);

  // Finds the latest creation date among messages that have been sent, or '' if there are none.
  // The dates are compared as text, so they must share one format that sorts by time.
  const newest = messages.reduce(
    (latest, message) => (!isUnsent(message) && message.createdDate > latest ? message.createdDate : latest),
    '',
  );
  const markRead = useEffectEvent(() => {
    // Unread are messages from others that don't list this user as a reader. System messages are
    // left out.
    const unread = messages.filter(
      ({ senderId, isSystem, readByUserIds }) =>
        !isSystem && senderId !== userId && !readByUserIds.includes(userId),
    );
    // The chat context is told first. The thread is then marked up to newest only after its
    // messages were marked, so a failure there leaves the thread's own mark unmoved. threadId
    // can't be null here, because isRead requires one.
    chat.markThreadRead(threadId!);
    void markMessagesRead(
      userId,
      unread.map(({ id }) => id),
    )
      .then(() => markThreadRead(userId, threadId!, newest))
      .catch(() => {});
  });
  // Runs again when newest moves, so a message that arrives while the chat is in view is marked as
  // well.
  useEffect(() => {
    if (isRead && newest && userId) markRead();
  }, [isRead, threadId, newest, userId]);

  // If the list of threads knows of a newer message, the live connection may have missed it.
  const listed = chat.threads.find(({ id }) => id === threadId);
  // Both sides are milliseconds: a listed 5000 against a newest of 4000 is behind, equal times are
  // not. The effect fires when this turns true, not on each render, so a reload that brings
  // nothing newer doesn't start a loop.
  const isBehind = isRead && newest !== '' && (listed?.lastMessageTimestamp ?? 0) > Date.parse(newest);
  useEffect(() => {
    if (isBehind) reloadChartChats(chartId);
  }, [isBehind, chartId]);
}
