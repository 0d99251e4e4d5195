import type { LegacyUserId } from '@/lib/ids';
import { loadAhead } from '@/services/data/reads';

import { prefetchChiefComplaintData } from './complaints';
import { treatmentTypes } from './treatments';

/** What charting offers to choose from. The phone then has it also without a network. */
export function loadChartingAhead(userId: LegacyUserId): void {
  prefetchChiefComplaintData(userId);
  loadAhead(treatmentTypes);
}
