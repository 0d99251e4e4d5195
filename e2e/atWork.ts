import type { TestBackend } from '../backend/testing';

import { legacyIdOf } from './person';

/** Checks Maya in to her cart, CART 1, and sets the cart's status. */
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

/** Sends Maya's cart to a call, where it is with the patient. Returns the call's id. */
export async function sendMaya(backend: TestBackend): Promise<string> {
  const service = backend.serviceClient();
  const unit = await putMayaToWork(backend, 'Available');
  const { data: call } = await service
    .from('cad_incidents')
    .select('id')
    .eq('event_id', unit.event_id)
    .eq('call_type', 'ALLERGY')
    .single()
    .throwOnError();
  await service
    .from('cad_units')
    .update({ status: 'Patient Contact', active_incident_id: call.id })
    .eq('id', unit.id)
    .throwOnError();
  return call.id;
}

/** Removes the question about Grace's last shift, which would otherwise come first. */
export async function letGraceWork(backend: TestBackend) {
  await backend.serviceClient().from('shift_rollover_pending').delete().not('id', 'is', null).throwOnError();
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
