import {
  fetchEventSettingsAudit,
  updateEventSettings,
  type EventSettingsAuditEntry,
  type Json,
} from '@sentrova/api';

import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** Changes columns of an event, by their names. */
export async function changeEventSettings(eventId: string, patch: Record<string, Json>): Promise<void> {
  const { ok, error } = await updateEventSettings(getDataClient(), { event_bubble_id: eventId, patch });
  if (!ok) throw new Error(error?.message || 'Save failed');
  changed('marketplace');
  changed('events', eventId);
}

/** Who changed what of an event, the newest first. */
export const eventSettingsAudit = (eventId: string): Read<EventSettingsAuditEntry[]> => ({
  name: ['marketplace', 'event-settings-audit', eventId],
  load: () => fetchEventSettingsAudit(getDataClient(), eventId),
});
