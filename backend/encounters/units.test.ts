import type { SupabaseClient } from '@supabase/supabase-js';

import { Firm } from './firm';

const CREW = { maya: 1, owen: 2, grace: 3 };
const HERE = { latitude: 40.5, longitude: -74 };

let firm: Firm;
let crew: Record<string, SupabaseClient>;
let dario: SupabaseClient;
beforeAll(async () => {
  firm = await Firm.open();
  const names = [...Object.keys(CREW), 'dario'];
  const clients = await Promise.all(names.map((name) => firm.signedIn(`${name}@sentrova.test`)));
  crew = Object.fromEntries(names.map((name, number) => [name, clients[number]!]));
  dario = crew.dario!;
  await firm.query('delete from public.shifts');
  await firm.query("insert into public.events (bubble_id, use_cad) values ('fair', true)");
  await firm.query(
    "insert into public.cad_units (bubble_id, event_id, unit_id_searchable, status) values ('cart', 'fair', 'CART 1', 'Available')",
  );
});
afterAll(() => firm.close());

const readUnit = async () =>
  (
    await firm.query<{ status: string; crew: string[] | null }>(
      `select status, (select array_agg(one ->> 'name' order by one ->> 'name') from jsonb_array_elements(crew_data) one
       where one ->> 'checked_in' = 'true') as crew
     from public.cad_units where bubble_id = 'cart'`,
    )
  )[0]!;

test('of three who check in together the board misses none, and the last to check out logs their unit off', async () => {
  for (const [name, number] of Object.entries(CREW)) {
    await firm.query(
      `insert into public.shifts (bubble_id, event, provider, status, assigned_unit, shift_start_date, shift_end_date)
       values ($1, 'fair', '1700000000000x' || lpad($2::text, 18, '0'), 'Assigned', 'cart', now(), now() + interval '8 hours')`,
      [name, number],
    );
  }
  const together = (direction: 'in' | 'out') =>
    firm.meet(
      "select from public.cad_units where bubble_id = 'cart' for no key update",
      Object.keys(CREW).map(
        (name) => () =>
          crew[name]!.functions.invoke(`shift-check-${direction}`, { body: { shift_id: name, ...HERE } }),
      ),
    );
  expect(await together('in')).toMatchObject(Array(3).fill({ error: null }));
  expect(await readUnit()).toEqual({ status: 'Available', crew: ['Grace Lin', 'Maya Torres', 'Owen Reid'] });
  expect(await together('out')).toMatchObject(Array(3).fill({ error: null }));
  expect(await readUnit()).toEqual({ status: 'OOS - Logged Off', crew: null });
});

test('two units swap their calls at once, and both get there', async () => {
  const units = ['a', 'b'];
  await firm.query(
    `insert into public.cad_units (bubble_id, event_id, unit_id_searchable, status)
     select id, 'fair', upper(id), 'Available' from unnest($1::text[]) id`,
    [units],
  );
  const calls: string[] = [];
  for (const unit of units) {
    const call = { event_id: 'fair', call_type: 'SICK' };
    const { data } = await dario.from('cad_incidents').insert(call).select('id').single().throwOnError();
    calls.push(data.id);
    const sent = { status: 'Assigned', active_incident_id: data.id };
    await dario.from('cad_units').update(sent).eq('bubble_id', unit).throwOnError();
  }
  const move = (unit: number) => () =>
    dario
      .from('cad_units')
      .update({ active_incident_id: calls[1 - unit] })
      .eq('bubble_id', units[unit])
      .select('active_incident_id')
      .single();
  const answers = await firm.meet(`select from public.cad_incidents where event_id = 'fair' for update`, [
    move(0),
    move(1),
  ]);
  expect(answers.map(({ data }) => data?.active_incident_id)).toEqual([...calls].reverse());
});

