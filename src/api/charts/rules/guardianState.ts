import { readStoredJson, storeJson } from '@/services/storedJson';
import type { ThemeColors } from '@/theme/tokens';

import type { GuardianAuthorization } from '../guardians';

export type GuardianTone = 'required' | 'pending' | 'problem' | 'done';

/** How a minor's guardian consent shows on a chart. */
export interface GuardianAuthState {
  tone: GuardianTone;
  /** The text on the chart. */
  label: string;
  /** The text on the chart's card in lists. */
  cardLabel: string;
  icon: 'shield-checkmark' | 'shield-half' | 'shield-outline' | 'shield-half-outline';
}

type Answers = Pick<GuardianAuthorization, 'authorizeTreatment' | 'authorizeTransport'>;

/** The part of a guardian's answer that decides on the state. Lists of charts know it, too. */
export interface GuardianAnswer extends Answers, Pick<GuardianAuthorization, 'status' | 'tokenExpiresAt'> {
  /** The guardian's answer to an earlier request. */
  earlier?: Answers | null;
}

/** Null if there is nothing to show. An answer or an override shows even if the chart no longer needs a consent. */
export function deriveGuardianAuthState(
  isRequired: boolean,
  latest: GuardianAnswer | null,
): GuardianAuthState | null {
  if (latest?.status === 'completed') return answered(latest);
  if (latest?.status === 'waived') return hasDeclinedBefore(latest) ? DECLINED_AND_OVERRIDDEN : OVERRIDDEN;
  const hasLapsed = Boolean(latest?.tokenExpiresAt && Date.parse(latest.tokenExpiresAt) < Date.now());
  // The new request's link has expired, and the server hasn't noticed yet. The earlier answer counts again.
  if (hasLapsed && latest?.earlier) return answered(latest.earlier);
  if (!isRequired) return null;
  if (latest?.status === 'pending' && !hasLapsed) return AWAITED;
  if (latest?.status === 'expired' || hasLapsed) return EXPIRED;
  return latest?.status === 'sms_failed' ? NOT_SENT : NEEDED;
}

/** A guardian who answers may still say no to the treatment: that must not read as a consent. */
function answered({ authorizeTreatment, authorizeTransport }: Answers): GuardianAuthState {
  const answers = `${authorizeTreatment ? '✓' : '✗'} Treatment · ${authorizeTransport ? '✓' : '✗'} Transport`;
  if (authorizeTreatment) {
    return {
      tone: 'done',
      label: `Guardian authorized · ${answers}`,
      cardLabel: 'Guardian Authorized',
      icon: 'shield-checkmark',
    };
  }
  return {
    tone: 'problem',
    label: `Guardian declined treatment · ${answers}`,
    cardLabel: 'Guardian Declined Treatment',
    icon: 'shield-half',
  };
}

const OVERRIDDEN: GuardianAuthState = {
  tone: 'done',
  label: 'Discharged without guardian auth (override on file)',
  cardLabel: 'Guardian Auth Overridden',
  icon: 'shield-half',
};
/** An override must not hide that the guardian said no. */
const DECLINED_AND_OVERRIDDEN: GuardianAuthState = {
  tone: 'problem',
  label: 'Guardian declined treatment · Override on file',
  cardLabel: 'Guardian Declined, Overridden',
  icon: 'shield-half',
};
const AWAITED: GuardianAuthState = {
  tone: 'pending',
  label: 'Awaiting guardian authorization…',
  cardLabel: 'Awaiting Guardian',
  icon: 'shield-outline',
};
const EXPIRED: GuardianAuthState = {
  tone: 'problem',
  label: 'Guardian link expired — re-send or record verbal consent',
  cardLabel: 'Guardian Link Expired',
  icon: 'shield-outline',
};
const NOT_SENT: GuardianAuthState = {
  tone: 'problem',
  label: 'Guardian SMS failed — retry or record verbal consent',
  cardLabel: 'Guardian SMS Failed',
  icon: 'shield-outline',
};
const NEEDED: GuardianAuthState = {
  tone: 'required',
  label: 'Guardian authorization required',
  cardLabel: 'Guardian Auth Needed',
  icon: 'shield-half-outline',
};

export const hasDeclinedBefore = ({ earlier }: Pick<GuardianAnswer, 'earlier'>): boolean =>
  Boolean(earlier && !earlier.authorizeTreatment);

const TONE_COLORS = { required: 'primary', pending: 'alert', problem: 'alert', done: 'success' } as const;

export function guardianToneColor(tone: GuardianTone, theme: ThemeColors): string {
  return theme[TONE_COLORS[tone]];
}

const SEEN_KEY = 'guardianApprovalsSeen';
const MOST_SEEN = 500;

export function guardianApprovalKey(chartId: string, completedAt: string | null): string {
  return `${chartId}:${completedAt ?? 'done'}`;
}

/** Consents that the user has already read on the chart: lists needn't tell of them again. */
export async function loadSeenGuardianApprovals(): Promise<Set<string>> {
  const seen = await readStoredJson<unknown>(SEEN_KEY);
  return new Set(Array.isArray(seen) ? (seen as string[]) : []);
}

let marking = Promise.resolve();

export function markGuardianApprovalSeen(chartId: string, completedAt: string | null): Promise<void> {
  marking = marking.then(async () => {
    const seen = await loadSeenGuardianApprovals();
    seen.add(guardianApprovalKey(chartId, completedAt));
    await storeJson(SEEN_KEY, [...seen].slice(-MOST_SEEN));
  });
  return marking;
}
