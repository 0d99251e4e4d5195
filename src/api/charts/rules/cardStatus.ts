import { formatDateTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { ChartCard } from '../eventCharts';
import { hasLeft } from './closeOut';
import { evaluateGuardianRequirement } from './guardianRequirement';
import { deriveGuardianAuthState, guardianApprovalKey, type GuardianAuthState } from './guardianState';

/** Where a patient's care stands, in a word or two. */
export interface CardStatus {
  label: string;
  icon:
    | 'alert-circle-outline'
    | 'trash-outline'
    | 'exit-outline'
    | 'car-outline'
    | 'swap-horizontal-outline'
    | 'flash-outline'
    | 'pulse-outline'
    | 'checkmark-circle-outline';
  color: `#${string}`;
}

const BLUE = '#3b82f6';
const PURPLE = '#a855f7';
const GRAY = '#7a7a7a';

const NOTES_NEEDED: CardStatus = {
  label: 'Notes Needed',
  icon: 'alert-circle-outline',
  color: '#f59e0b',
};
const DELETION_PENDING: CardStatus = { label: 'Deletion Pending', icon: 'trash-outline', color: '#ef4444' };
const LEFT: CardStatus = { label: 'Left · chart still open', icon: 'exit-outline', color: GRAY };
const PENDING_TRANSPORT: CardStatus = { label: 'Pending Transport', icon: 'car-outline', color: BLUE };
const TRANSFER_REQUESTED: CardStatus = {
  label: 'Transfer Requested',
  icon: 'swap-horizontal-outline',
  color: PURPLE,
};
const FAST_TRACK: CardStatus = { label: 'Fast Track', icon: 'flash-outline', color: BLUE };
const IN_CARE: CardStatus = { label: 'Care in Progress', icon: 'pulse-outline', color: '#3ECF8E' };

export function cardStatus(card: ChartCard, now: number, zone?: Zone): CardStatus {
  if (card.isCompleted && !card.isDeletionPending) {
    const when = card.dischargeTime ? ` ${formatDateTime24(card.dischargeTime, zone)}` : '';
    return { label: `Completed${when}`, icon: 'checkmark-circle-outline', color: GRAY };
  }
  const status = openStatus(card, now);
  return status === IN_CARE && card.isFastTrack ? FAST_TRACK : status;
}

/** The status of a patient whose chart isn't completed, or is to be deleted. */
export function openStatus(card: ChartCard, now: number, lacksNotes = false): CardStatus {
  if (card.isDeletionPending) return DELETION_PENDING;
  if (lacksNotes) return NOTES_NEEDED;
  if (hasLeft(card, now)) return LEFT;
  if (card.pendingTransport) return PENDING_TRANSPORT;
  return card.transferRequested ? TRANSFER_REQUESTED : IN_CARE;
}

/** What a minor's card says about the guardian in place of its status. A consent that the user has read no longer shows. */
export function cardGuardianState(card: ChartCard, seen: ReadonlySet<string>): GuardianAuthState | null {
  if (!card.isMinor || card.isDeletionPending) return null;
  const { required } = evaluateGuardianRequirement({
    minor: true,
    isFastTrack: card.isFastTrack,
    isAlert: card.isAlert,
    chiefComplaint: card.chiefComplaint,
    treatments: card.triggerTreatments.map((treatmentType) => ({ treatmentType })),
  });
  const state = deriveGuardianAuthState(required, card.guardian);
  const isRead =
    state?.tone === 'done' && seen.has(guardianApprovalKey(card.id, card.guardian?.completedAt ?? null));
  return isRead ? null : state;
}
