import { CommonActions } from '@react-navigation/native';

import type { NotificationPayload } from '@/lib/notifications/notificationPayload';
import type { ToastTarget } from '@/lib/notifications/toastContent';
import { navigationRef } from '@/services/navigation';

export interface RoutingOptions {
  /** Of a line of the notification centre; a push has none, and its type stands for it. */
  category?: string;
  /** Whether the user may see the texts of this channel. Without the test they may. */
  isSmsChannelVisible?: (channelTag: string) => boolean;
  /** Opens the posts that await review, where the screen has them. */
  onFeedReview?: () => void;
}

interface Participation {
  id: string;
  campaign_id: string;
  campaign: { event_name: string };
}

/** The surveys after an event put their lookup of the user's open one here. */
export const participationLookup: { fetch: () => Promise<Participation | null> } = {
  fetch: async () => null,
};

type Open = () => void;

/** Opens the screen that a notification is about. Does nothing while there are no screens. */
export function routeNotification(payload: NotificationPayload | null, options: RoutingOptions = {}): void {
  if (navigationRef.isReady()) findScreen(payload ?? {}, options)();
}

/** Whether a tap has nothing more to show of it: then its text must be readable as it is. */
export function leadsNowhere(payload: NotificationPayload | null, options: RoutingOptions = {}): boolean {
  return [openDashboard, stay].includes(findScreen(payload ?? {}, options));
}

function findScreen(data: NotificationPayload, options: RoutingOptions): Open {
  const known = findByType(data, options);
  if (known) return known;

  const { type = '', screen, shiftId } = data;
  const category = options.category ?? CATEGORIES[type] ?? type;
  if (type === 'chat_message' || category === 'chat') return findChat(data);
  if (shiftId && ['ShiftDetail', 'EventDashboard', 'EventPage'].includes(screen ?? '')) {
    return openEvent(shiftId);
  }
  if (category === 'certification' || screen === 'Profile') {
    return () => navigationRef.navigate('Profile', { initialTab: 'training' });
  }
  if (category === 'shift') return findShift(data, options);
  if (category === 'feed' && data.subtype === 'pending_post' && options.onFeedReview) {
    return options.onFeedReview;
  }
  if (category === 'travel') return () => navigationRef.navigate('MyTravel');
  return openDashboard;
}

/** A push doesn't say its category. */
const CATEGORIES: Partial<Record<string, string>> = {
  reaction: 'chat',
  shift_digest: 'shift',
  shift_assigned: 'shift',
  shift_changed: 'shift',
  shift_cancelled: 'shift',
  shift_removed: 'shift',
  shift_covered: 'shift',
  shift_request_rejected: 'shift',
};

/** None for the types that are routed by their category. */
function findByType(data: NotificationPayload, { isSmsChannelVisible }: RoutingOptions): Open | null {
  const { chartId, orderId, eventId, eventName, channelTag } = data;
  const phoneNumber = data.phoneNumber || data.fromNumber;
  const smsThread =
    channelTag && phoneNumber && (isSmsChannelVisible?.(channelTag) ?? true)
      ? () => navigationRef.navigate('SmsThread', { channelTag, phoneNumber })
      : null;

  switch (data.type) {
    case 'sms_inbound':
    case 'sms_reminder':
      return smsThread ?? stay;
    case 'sms_callout':
    case 'sms_escalation':
      return smsThread;
    case 'chart_chat':
      return chartId ? () => navigationRef.navigate('ChartDetail', { chartId, initialTab: 'chat' }) : stay;
    case 'chart_review':
      return chartId ? () => navigationRef.navigate('ChartDetail', { chartId }) : stay;
    case 'guardian_auth_completed':
    case 'guardian_call_incoming':
    case 'guardian_thread_message': {
      const initialTab = data.type === 'guardian_thread_message' ? 'chat' : 'actions';
      return chartId ? () => navigationRef.navigate('ChartDetail', { chartId, initialTab }) : openDashboard;
    }
    case 'new_uniform_order':
      return orderId
        ? () => navigationRef.navigate('UniformOrderDetail', { orderId })
        : () => navigationRef.navigate('UniformOrderList', { section: 'new' });
    case 'shift_rollover':
      return findRollover(data);
    // The shift itself is somebody else's by then, or nobody's.
    case 'bid_declined':
    case 'bid_not_selected':
      return () => navigationRef.navigate('ShiftsTab', { initialCategory: 'my_responses' });
    // There they are asked if the new time still works.
    case 'bid_rescheduled':
      return () => navigationRef.navigate('DashboardTab');
    case 'ops_task':
      return eventId && eventName
        ? () => navigationRef.navigate('OpsTaskQueue', { eventId, eventName })
        : stay;
    case 'travel_booked':
    case 'travel_request_created':
    case 'travel_lodging_assigned':
    case 'travel_pickup_assigned':
      return () => navigationRef.navigate('MyTravel');
    case 'travel_pickup_driver_assigned':
      return () => navigationRef.navigate('MyPickups');
    case 'aar':
      return () => void openSurvey(data.campaignId || data.campaign_id);
    case 'shift_rollover_auto_closed':
    case 'incoming_call':
    case 'incoming_call_urgent':
    case 'incoming_call_voicemail':
      return stay;
    default:
      return null;
  }
}

