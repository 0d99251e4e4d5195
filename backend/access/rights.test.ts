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
