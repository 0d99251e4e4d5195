import { CommonActions } from '@react-navigation/native';

import type { NotificationPayload } from '../../lib/notificationPayload';
import type { ToastTarget } from '../../lib/toastContent';
import { navigationRef } from '../../services/navigation';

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

/** Opens the screen that a notification is about. Does nothing while there are no screens. */
export function routeNotification(payload: NotificationPayload | null, options: RoutingOptions = {}): void {
  if (!navigationRef.isReady()) return;
  const data = payload ?? {};
  if (openByType(data, options)) return;

  const { type, screen, shiftId } = data;
  const category = options.category ?? type;
  if (type === 'chat_message' || category === 'chat') openChat(data);
  else if (shiftId && ['ShiftDetail', 'EventDashboard', 'EventPage'].includes(screen ?? ''))
    openEvent(shiftId);
  else if (category === 'certification' || screen === 'Profile') {
    navigationRef.navigate('Profile', { initialTab: 'training' });
  } else if (category === 'shift') openShift(data);
  else if (category === 'feed' && data.subtype === 'pending_post' && options.onFeedReview)
    options.onFeedReview();
  else if (type === 'travel_booked' || category === 'travel') navigationRef.navigate('MyTravel');
  else openDashboard();
}

/** False for the types that are routed by their category. */
function openByType(data: NotificationPayload, { isSmsChannelVisible }: RoutingOptions): boolean {
  const { chartId, orderId, eventId, eventName } = data;
  switch (data.type) {
    case 'sms_inbound':
    case 'sms_reminder': {
      const { channelTag } = data;
      const phoneNumber = data.phoneNumber || data.fromNumber;
      if (channelTag && phoneNumber && (isSmsChannelVisible?.(channelTag) ?? true)) {
        navigationRef.navigate('SmsThread', { channelTag, phoneNumber });
      }
      return true;
    }
    case 'chart_chat':
      if (chartId) navigationRef.navigate('ChartDetail', { chartId, initialTab: 'chat' });
      return true;
    case 'chart_review':
      if (chartId) navigationRef.navigate('ChartDetail', { chartId });
      return true;
    case 'guardian_auth_completed':
    case 'guardian_call_incoming':
    case 'guardian_thread_message': {
      const initialTab = data.type === 'guardian_thread_message' ? 'chat' : 'actions';
      if (chartId) navigationRef.navigate('ChartDetail', { chartId, initialTab });
      else openDashboard();
      return true;
    }
    case 'new_uniform_order':
      if (orderId) navigationRef.navigate('UniformOrderDetail', { orderId });
      else navigationRef.navigate('UniformOrderList', { section: 'new' });
      return true;
    case 'shift_rollover':
      openRollover(data);
      return true;
    case 'ops_task':
      if (eventId && eventName) navigationRef.navigate('OpsTaskQueue', { eventId, eventName });
      return true;
    case 'aar':
      void openSurvey(data.campaignId || data.campaign_id);
      return true;
    case 'shift_rollover_auto_closed':
    case 'incoming_call':
    case 'incoming_call_urgent':
    case 'incoming_call_voicemail':
      return true;
    default:
      return false;
  }
}

function openChat(data: NotificationPayload): void {
  const { threadId, threadName = 'Chat', threadType = 'dm', threadIcon: icon, chartId } = data;
  if (threadType === 'chart' && chartId) {
    navigationRef.navigate('ChartDetail', { chartId, initialTab: 'chat' });
  } else if (threadId) {
    const initialMessageId = data.messageId;
    navigationRef.navigate('Conversation', { threadId, threadName, threadType, icon, initialMessageId });
  } else {
    navigationRef.navigate('ChatTab');
  }
}

function openShift({ type, subtype, shiftId, eventName, scheduledEnd }: NotificationPayload): void {
  if (type === 'shift_digest') navigationRef.navigate('ShiftsTab', { initialCategory: 'open_shifts' });
  else if (subtype === 'shift_request') navigationRef.navigate('PendingApprovals');
  else if (subtype === 'shift_auto_closed') navigationRef.navigate('MyTimesheets');
  else if (!shiftId) navigationRef.navigate('ShiftsTab');
  else if (subtype === 'shift_nudge') {
    navigationRef.navigate('ShiftStillOnPrompt', { shiftId, eventName, scheduledEnd });
  } else openEvent(shiftId);
}

function openRollover(data: NotificationPayload): void {
  const { rolloverId, prevShiftId = '', nextShiftId, prevEnd, nextStart, venueName } = data;
  if (!rolloverId || !nextShiftId) return navigationRef.navigate('ShiftsTab');
  navigationRef.navigate('ShiftRolloverConfirm', {
    rolloverId,
    prevShiftId,
    nextShiftId,
    prevEnd,
    nextStart,
    venueName,
  });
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

const openEvent = (shiftId: string) => navigationRef.navigate('EventPage', { shiftId });
const openDashboard = () => navigationRef.navigate('DashboardTab');
