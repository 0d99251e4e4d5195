import type { Campaign } from '@/api/recruitment/campaigns';
import { createResultSlot } from '@/lib/state/resultSlot';

/** The campaign as the editor has saved it, until the campaign's screen takes it. */
export const savedCampaign = createResultSlot<Campaign>();

export const consumePendingSavedCampaign = savedCampaign.consume;
