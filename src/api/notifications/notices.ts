import { isAuthUuid } from '@/lib/ids';
import { notificationKinds, type FieldOf, type KindName } from '@/lib/notifications/kinds';
import { formatDateShort } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { getDataClient, invokeEdgeFunction } from '@/services/supabaseData';

// Notices of what somebody else has done. Most of the functions never throw: a lost notice must not stop the action that it
// tells of.

interface Notice<Name extends KindName> {
  recipients: string[];
  kind: Name;
  title: string;
  body: string;
  data: Partial<Record<FieldOf<Name>, string>>;
}

const MODERATOR_LEVEL = 6;

/** Lists a notice in the recipients' notification centers. Recipients are named by account id or legacy id. */
export async function createActivityNotification<Name extends KindName>(notice: Notice<Name>): Promise<void> {
  const { category, title, body, data } = toSend(notice);
  await quietly(async () => {
    await getDataClient().rpc('create_activity_notification', {
      p_recipient_ids: notice.recipients,
      p_category: category,
      p_title: title,
      p_body: body,
      p_data: data,
    });
  });
}

/** Lists a notice and pushes it. The ids are account ids ("supabase") or legacy ids ("bubble"). */
export async function sendAppNotification<Name extends KindName>(
  recipientType: 'supabase' | 'bubble',
  notice: Notice<Name>,
): Promise<void> {
  const body = { recipients: notice.recipients, recipient_type: recipientType, ...toSend(notice) };
  const { error } = await invokeEdgeFunction('send_app_notification', { body });
  if (error) throw error;
}

/** The notice as the server takes it. Its data names the kind, which decides the screen that a tap opens. */
function toSend<Name extends KindName>({ kind, title, body, data }: Notice<Name>) {
  const [type = '', subtype] = kind.split('/');
  const category = notificationKinds.get(kind)?.category ?? type;
  return { category, title, body, data: { type, ...(subtype && { subtype }), ...data } };
}

export async function quietly(send: () => Promise<void>): Promise<void> {
  try {
    await send();
  } catch {
    // A lost notice must not stop the action that it tells of.
  }
}

export interface FeedActivity {
  type: 'like' | 'comment' | 'approved' | 'rejected';
  actorId: string;
  actorName: string;
  recipientId: string;
  postId: string;
  postCaption?: string;
  commentText?: string;
  rejectionReason?: string;
}

export async function notifyFeedActivity(activity: FeedActivity): Promise<void> {
  const { type, actorId, recipientId, postId } = activity;
  if (actorId === recipientId) return;
  await createActivityNotification({
    recipients: [recipientId],
    kind: `feed/${type}`,
    ...feedWords(activity),
    data: { postId },
  });
}

function feedWords(activity: FeedActivity): { title: string; body: string } {
  const { type, actorName, postCaption, commentText, rejectionReason } = activity;
  switch (type) {
    case 'like':
      return {
        title: `${actorName} liked your post`,
        body: postCaption?.slice(0, 100) || 'Your post received a like',
      };
    case 'comment':
      return {
        title: `${actorName} commented on your post`,
        body: commentText?.slice(0, 100) || 'Left a comment on your post',
      };
    case 'approved':
      return { title: 'Post Approved', body: 'Your post has been approved and is now visible to everyone' };
    case 'rejected':
      return {
        title: 'Post Not Approved',
        body: rejectionReason
          ? `Reason: ${rejectionReason.slice(0, 100)}`
          : 'Your post was not approved. Check the feed for details.',
      };
  }
}

export async function notifyModeratorsOfNewPost(post: {
  authorId: string;
  authorName: string;
  postId: string;
  postCaption?: string;
}): Promise<void> {
  const { authorId, authorName, postId, postCaption } = post;
  await quietly(async () => {
    const { data } = await getDataClient().from('chat_users').select('id').gte('user_level', MODERATOR_LEVEL);
    const recipients = (data ?? []).map(({ id }) => id).filter((id) => id !== authorId);
    if (recipients.length === 0) return;
    const caption = postCaption ? `: "${postCaption.slice(0, 80)}"` : '';
    await sendAppNotification('supabase', {
      recipients,
      kind: 'feed/pending_post',
      title: 'New Post Pending Review',
      body: `${authorName} submitted a new post${caption}`,
      data: { postId },
    });
  });
}

export async function notifyChannelAdded(addition: {
  recipientIds: string[];
  actorId: string;
  actorName: string;
  channelId: string;
  channelName: string;
}): Promise<void> {
  const { actorId, actorName, channelId, channelName } = addition;
  const recipients = addition.recipientIds.filter((id) => id !== actorId);
  if (recipients.length === 0) return;
  await createActivityNotification({
    recipients,
    kind: 'chat/channel_added',
    title: `Added to #${channelName}`,
    body: `${actorName} added you to #${channelName}`,
    data: { threadId: channelId, threadName: channelName, threadType: 'channel' },
  });
}

