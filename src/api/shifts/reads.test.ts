/** @jest-environment ./src/testing/withBackend.ts */
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { GRACE, MAYA, OWEN } from '@/testing/people';

import { myOpenCharts, openCharts } from '../charts/openCharts';
import { explainOffTimeFailure, offTimeProblem } from '../timesheets/missedCheckOut';
import { pastShifts } from './reads';
import { shiftTeam } from './team';

const UMA = '1700000000000x000000000000000007';
const NICO = '1700000000000x000000000000000014';

const service = backend.serviceClient();

async function addShift(id: string, startsIn: number, fields: Record<string, unknown> = {}): Promise<string> {
  const times = { shift_start_date: inHours(startsIn), shift_end_date: inHours(startsIn + 8) };
  const row = { bubble_id: id, provider: MAYA, status: 'Assigned', event: 'fair', type: 'EMT', ...times };
  const inserted = service.from('shifts').insert({ ...row, ...fields });
  return (await inserted.select('id').single().throwOnError()).data!.id;
}

beforeAll(async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  await service.from('events').insert({ bubble_id: 'fair', event_name: 'County Fair' }).throwOnError();
  await signIn('maya@sentrova.test');
});
beforeEach(() => service.from('shifts').delete().neq('bubble_id', '').throwOnError());

test('the team of a shift is who works at its event meanwhile, each person once', async () => {
  await addShift('mine', 0);
  await addShift('his', 2, { provider: OWEN, clock_in: inHours(2) });
  await addShift('his second', 6, { provider: OWEN });
  await addShift('hers, after mine', 8, { provider: GRACE });
  await addShift('hers, elsewhere', 0, { provider: GRACE, event: null });
  await addShift('hers, called off', 0, { provider: GRACE, status: 'Cancelled' });
  await addShift('of somebody deactivated', 0, { provider: NICO });
  expect(await shiftTeam('mine', undefined).load()).toEqual([
    expect.objectContaining({ id: MAYA, fullName: 'Maya Torres', checkInStatus: 'not_checked_in' }),
    expect.objectContaining({ id: OWEN, lastName: 'Reid', role: 'Paramedic', checkInStatus: 'checked_in' }),
  ]);
  await backend.fault({ kind: 'refuse', path: 'shift_team_for_shift' });
  await expect(shiftTeam('mine', undefined).load()).rejects.toBeTruthy();
});

test('past shifts come with what became of their hours, and without it if need be', async () => {
  const id = await addShift('over', -20);
  const timesheet = { source_shift: id, contractor: MAYA, status: 'Rejected', notes: 'Too long' };
  await service.from('timesheets').insert(timesheet).throwOnError();
  await addShift('called off', -30, { status: 'Cancelled' });
  await addShift('older', -40, { timesheets: ['legacy'] });
  await service
    .from('timesheets')
    .insert({ ...timesheet, source_shift: null, bubble_id: 'legacy' })
    .throwOnError();
  const hours = async () => (await pastShifts(MAYA).load()).map(({ timesheetData }) => timesheetData?.notes);
  expect(await hours()).toEqual(['Too long', 'Too long']);
  await backend.fault({ kind: 'refuse', path: 'timesheets', times: null });
  expect(await hours()).toEqual([undefined, undefined]);
  await backend.liftFaults();
});

test('patients who are left, for whoever works at their event', async () => {
  await addShift('mine', 0);
  const patient = { reference_event: 'fair', intake_time: inHours(-1), patient_care_team: [OWEN] };
  await service
    .from('charts')
    .insert([
      { ...patient, chief_complaint: 'Headache', patient_care_team: [MAYA], intake_time: inHours(0) },
      { ...patient, patient_record: '1700000000001x000000000000000009', search_name: 'ruth okonjo' },
      { ...patient, chief_complaint: 'Gone home', discharge_time: inHours(0) },
      { ...patient, chief_complaint: 'By mistake', is_deleted: true },
      { ...patient, chief_complaint: 'Begun twice', deletion_status: 'pending', patient_care_team: [MAYA] },
    ])
    .throwOnError();
  const { count, charts } = await openCharts('fair').load();
  expect(count).toBe(2);
  expect(charts.map(({ title }) => title)).toEqual(['Headache', 'ruth okonjo']);
  expect(await myOpenCharts(MAYA, 'fair').load()).toBe(1);

  await signIn('grace@sentrova.test');
  await expect(openCharts('fair').load()).rejects.toMatchObject({ code: '42501' });
  // People at the event who don't document patients still learn how many are left.
  await addShift('a driver', 0, { provider: UMA });
  await signIn('uma@sentrova.test');
  expect(await openCharts('fair').load()).toEqual({ count: 2, charts: [] });
  await signIn('maya@sentrova.test');
});

test('who documents patients keeps what identifies a chart, and deletes none', async () => {
  await addShift('mine', 0);
  const charts = () => getDataClient().from('charts');
  const own = { reference_event: 'fair', patient_record: 'Ada', created_by: MAYA, patient_care_team: [MAYA] };
  const { data } = await charts().insert(own).select('id, slug').single().throwOnError();
  expect(data.slug).toMatch(/^MRN-\d+$/);
  expect((await charts().insert({ ...own, created_by: OWEN })).error?.code).toBe('42501');
  const update = async (change: object) =>
    (await charts().update(change).eq('id', data.id).select('id')).error?.code ?? 'saved';
  expect(await update({ discharge_time: inHours(0), disposition: 'Treated & Released' })).toBe('saved');
  expect(await update({ slug: 'MRN-1' })).toBe('42501');
  expect(await update({ is_deleted: true })).toBe('42501');
});

test('when somebody can have finished, and what the server says against it', () => {
  const noon = Date.parse('2026-06-06T12:00:00.000Z');
  const problem = (minutes: number) =>
    offTimeProblem(new Date(noon + minutes * 60_000), '2026-06-06T11:00:00.000Z', noon);
  expect([-60, -59, 0, 1].map(problem)).toEqual([
    'Off-time must be after your check-in time.',
    null,
    null,
    'Off-time cannot be in the future.',
  ]);
  const titles = ['This timesheet already has an end time', 'The off-time must be after check-in', 'Broken'];
  expect(titles.map((message) => explainOffTimeFailure({ message }).title)).toEqual([
    'Already Checked Out',
    'Invalid Off-Time',
    'Error',
  ]);
});
