import { useEffect, useMemo, useState } from 'react';

import { channelDetails, chartOfThread, threadAlerts, threadSize } from '@/api/chat/reads';
import { setThreadNotificationPref } from '@/api/chat/threadSettings';
import type { ChannelDetails, ChatMessage, NotificationPref } from '@/api/chat/types';
import type { ThreadDetail, ThreadParticipant } from '@/components/conversation/types';
import { useChat } from '@/contexts/chat/ChatProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { messageOf } from '@/lib/text/errorText';
import { changed } from '@/services/data/reads';

import type { ChatRoutes } from '../routes';

type Marks = Partial<Pick<ThreadDetail, 'isStarred' | 'isPinned' | 'notificationPref'>>;

interface OpenThread {
  thread: ThreadDetail;
  /** Whether the user looks after the channel. */
  isAdmin: boolean;
  /** Whether the user made the group, or looks after it: its settings have something for them. */
  runsIt: boolean;
  /** Why nobody reads what the user would write here. */
  closed: 'archived' | 'left' | 'discharged' | 'deleted' | 'gone' | null;
  toggleStar: () => void;
  togglePin: () => void;
  setNotificationPref: (pref: NotificationPref) => void;
}

/** What is known of a conversation: from the server, or else from the list of threads and the screen that opened it. */
export function useThreadDetail(params: ChatRoutes['Conversation'], messages: ChatMessage[]): OpenThread {
  const { threadId, threadType } = params;
  const { threads, refreshThreads, ...chat } = useChat();
  const userId = useAuth().user?.chatUserId;
  const listed = threads.find(({ id }) => id === threadId);
  const isDm = threadType === 'dm';

  const { data: details } = useLoaded(userId ? channelDetails(threadId) : null);
  const { data: size } = useLoaded(details === null ? threadSize(threadId) : null);
  const { data: alerts } = useLoaded(userId && !isDm ? threadAlerts(userId, threadId) : null);
  const { end, ...chart } = usePatient({ ...listed, ...withoutGaps(params) });

  const members = useMemo(() => details?.members.map(toParticipant) ?? [], [details]);
  const lastSeenAt = isDm ? (lastSeenOf(messages, userId) ?? listed?.lastSeenAt) : undefined;
  const participants = useMemo(
    () =>
      lastSeenAt
        ? members.map((member) => (member.userId === userId ? member : { ...member, lastSeenAt }))
        : members,
    [members, lastSeenAt, userId],
  );

  /** The marks that were changed on this screen. They return to what they were if the change can't be saved. */
  const [set, setMarks] = useState<Marks>({});
  async function mark(change: Marks, save: () => Promise<void>, what: string) {
    if (!userId) return;
    const before = { ...set };
    setMarks({ ...set, ...change });
    try {
      await save();
      // Loads the saved marks again, so that the next visit begins with them.
      changed('threads', threadId, 'alerts');
    } catch (error) {
      console.warn(`[Chat] Failed to ${what}:`, messageOf(error));
      setMarks((now) => {
        const names = Object.keys(change) as (keyof Marks)[];
        return { ...now, ...Object.fromEntries(names.map((name) => [name, before[name]])) };
      });
    }
  }

  const closed = details?.isArchived
    ? 'archived'
    : size?.memberCount === 0
      ? 'left'
      : (end ?? (listed?.hasLeft ? 'gone' : null));
  // The server refuses messages once the group is archived, the user is no longer in it, or the time of a planned discharge
  // has come, which the phone may not know yet. A new message in a closed conversation tells that it is open again.
  const refused = messages.filter(({ localDeliveryStatus }) => localDeliveryStatus === 'failed').length;
  const newest = closed && messages.at(-1)?.id;
  useEffect(() => {
    if (refused === 0 && !newest) return;
    changed('threads', threadId);
    if (chart.chartId) changed('charts', chart.chartId, 'for its thread');
    // Only the list of threads tells whether a colleague has left the firm.
    if (isDm) void refreshThreads();
  }, [refused, newest, threadId, chart.chartId, isDm, refreshThreads]);

  // Private and venue groups are channels, though they are listed among the groups.
  const type = details?.type === 'channel' ? 'channel' : threadType;
  const isAdmin = Boolean(details?.members.some(({ id, role }) => id === userId && role === 'admin'));
  const isStarred = set.isStarred ?? alerts?.starred ?? listed?.isStarred ?? params.isStarred ?? false;
  const isPinned = set.isPinned ?? listed?.isPinned ?? params.isPinned ?? false;
  return {
    thread: {
      ...chart,
      id: threadId,
      name: details?.name || listed?.name || params.threadName,
      type,
      channelType: channelTypeOf(details) ?? params.channelType ?? listed?.channelType,
      icon: details ? details.icon : (params.icon ?? listed?.icon),
      description: details?.description ?? size?.description,
      createdAt: details?.createdAt ?? size?.createdAt,
      participants,
      memberCount: participants.length || size?.memberCount || params.memberCount || listed?.memberCount,
      isStarred,
      isPinned,
      notificationPref: set.notificationPref ?? alerts?.pref ?? 'default',
    },
    isAdmin: type === 'channel' && isAdmin,
    runsIt: isAdmin || Boolean(userId && details?.createdBy === userId && !chart.chartId),
    closed,
    toggleStar: () =>
      void mark(
        { isStarred: !isStarred },
        () => (isStarred ? chat.unstarThreadOptimistic : chat.starThreadOptimistic)(threadId),
        'toggle star',
      ),
    togglePin: () =>
      void mark(
        { isPinned: !isPinned },
        () => (isPinned ? chat.unpinThreadOptimistic : chat.pinThreadOptimistic)(threadId),
        'toggle pin',
      ),
    setNotificationPref: (notificationPref) =>
      void mark(
        { notificationPref },
        () => setThreadNotificationPref(userId!, threadId, notificationPref),
        'set notification preference',
      ),
  };
}

