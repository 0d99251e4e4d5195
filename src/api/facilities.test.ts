/** @jest-environment ./src/testing/withBackend.ts */
import { inHours } from '@/testing/inHours';

import { getDataClient } from '../services/supabaseData';
import { backend, signIn } from '../testing/backend';
import { setShifts } from '../testing/shifts';

import { createUnitForShifts } from './dispatch/creation';
import { fetchUnits } from './dispatch/units';
import {
  createFacility,
  deleteFacility,
  fetchFacilities,
  fetchFacilityById,
  fetchVenueFacilityTemplates,
  saveVenueFacilityTemplate,
  updateFacility,
} from './facilities';

/**
 * Runs the facility functions, and the adding of units, against a backend and checks what gets
 * stored and what is refused. Each test begins without shifts and with Sofia signed in. A test
 * that needs other rights signs in again, and the calls after that run as the new person.
 * `service` is a separate client that doesn't follow these sign-ins. It prepares and reads rows
 * which the facility functions don't write themselves, such as markers, units and charts.
 */
const service = backend.serviceClient();
const tent = (id: string, name = 'North Tent') => createFacility('fair', name, { id, level: 'ALS' });

beforeEach(async () => {
  // Replaces all shifts by the ones given, here none, so that no shift of an earlier test can keep
  // a tent from being deleted.
  await setShifts();
  await signIn('sofia@sentrova.test');
});

test('a tent that is sent again is the same one, and a change leaves the rest as it is', async () => {
  await tent('local_facility_1');
  // The upsert ignores an id that exists and the row is then read back, so the second call
  // succeeds. The list below must have exactly one entry.
  await tent('local_facility_1');
  expect(await fetchFacilities('fair')).toMatchObject([{ facilityName: 'North Tent', level: 'ALS' }]);
  // The level isn't given, so it is undefined and drops out of the JSON that is sent. The null in
  // the next update is sent, and clears the column.
  expect(await updateFacility('local_facility_1', { facilityName: 'Tent 1' })).toMatchObject({
    level: 'ALS',
  });
  expect(await updateFacility('local_facility_1', { level: null })).toMatchObject({
    facilityName: 'Tent 1',
    level: null,
  });
  // No row has this id, so `single()` gives an error, to which `failure` adds these words.
  await expect(updateFacility('gone', { level: 'BLS' })).rejects.toThrow('Supabase update facility failed: ');
});

test('a tent that gets another name has it on the map and on the board too', async () => {
  await tent('renamed', 'Tent A');
  const marker = { bubble_id: 'place', event: 'fair', name: 'Tent A', linked_medical_facility: 'renamed' };
  await service.from('incident_locations').insert(marker).throwOnError();
  const unit = { bubble_id: 'tent-ghost-renamed', event_id: 'fair', unit_id_searchable: 'Tent A' };
  await service
    .from('cad_units')
    .insert({ ...unit, status: 'OOS - Tent Standby' })
    .throwOnError();
  // This writes to `medical_facilities` alone. The new names in the other two tables have to come
  // from the database.
  await updateFacility('renamed', { facilityName: 'Tent B' });
  const places = service.from('incident_locations').select('name').eq('bubble_id', 'place');
  expect((await places.single()).data).toEqual({ name: 'Tent B' });
  // Deleting with a select returns the deleted row, so one request checks the name and also clears
  // the unit away. A later test expects exactly one unit in this event.
  const units = service.from('cad_units').delete().eq('bubble_id', 'tent-ghost-renamed');
  expect((await units.select('unit_id_searchable').single()).data).toEqual({ unit_id_searchable: 'Tent B' });
});

