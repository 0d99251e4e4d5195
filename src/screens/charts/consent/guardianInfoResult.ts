import { createResultSlot } from '@/lib/state/resultSlot';

/** The guardian's name and phone number as they were typed. */
export interface GuardianInfoResult {
  guardianName: string;
  guardianPhone: string;
}

export const guardianInfoResult = createResultSlot<GuardianInfoResult>();
export const consumePendingGuardianResult = guardianInfoResult.consume;
