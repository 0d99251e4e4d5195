import type { TestBackend } from '../backend/testing';

import { legacyIdOf } from './person';

/** Maya works on her cart, which stands at this status. */
export async function putMayaToWork(backend: TestBackend, status: string) {
  const service = backend.serviceClient();
  const { data: unit } = await service
    .from('cad_units')
    .update({ status, active_incident_id: null })
    .eq('unit_id_searchable', 'CART 1')
    .select('id, bubble_id, event_id')
    .single()
    .throwOnError();
  await service
    .from('shifts')
    .update({ clock_in: new Date().toISOString(), status: 'In Progress' })
    .eq('assigned_unit', unit.bubble_id)
    .is('clock_in', null)
    .throwOnError();
  return unit;
}

/** The shift that somebody has checked in to. */
export async function runningShiftOf(backend: TestBackend, email: string): Promise<string> {
  const { data } = await backend
    .serviceClient()
    .from('shifts')
    .select('bubble_id')
    .eq('provider', await legacyIdOf(backend, email))
    .not('clock_in', 'is', null)
    .is('clock_out', null)
    .single()
    .throwOnError();
  return data.bubble_id;
}