test('a tent stays while shifts need it, also drafts that others cannot see, and takes its marker along', async () => {
  await tent('busy');
  const marker = { bubble_id: 'marker', event: 'fair', name: 'Tent', linked_medical_facility: 'busy' };
  await service.from('incident_locations').insert(marker).throwOnError();
  const draft = { assigned_facility: 'busy', status: 'Unpublished', shift_start_date: inHours(3) };
  await setShifts({ bubble_id: 'a', ...draft }, { bubble_id: 'b', ...draft });

  await signIn('owen@sentrova.test');
  // The database refuses with the number of shifts in the error's details, which `remove` turns
  // into a `FacilityInUseError`. Two shifts give "s are" and "them", the single one further down "
  // is" and "it".
  const refusal = await deleteFacility('busy').catch((error: unknown) => error);
  expect(refusal).toMatchObject({
    name: 'FacilityInUseError',
    shiftCount: 2,
    message: '2 shifts are assigned to this facility — reassign them first.',
  });
  await setShifts({ bubble_id: 'a', ...draft });
  await expect(deleteFacility('busy')).rejects.toThrow(
    '1 shift is assigned to this facility — reassign it first.',
  );
  await setShifts();
  await signIn('maya@sentrova.test');
  // No shift is in the way now, only Maya's rights. The database gives no error but deletes no
  // row, and `remove` throws because the list of deleted ids is empty.
  await expect(deleteFacility('busy')).rejects.toThrow('Facility was not deleted');
  expect(await fetchFacilityById('busy')).not.toBeNull();

  await signIn('owen@sentrova.test');
  await deleteFacility('busy');
  expect(await fetchFacilityById('busy')).toBeNull();
  const { data: markers } = await service.from('incident_locations').select().eq('bubble_id', 'marker');
  expect(markers).toEqual([]);
});

test('a venue keeps one tent of each name, as it was saved first', async () => {
  await service.from('venues').insert({ bubble_id: 'hall', name: 'NY / Hall' }).throwOnError();
  const kept = await saveVenueFacilityTemplate('hall', 'Tent 100%', 'ALS');
  // A percent sign is a wildcard in SQL patterns: as a pattern, "Tent 100%" would match this name
  // too. The lookup compares whole names in lower case, so the two stay apart.
  await saveVenueFacilityTemplate('hall', 'Tent 100% north', null);
  // The insert fails as a duplicate, and the stored template is found by "tent 100%". It comes
  // back with its first spelling and ALS, not BLS.
  expect(await saveVenueFacilityTemplate('hall', 'TENT 100%', 'BLS')).toEqual(kept);
  expect(await fetchVenueFacilityTemplates('hall')).toMatchObject([
    { facilityName: 'Tent 100%', level: 'ALS' },
    { facilityName: 'Tent 100% north', level: null },
  ]);
  await signIn('maya@sentrova.test');
  await expect(saveVenueFacilityTemplate('hall', 'Mine', null)).rejects.toThrow(
    'Save venue template failed: ',
  );
});

test('who runs events adds units, and providers do not', async () => {
  const unit = { id: crypto.randomUUID(), eventKey: 'fair', unitId: ' R-23 ', unitType: 'Golf Cart' };
  await signIn('owen@sentrova.test');
  const made = await createUnitForShifts(unit);
  // The same id gives the same unit again. A new id with the same name is refused further down.
  expect(await createUnitForShifts(unit)).toEqual(made);
  expect(await fetchUnits('fair')).toMatchObject([
    { id: made.id, unitIdSearchable: 'R-23', assetType: 'Unit', status: 'Available' },
  ]);
  await expect(createUnitForShifts({ ...unit, id: crypto.randomUUID() })).rejects.toThrow(
    'This event already has a unit called R-23.',
  );
  await signIn('maya@sentrova.test');
  // R-24 is still free, so the name can't be the reason for this refusal. The code is the one
  // PostgreSQL uses for missing privileges.
  await expect(
    createUnitForShifts({ ...unit, id: crypto.randomUUID(), unitId: 'R-24' }),
  ).rejects.toMatchObject({
    code: '42501',
  });
});

test('a tent stays while charts name it: nobody would see any more where the patients are', async () => {
  await tent('treating');
  const chart = { patient_first_name: 'Pat', reference_event: 'fair', treatment_facility: 'treating' };
  await service.from('charts').insert(chart).throwOnError();
  await expect(deleteFacility('treating')).rejects.toThrow(
    "Patients were treated at this facility, so it can't be deleted.",
  );
  // `updateFacility` can't change a tent's event, so the request goes to the table directly, still
  // with the rights of the signed-in user.
  const moved = await getDataClient()
    .from('medical_facilities')
    .update({ event: null })
    .eq('bubble_id', 'treating');
  expect(moved.error).toMatchObject({ code: '42501' });
});
