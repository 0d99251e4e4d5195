import type { SupabaseClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../testing';

let backend: TestBackend;
let service: SupabaseClient;
let marcus: SupabaseClient;

beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  marcus = await backend.signedIn('marcus@sentrova.test');
});
afterAll(() => backend.stop());

/** What Marcus may do only because of the rights that he was given. */
const OPENED: Record<string, () => Promise<boolean>> = {
  'to read applicants': async () =>
    (await marcus.from('candidates').select('id').limit(1)).data?.length === 1,
  'to number a call': async () => !(await marcus.rpc('next_incident_num', { p_event_id: 'any' })).error,
  'to review hours': async () => {
    const { error } = await marcus.functions.invoke('timesheet-approve', { body: { timesheet_id: 'none' } });
    return (error?.context as Response | undefined)?.status !== 403;
  },
  'to see them in the menu': async () => {
    const { data } = await marcus.from('users').select('p_scheduling').eq('first_name', 'Marcus').single();
    return data!.p_scheduling;
  },
};

test('whoever is set back to an external level has no rights until they come back', async () => {
  const setLevel = (user_level: number) =>
    service.from('users').update({ user_level }).eq('first_name', 'Marcus').throwOnError();
  const open = async () => {
    const answers = Object.entries(OPENED).map(async ([name, isOpen]) => [name, await isOpen()] as const);
    return (await Promise.all(answers)).filter(([, isOpen]) => isOpen).map(([name]) => name);
  };
  expect(await open()).toEqual(Object.keys(OPENED));
  await setLevel(1);
  expect(await open()).toEqual([]);
  const stored = await service.from('users').select('p_scheduling').eq('first_name', 'Marcus').single();
  expect(stored.data).toEqual({ p_scheduling: true });
  await setLevel(6);
  expect(await open()).toEqual(Object.keys(OPENED));
});

test('a call keeps who took it, and when', async () => {
  const dario = await backend.signedIn('dario@sentrova.test');
  const columns = 'id, created_by, created_by_name, created_by_initials, created_at, details';
  const { data: call } = await dario.from('cad_incidents').select(columns).limit(1).single().throwOnError();
  const { data: changed } = await dario
    .from('cad_incidents')
    .update({
      created_by: null,
      created_by_name: 'Elena Brooks',
      created_by_initials: 'EB',
      created_at: '2020-01-01T00:00:00Z',
      details: 'Behind the stage',
    })
    .eq('id', call.id)
    .select(columns)
    .single()
    .throwOnError();
  expect(changed).toEqual({ ...call, details: 'Behind the stage' });
});

test('managers verify certificates, but not their own, and only the project office takes a number', async () => {
  const [maya, sofia] = await Promise.all(
    ['maya', 'sofia'].map((name) => backend.signedIn(`${name}@sentrova.test`)),
  );
  const file = async (owner: SupabaseClient) => {
    const p_payload = { type: 'ACLS', issue_date: '2026-01-01', expiration_date: '2028-01-01' };
    return (await owner.rpc('submit_my_training', { p_payload }).throwOnError()).data as string;
  };
  const [hers, his] = [await file(maya!), await file(marcus)];
  const verify = async (who: SupabaseClient, p_training_id: string, p_verified = true) =>
    (await who.rpc('verify_training', { p_training_id, p_verified })).error?.code;
  const isVerified = async () =>
    (await service.from('trainings').select('verified').eq('bubble_id', hers).single()).data!.verified;

  expect(await verify(maya!, hers)).toBe('42501');
  expect(await verify(marcus, his)).toBe('42501');
  expect(await verify(marcus, 'none')).toBe('P0002');
  expect(await isVerified()).toBe(false);
  expect(await verify(marcus, hers)).toBeUndefined();
  expect(await isVerified()).toBe(true);
  expect(await verify(marcus, hers, false)).toBeUndefined();
  expect(await isVerified()).toBe(false);

  const first = await sofia!.rpc('next_project_number').throwOnError();
  expect((await sofia!.rpc('next_project_number').throwOnError()).data).toBe(first.data + 1);
  expect((await maya!.rpc('next_project_number')).error?.code).toBe('42501');
});
