import { createResultSlot } from '@/lib/state/resultSlot';

/** As it was typed. */
export interface GuardianInfoResult {
  guardianName: string;
  guardianPhone: string;
}

export const guardianInfoResult = createResultSlot<GuardianInfoResult>();
export const consumePendingGuardianResult = guardianInfoResult.consume;