function findChat(data: NotificationPayload): Open {
  const { threadId, threadName = 'Chat', threadType = 'dm', threadIcon: icon, chartId } = data;
  if ((threadType === 'chart' || threadType === 'chart_guardian') && chartId) {
    return () => navigationRef.navigate('ChartDetail', { chartId, initialTab: 'chat' });
  }
  if (!threadId) return () => navigationRef.navigate('ChatTab');
  const initialMessageId = data.messageId;
  return () =>
    navigationRef.navigate('Conversation', { threadId, threadName, threadType, icon, initialMessageId });
}

function findShift(data: NotificationPayload, { category }: RoutingOptions): Open {
  const { type, subtype, shiftId, entryId, eventName, scheduledEnd } = data;
  if (type === 'shift_digest') {
    return () => navigationRef.navigate('ShiftsTab', { initialCategory: 'open_shifts' });
  }
  if (subtype === 'shift_request') return () => navigationRef.navigate('PendingApprovals');
  if (subtype === 'shift_auto_closed') return () => navigationRef.navigate('MyTimesheets');
  // They say "Tap to review and resubmit" and "Its history shows what changed".
  if (entryId && (subtype === 'timesheet_rejected' || subtype === 'timesheet_updated')) {
    return () => navigationRef.navigate('TimesheetDetail', { entryId });
  }
  if (!shiftId) return () => navigationRef.navigate('ShiftsTab');
  // Whoever comes in by the push is asked by the app itself.
  if (subtype === 'shift_nudge' && category) {
    return () => navigationRef.navigate('ShiftStillOnPrompt', { shiftId, eventName, scheduledEnd });
  }
  return openEvent(shiftId);
}

function findRollover(data: NotificationPayload): Open {
  const { rolloverId, prevShiftId = '', nextShiftId, prevEnd, nextStart, venueName } = data;
  if (!rolloverId || !nextShiftId) return () => navigationRef.navigate('ShiftsTab');
  const offer = { rolloverId, prevShiftId, nextShiftId, prevEnd, nextStart, venueName };
  return () => navigationRef.navigate('ShiftRolloverConfirm', offer);
}

async function openSurvey(wantedCampaign: string | undefined): Promise<void> {
  const open = await participationLookup.fetch().catch(() => null);
  if (!navigationRef.isReady()) return;
  if (!open || (wantedCampaign && wantedCampaign !== open.campaign_id)) return openDashboard();
  navigationRef.navigate('AARSurvey', {
    campaignId: open.campaign_id,
    participantId: open.id,
    eventName: open.campaign.event_name,
  });
}

/** Opens what a toast is about. */
export function openToastTarget({ screen, params }: ToastTarget): void {
  if (navigationRef.isReady()) navigationRef.dispatch(CommonActions.navigate(screen, params));
}

const openEvent = (shiftId: string) => () => navigationRef.navigate('EventPage', { shiftId });
const openDashboard = () => navigationRef.navigate('DashboardTab');
const stay = () => {};
