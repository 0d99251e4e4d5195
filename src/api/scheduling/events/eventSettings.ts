import {
  fetchEventSettingsAudit,
  updateEventSettings,
  type EventSettingsAuditEntry,
  type Json,
} from '@sentrova/api';

import { randomUuid } from '@/lib/randomUuid';
import { UNREACHABLE_SENTENCE } from '@/lib/text/errorText';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { getDataClient } from '@/services/supabaseData';

type Settings = Record<string, Json>;

/** Changes columns of an event, by their names. Fails with `ChangedMeanwhile` if one no longer has its value in `asRead`. */
export async function changeEventSettings(
  eventId: string,
  patch: Settings,
  asRead?: Settings,
): Promise<void> {
  const update = { event_bubble_id: eventId, patch, as_read: asRead, idempotency_key: randomUuid() };
  await sendAgainIfLost(async () => {
    const { ok, error } = await updateEventSettings(getDataClient(), update);
    if (ok) return;
    if (error?.code === 'changed') throw new ChangedMeanwhile();
    throw new Error(error?.code === 'network_error' ? UNREACHABLE_SENTENCE : error?.message || 'Save failed');
  });
  changed('marketplace');
  changed('events', eventId);
}

/** Who changed what of an event, the newest first. */
export const eventSettingsAudit = (eventId: string): Read<EventSettingsAuditEntry[]> => ({
  name: ['marketplace', 'event-settings-audit', eventId],
  load: () => fetchEventSettingsAudit(getDataClient(), eventId),
});