test.each([
  ['x1', 'y1'],
  ['y2', 'x2'],
])('a unit is moved between the calls that the forgotten crews of %s and %s leave', async (...crewed) => {
  const [lower, higher] = [crypto.randomUUID(), crypto.randomUUID()].sort();
  const units = [...crewed, `z-${crewed[0]}`];
  await firm.query(
    "insert into public.cad_incidents (id, event_id, call_type) select id, 'fair', 'SICK' from unnest($1::uuid[]) id",
    [[lower, higher]],
  );
  await firm.query(
    `insert into public.cad_units (bubble_id, event_id, unit_id_searchable, status, active_incident_id)
     select unit, 'fair', unit, 'En Route', call from unnest($1::text[], $2::uuid[]) sent (unit, call) order by unit`,
    [units, [lower, higher, lower]],
  );
  await firm.query(
    `insert into public.shifts
       (bubble_id, event, provider, status, assigned_unit, clock_in, shift_start_date, shift_end_date)
     select unit, 'fair', '1700000000000x' || lpad(number::text, 18, '0'), 'In Progress', unit,
       now() - interval '12 hours', now() - interval '12 hours', now() - interval '5 hours'
     from unnest($1::text[]) with ordinality as crewed (unit, number)`,
    [crewed],
  );
  await firm.query(
    "update public.shifts set last_nudged_at = now() - interval '4 hours' where assigned_unit = any ($1)",
    [crewed],
  );
  const lockCall = `select from public.cad_incidents where id = '${lower}' for update`;
  const answers = await firm.meet<{ error: unknown }>(lockCall, [
    () => dario.from('cad_units').update({ active_incident_id: higher }).eq('bubble_id', units[2]),
    () => firm.serviceClient().functions.invoke('shift-watch'),
  ]);
  expect(answers).toMatchObject([{ error: null }, { error: null }]);
  const becomes =
    'select status, active_incident_id as call from public.cad_units where bubble_id = any ($1)';
  expect(await firm.query(`${becomes} order by bubble_id`, [units])).toEqual([
    { status: 'OOS - Logged Off', call: null },
    { status: 'OOS - Logged Off', call: null },
    { status: 'En Route', call: higher },
  ]);
});

test('a push that the push service couldn’t take is sent again, once, and a phone without the app is rung no more', async () => {
  await firm.query(
    `insert into public.device_tokens (user_id, expo_push_token, platform)
     select id, split_part(email, '@', 1), 'android' from auth.users where email like any ('{maya@%,owen@%,grace@%,dario@%}')`,
  );
  await firm.query(
    `select phones.ring(array(select user_id from public.device_tokens), 'dispatch', 'INCIDENT ASSIGNED', '#7', '{}')`,
  );
  const pushes = () =>
    firm.query<{ to: string; request: number }>(
      "select message ->> 'to' as to, request from phones.sent order by 1",
    );
  const [dario, grace, maya, owen] = (await pushes()).map(({ request }) => request);
  // Maya has removed the app, the connection broke with Owen's push, and Grace's is still under way.
  await firm.query(
    `insert into net._http_response (id, status_code, content)
     select * from unnest($1::bigint[], $2::integer[], $3::text[])`,
    [
      [dario, maya, owen],
      [429, 200, null],
      [null, '{"data":{"status":"error","details":{"error":"DeviceNotRegistered"}}}', null],
    ],
  );

  const watch = () => firm.serviceClient().functions.invoke('late-notices');
  expect(await firm.meet('select from phones.sent for update', [watch, watch])).toMatchObject(
    Array(2).fill({ error: null }),
  );
  const after = await pushes();
  expect(after).toEqual([
    { to: 'dario', request: expect.any(Number) },
    { to: 'grace', request: grace },
    { to: 'maya', request: maya },
    { to: 'owen', request: expect.any(Number) },
  ]);
  expect([dario, owen]).not.toContain(after[0]!.request);
  expect([dario, owen]).not.toContain(after[3]!.request);

  const phones =
    "select expo_push_token as phone from public.device_tokens where platform = 'android' order by 1";
  expect(await firm.query(phones)).toEqual(['dario', 'grace', 'owen'].map((phone) => ({ phone })));

  await firm.query("update phones.sent set sent_at = now() - interval '31 minutes'");
  await watch();
  expect(await pushes()).toEqual([]);
});
