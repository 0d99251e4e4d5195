import type { CandidateFilters } from '@/api/recruitment/candidates';
import { createResultSlot } from '@/lib/state/resultSlot';

/** What was chosen on the filter screen, until the list takes it. */
export const pendingCandidateFilters = createResultSlot<CandidateFilters>();

export const consumePendingCandidateFilters = pendingCandidateFilters.consume;
