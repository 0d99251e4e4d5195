import { findUncharted, findUnsavedCharts } from '../api/charts/uncharted';
import { getOutboxCount } from '../api/chat/store/outbox';
import { loadCachedActiveShift } from '../api/shifts/cache';
import { readKeptCall } from '../contexts/crew/crewTerminal';
import { useAuth } from '../contexts/session/AuthProvider';
import { useOneAtATime } from '../lib/state/useOneAtATime';
import type { AccountId, LegacyUserId } from '../lib/ids';
import { countOf } from '../lib/text/countOf';
import { askFirst } from '../services/ask';
import { actionsUnderWay } from '../services/location/requiredLocation';
import { phoneStorage } from '../services/phoneStore';
import { findUnsentKinds } from '../services/unsent/unsentStorage';

export const SIGN_OUT_QUESTION = 'Sign Out';
export const RESET_LINK_QUESTION = 'Set a new password?';
export const RESET_LINK_PROBLEM = 'Reset link problem';
/**
 * The alerts of signing out and of reset links: the locked app holds back all other alerts, but nobody may be stuck in it.
 */
export const SHOWN_WHEN_LOCKED = [SIGN_OUT_QUESTION, RESET_LINK_QUESTION, RESET_LINK_PROBLEM];

/** Signs out, if the user says that they mean it. */
export function useSignOut(): () => void {
  const { logout, user } = useAuth();
  const [, runAlone] = useOneAtATime();
  return async () => {
    const lost = await runAlone(() => whatIsLost(user?.chatUserId ?? '', user?.userId ?? ''));
    if (!lost) return;
    const question = ['Are you sure you want to sign out?', ...lost];
    askFirst(SIGN_OUT_QUESTION, question.join('\n\n'), {
      yes: 'Sign Out',
      isDestructive: true,
      then: logout,
    });
  };
}

/**
 * Kinds of unsent work: messages, and those that the question before a sign-out doesn't mention. All others are about
 * patients.
 */
const MESSAGES = ['message', 'chart-messages', 'text'];
const NOT_MENTIONED = ['announcement', 'cart', 'deletion', 'opening', 'rejection'];

/** Unsent work waits for its writer: nobody else can send it from this phone. */
const UNSENT =
  'Some of what you documented for patients is not sent yet. To finish it, sign in on this phone again.';

const UNSENT_MESSAGES = 'Some of your messages are not sent yet. Only you can send them, from this phone.';

const UNSTORED = "Your phone's storage is full: what is not sent yet may be lost when the app closes.";

/**
 * Warns that the user is still checked in to a shift, and perhaps on a call. The shift is read from the phone's storage,
 * since the lock screen has none loaded; a stored shift of somebody else doesn't count.
 */
async function whatRunsOn(userId: LegacyUserId): Promise<string[]> {
  const shift = await loadCachedActiveShift();
  if (shift?.status !== 'checked_in' || shift.providerId !== userId) return [];
  const call = await readKeptCall(userId, shift.shiftId);
  return [
    `You are still checked in${call ? ` and on call #${call.incidentNum}` : ''}. Once you sign out, this phone won't ring for calls. If you are going home, check out first.`,
  ];
}

async function whatIsLost(account: AccountId, userId: LegacyUserId): Promise<string[]> {
  const kinds = await findUnsentKinds(account);
  const isMessageLeft = kinds.some((kind) => MESSAGES.includes(kind)) || (await getOutboxCount()) > 0;
  const uncharted = (await findUncharted()).length;
  const isChartingLeft =
    kinds.some((kind) => ![...MESSAGES, ...NOT_MENTIONED].includes(kind)) ||
    (await findUnsavedCharts()).length > 0;
  return [
    ...(await whatRunsOn(userId)),
    ...(isChartingLeft ? [UNSENT] : []),
    ...(isMessageLeft ? [UNSENT_MESSAGES] : []),
    // The lock screen shows this question too, so it names no patient.
    ...(uncharted > 0
      ? [
          `${countOf(uncharted, 'patient')} without a chart: what you entered stays on this phone. To continue, sign in here again.`,
        ]
      : []),
    ...(phoneStorage.current().isFull ? [UNSTORED] : []),
    ...actionsUnderWay().map(
      (action) => `Your phone is still finding your location to ${action}. Signing out now cancels this.`,
    ),
  ];
}
