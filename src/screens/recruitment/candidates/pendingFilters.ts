import type { CandidateFilters } from '@/api/recruitment/candidates';
import { createResultSlot } from '@/lib/state/resultSlot';

/** The filters that were chosen on the filter screen, until the list of candidates takes them. */
export const pendingCandidateFilters = createResultSlot<CandidateFilters>();

export const consumePendingCandidateFilters = pendingCandidateFilters.consume;