export async function notifyCareTeamAdded(addition: {
  addedUserId: string;
  actorId: string;
  actorName: string;
  chartId: string;
  patientName?: string;
}): Promise<void> {
  const { addedUserId, actorId, actorName, chartId, patientName } = addition;
  const added = addedUserId === actorId ? 'You joined' : `${actorName} added you to`;
  await createActivityNotification({
    recipients: [addedUserId],
    kind: 'team/care_team_added',
    title: 'Added to Care Team',
    body: `${added} the care team for ${patientName || 'a patient'}`,
    data: { chartId },
  });
}

const MAX_CHART_TEXT_LENGTH = 80;

export async function notifyChartChatMessage(message: {
  chartId: string;
  isToGuardian: boolean;
  messageId: string;
  patientLabel: string;
  senderName: string;
  text: string;
  recipientIds: string[];
}): Promise<void> {
  const { chartId, isToGuardian, messageId, patientLabel, senderName, text, recipientIds } = message;
  const shown = text.length > MAX_CHART_TEXT_LENGTH ? `${text.slice(0, MAX_CHART_TEXT_LENGTH - 3)}...` : text;
  await createActivityNotification({
    recipients: recipientIds,
    kind: 'chart_chat',
    title: isToGuardian ? `${senderName} to the guardian` : `Care Team — ${patientLabel}`,
    body: isToGuardian ? shown : `${senderName}: ${shown}`,
    data: {
      chartId,
      messageId,
      initialTab: 'chat',
      ...(isToGuardian && { threadType: 'chart_guardian' }),
    },
  });
}

export async function notifySchedulersOfShiftRequest(request: {
  /** `shiftId` and `requesterId` are legacy ids. */
  shiftId: string;
  requesterId: string;
  requesterName: string;
  requestType: 'open_bid' | 'coverage';
  eventName?: string;
  shiftDate?: string;
  /** The event's time zone: the notice names the day at the event, not the sender's. */
  timeZone?: string | null;
}): Promise<void> {
  const { shiftId, requesterId, requesterName, requestType, eventName, shiftDate, timeZone } = request;
  await quietly(async () => {
    const { data } = await getDataClient().rpc('get_shift_request_recipient_bubble_ids', {
      p_shift_bubble_id: shiftId,
    });
    const recipients = (data ?? []).filter((id) => id !== requesterId);
    if (recipients.length === 0) return;
    const kind = requestType === 'open_bid' ? 'open shift' : 'shift trade';
    await sendAppNotification('bubble', {
      recipients,
      kind: 'shift/shift_request',
      title: `Shift Request: ${eventName || 'Shift'}`,
      body: `${requesterName} wants to cover an ${kind}${onDay(shiftDate, timeZone)}. Review and approve?`,
      data: { shiftId, requesterId, requestType },
    });
  });
}

export async function notifyProviderOfShiftApproval(approval: {
  /** A legacy id. */
  requesterId: string;
  shiftId: string;
  eventName?: string;
  shiftDate?: string;
  timeZone?: string | null;
}): Promise<void> {
  const { requesterId, shiftId, eventName, shiftDate, timeZone } = approval;
  await quietly(() =>
    sendAppNotification('bubble', {
      recipients: [requesterId],
      kind: 'shift/shift_request_approved',
      title: "You've been assigned to a shift",
      body: `You've been assigned to ${eventName || 'a shift'}${onDay(shiftDate, timeZone)}. Tap to see details.`,
      data: { shiftId },
    }),
  );
}

const onDay = (date: string | undefined, zone: Zone) => (date ? ` on ${formatDateShort(date, zone)}` : '');

/**
 * `userId` is an account id or a legacy id. Fails if the notice may not have arrived. Somebody without a hosted account
 * gets none.
 */
export async function notifyTimesheetRejected(
  userId: string,
  timesheetId: string,
  reason?: string,
): Promise<void> {
  const recipient = isAuthUuid(userId) ? userId : await accountOf(userId);
  if (!recipient) return;
  await sendAppNotification('supabase', {
    recipients: [recipient],
    kind: 'shift/timesheet_rejected',
    title: 'Timesheet Rejected',
    body: reason ? `Reason: ${reason}` : 'Your timesheet has been rejected. Tap to review and resubmit.',
    data: { entryId: timesheetId },
  });
}

async function accountOf(bubbleUserId: string): Promise<string | null | undefined> {
  const people = getDataClient().from('users').select('auth_user_id').eq('bubble_user_id', bubbleUserId);
  return (await people.limit(1).maybeSingle().throwOnError()).data?.auth_user_id;
}