type Patient = Pick<
  ThreadDetail,
  | 'chartId'
  | 'chartPatientInitials'
  | 'chartPatientAge'
  | 'chartPatientSex'
  | 'chartChiefComplaint'
  | 'chartEventName'
>;

/** Whom the care team looks after, and whether they still do: otherwise their conversation has ended. */
function usePatient(known: Patient): Patient & { end: 'discharged' | 'deleted' | null } {
  const { chartId, chartPatientInitials } = known;
  const { data: chart } = useLoaded(chartId ? chartOfThread(chartId) : null);
  return {
    end: chart?.isDeleted ? 'deleted' : chart?.discharged ? 'discharged' : null,
    chartId,
    chartPatientInitials: chart?.patientInitials ?? chartPatientInitials,
    chartPatientAge: chart?.patientAge ?? known.chartPatientAge,
    chartPatientSex: chart?.patientSex ?? known.chartPatientSex,
    chartChiefComplaint: chart?.chiefComplaint ?? known.chartChiefComplaint,
    chartEventName: chart?.eventName ?? known.chartEventName,
  };
}

function withoutGaps<Given extends object>(params: Given): Partial<Given> {
  return Object.fromEntries(
    Object.entries(params).filter(([, value]) => value !== undefined),
  ) as Partial<Given>;
}

function toParticipant({ id, displayName, userRole, avatarUrl }: ChannelDetails['members'][number]) {
  return { userId: id, name: displayName, role: userRole, avatarUrl } satisfies ThreadParticipant;
}

function channelTypeOf(details: ChannelDetails | null | undefined): string | undefined {
  return details?.type === 'channel' ? details.visibilityType : undefined;
}

function lastSeenOf(messages: ChatMessage[], userId: string | null | undefined): string | undefined {
  return messages.reduce<string | undefined>(
    (latest, { senderId, senderLastSeenAt }) =>
      senderId !== userId && senderLastSeenAt && senderLastSeenAt > (latest ?? '')
        ? senderLastSeenAt
        : latest,
    undefined,
  );
}
