import type { QueryData } from '@supabase/supabase-js';

import { byLegacyId, type MaybeId } from '@/services/data/inBatches';
import { getDataClient } from '@/services/supabaseData';

// What a provider is told before a shift: instructions, contacts and the way. Only shifts need all of it.

const selectEvents = () =>
  getDataClient()
    .from('events')
    .select(
      `bubble_id, event_name, venue, division_visibility, time_zone, confirmation_window_hours, notes, event_notes,
      ops_poc,
      venues!events_venue_fkey (name, full_address, street_address, city, state, zip_code, time_zone, main_poc_name,
      main_poc_phone, notes)`,
    );

export type EventRow = QueryData<ReturnType<typeof selectEvents>>[number];

export const resolveEvents = (ids: readonly MaybeId[]) =>
  byLegacyId(ids, 'Event', (distinct) => selectEvents().in('bubble_id', distinct));
