import { CommonActions } from '@react-navigation/native';

import { feedMode } from '@/api/feed/mode';
import { findParticipation, type AARParticipation } from '@/api/support/surveys';
import { findText, PENDING_CHANNEL } from '@/api/texting/channels';
import { kindOf, notificationKinds } from '@/lib/notifications/kinds';
import type { Opening, Target } from '@/lib/notifications/kinds/kind';
import type { NotificationPayload } from '@/lib/notifications/notificationPayload';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { navigationRef } from '@/services/navigation';

/** With a bad signal, the user gets the list of texts instead of waiting longer than this. */
const LOOKUP_LIMIT_MS = 3_000;

export interface RoutingOptions {
  /** The category of a line in the notification center. A push has none, and its type is used instead. */
  category?: string;
  /** Whether the user may see the texts of this channel. If left out, they may see all channels. */
  isSmsChannelVisible?: (channelTag: string) => boolean;
  /** Called instead of opening the posts that await review. */
  onFeedReview?: () => void;
}

interface Participation extends Pick<AARParticipation, 'id' | 'campaign_id'> {
  campaign: { event_name: string };
}

/** The survey that waits for the user. */
export const participationLookup: { fetch: (campaignId?: string) => Promise<Participation | null> } = {
  fetch: findParticipation,
};

/** Opens the screen that a notification is about. Does nothing while there are no screens. */
export function routeNotification(payload: NotificationPayload | null, options: RoutingOptions = {}): void {
  if (!navigationRef.isReady()) return;
  const data = payload ?? {};
  const opening = findOpening(data, options);
  if (opening === 'survey') void openSurvey(data.campaignId || data.campaign_id);
  else if (opening === 'feedReview') (options.onFeedReview ?? openFeedReview)();
  else if (opening === 'home') openTarget(DASHBOARD);
  else if (opening === 'stay') return;
  else if (opening.screen === 'SmsInbox' && data.messageId) void openText(data.messageId, opening);
  else openTarget(opening);
}

/** Whether no screen shows more about this notification. Then its whole text must be readable where it is tapped. */
export function leadsNowhere(payload: NotificationPayload | null, options: RoutingOptions = {}): boolean {
  const opening = findOpening(payload ?? {}, options);
  return opening === 'home' || opening === 'stay';
}

function findOpening(data: NotificationPayload, options: RoutingOptions): Opening {
  const { type = '' } = data;
  const saysMoreThanCategory = (notificationKinds.get(type)?.category ?? type) !== type;
  const named = saysMoreThanCategory ? null : namedScreen(data);
  if (named) return named;

  const { open = 'home' } = kindOf(data, options.category) ?? {};
  const opening = typeof open === 'function' ? open(data, options.category ? 'centre' : 'push') : open;
  if (typeof opening === 'object' && opening.screen === 'SmsThread') {
    const isVisible = options.isSmsChannelVisible?.(opening.params.channelTag) ?? true;
    return isVisible ? opening : 'stay';
  }
  return opening;
}

function namedScreen({ screen = '', shiftId }: NotificationPayload): Target | null {
  if (shiftId && ['ShiftDetail', 'EventDashboard', 'EventPage'].includes(screen)) {
    return { screen: 'EventPage', params: { shiftId } };
  }
  return screen === 'Profile' ? { screen, params: { initialTab: 'training' } } : null;
}

/** Moderators find the posts that await review at the end of the home page. */
function openFeedReview(): void {
  feedMode.change({ isReviewing: true, isSought: true });
  openTarget(DASHBOARD);
}

async function openSurvey(wantedCampaign: string | undefined): Promise<void> {
  const from = topScreen();
  const open = await participationLookup.fetch(wantedCampaign).catch(() => null);
  // A user who has opened another screen meanwhile stays there.
  if (!navigationRef.isReady() || topScreen() !== from) return;
  if (!open || (wantedCampaign && wantedCampaign !== open.campaign_id)) return openTarget(DASHBOARD);
  const survey = {
    campaignId: open.campaign_id,
    participantId: open.id,
    eventName: open.campaign.event_name,
  };
  openTarget({ screen: 'AARSurvey', params: survey });
}

/** Opens the text's conversation if a team has claimed the text since the notification, else the inbox. */
async function openText(id: string, inbox: Target): Promise<void> {
  const from = topScreen();
  const text = await withTimeLimit(findText(id), LOOKUP_LIMIT_MS, 'Text').catch(() => null);
  if (topScreen() !== from) return;
  openTarget(text && text.channelTag !== PENDING_CHANNEL ? { screen: 'SmsThread', params: text } : inbox);
}

const topScreen = () => navigationRef.getRootState()?.routes.at(-1)?.key;

const DASHBOARD: Target = { screen: 'DashboardTab' };

export function openTarget({ screen, params }: Target): void {
  if (navigationRef.isReady()) navigationRef.dispatch(CommonActions.navigate(screen, params));
}
