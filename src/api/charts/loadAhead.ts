import type { LegacyUserId } from '@/lib/ids';
import { loadAhead } from '@/services/data/reads';

import { prefetchChiefComplaintData } from './complaints';
import { treatmentTypes } from './treatments';

/** Loads complaints and treatments to choose from, so that the phone has them without a network. */
export function loadChartingAhead(userId: LegacyUserId): void {
  prefetchChiefComplaintData(userId);
  loadAhead(treatmentTypes);
}
