import type { SupabaseClient } from '@supabase/supabase-js';

import { inHours } from '../../src/testing/inHours';
import { GRACE, MAYA, OWEN } from '../../src/testing/people';
import { startTestBackend, type TestBackend } from '../testing';

const HERE = { latitude: 40.5, longitude: -74 };

let backend: TestBackend;
let service: SupabaseClient;
let maya: SupabaseClient;
let owen: SupabaseClient;
let dario: SupabaseClient;
/** What rings on Maya's phone. */
const rung: { title: string; body: string; data: { subtype: string | null } }[] = [];

beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  [maya, owen, dario] = (await Promise.all(
    ['maya', 'owen', 'dario'].map((name) => backend.signedIn(`${name}@sentrova.test`)),
  )) as [SupabaseClient, SupabaseClient, SupabaseClient];
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service.from('events').insert({ bubble_id: 'fair', use_cad: true }).throwOnError();
  const tent = { bubble_id: 'tent', event: 'fair', facility_name: 'Tent' };
  await service.from('medical_facilities').insert(tent).throwOnError();
  const { data } = await maya.auth.getUser();
  const phone = { user_id: data.user!.id, expo_push_token: 'tab-1', platform: 'android' };
  await maya.from('device_tokens').insert(phone).throwOnError();
  await new Promise<void>((resolve) =>
    backend
      .client()
      .channel('push:tab-1')
      .on('broadcast', { event: 'push' }, ({ payload }) => rung.push(payload))
      .subscribe((status) => status === 'SUBSCRIBED' && resolve()),
  );
});
afterAll(() => backend.stop());

async function addShift(id: string, provider: string, begins: number, ends: number, unit = 'cart') {
  const times = { shift_start_date: inHours(begins), shift_end_date: inHours(ends) };
  const shift = { bubble_id: id, provider, event: 'fair', status: 'Assigned', assigned_unit: unit };
  await service
    .from('shifts')
    .insert({ ...shift, ...times })
    .throwOnError();
}

const change = (shift: string, changes: object) =>
  service.from('shifts').update(changes).eq('bubble_id', shift).throwOnError();

async function clock(who: SupabaseClient, direction: 'in' | 'out', shift_id: string) {
  const { data, error } = await who.functions.invoke(`shift-check-${direction}`, {
    body: { shift_id, ...HERE },
  });
  if (error) throw new Error(await error.context.text());
  return data;
}

async function review(shift: string, field: 'time_start' | 'time_end' = 'time_end', isAtOnce = false) {
  const { data: worked } = await service.from('shifts').select('id').eq('bubble_id', shift).single();
  const { data: hours } = await service
    .from('timesheets')
    .select('id, time_start')
    .match({ source_shift: worked!.id, status: 'In Progress' })
    .single();
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const time = isAtOnce ? new Date(Date.parse(hours!.time_start) + 1) : new Date();
  const field_changes = { [field]: time.toISOString() };
  const { data, error } = await sofia.functions.invoke('timesheet-review-edit', {
    body: { timesheet_id: hours!.id, field_changes },
  });
  if (error) throw new Error(await error.context.text());
  expect(data).toMatchObject({ changed: [field] });
}

async function resetCheckIn(shift_id: string) {
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const { error } = await sofia.functions.invoke('shift-undo-check-in', { body: { shift_id } });
  if (error) throw new Error(await error.context.text());
}

const changePerson = (id: string) => (changes: object) =>
  service.from('users').update(changes).eq('bubble_user_id', id).throwOnError();
const changeOwen = changePerson(OWEN);
const changeMaya = changePerson(MAYA);

const calls: Record<string, string> = {};
async function addCall(call_type: string) {
  const { data } = await dario
    .from('cad_incidents')
    .insert({ event_id: 'fair', call_type })
    .select('id')
    .single()
    .throwOnError();
  calls[call_type] = data.id;
}

/** As the board does. */
const lead = (changes: object, unit = 'cart') =>
  dario.from('cad_units').update(changes).eq('bubble_id', unit).select('id').single().throwOnError();
const send = (call: string) => lead({ status: 'Assigned', active_incident_id: calls[call] });
const step = (who: SupabaseClient, status: string) =>
  who.rpc('update_unit_status_mdt', { p_unit_bubble_id: 'cart', p_new_status: status }).throwOnError();

const read = async (table: string, columns: string) =>
  (await service.from(table).select(columns).eq('event_id', 'fair').throwOnError()).data as unknown as Record<
    string,
    string
  >[];
let known = { history: 0, log: 0 };

/** All that hangs on the unit, and what has been written about it since the last look. */
async function look() {
  const { data: unit } = await service
    .from('cad_units')
    .select()
    .eq('bubble_id', 'cart')
    .single()
    .throwOnError();
  const incidents = await read('cad_incidents', 'id, call_type, status');
  const history = await service
    .from('cad_unit_history_log')
    .select('body')
    .eq('event_id', 'fair')
    .order('logged_at')
    .throwOnError();
  const { data: log } = await service
    .from('cad_incident_logs')
    .select('action, actor_initials, incident:cad_incidents!inner(call_type, event_id)')
    .eq('incident.event_id', 'fair')
    .order('logged_at')
    .throwOnError();
  const now = {
    unit: unit.status,
    call: incidents.find(({ id }) => id === unit.active_incident_id)?.call_type ?? null,
    crew: unit.crew_names,
    seen: unit.last_gps_update,
    calls: Object.fromEntries(incidents.map(({ call_type, status }) => [call_type, status])),
    history: history.data.slice(known.history).map(({ body }) => body),
    log: log
      .slice(known.log)
      .map(
        (line) =>
          `${(line.incident as never as { call_type: string }).call_type} ${line.actor_initials}: ${line.action}`,
      ),
    rung: rung.splice(0).map(({ title, body }) => `${title} ${body}`),
  };
  known = { history: history.data.length, log: log.length };
  return now;
}

const statusOf = async (unit: string) =>
  (await service.from('cad_units').select('status').eq('bubble_id', unit).single().throwOnError()).data!
    .status;
const refreshCrews = () => dario.rpc('refresh_all_event_unit_crew', { p_event_id: 'fair' }).throwOnError();
const callStatus = async (type: string) =>
  (await service.from('cad_incidents').select('status').eq('id', calls[type]).single().throwOnError()).data!
    .status;

type Now = Awaited<ReturnType<typeof look>>;

/** The change, and what differs afterwards. Nothing new is written or rung, unless it says so. */
const EVENING: [change: string, make: () => PromiseLike<unknown>, becomes: Partial<Now>][] = [
  [
    'a unit is made',
    () =>
      dario
        .from('cad_units')
        .insert({
          bubble_id: 'cart',
          event_id: 'fair',
          unit_id_searchable: 'CART 1',
          status: 'OOS - Logged Off',
        })
        .throwOnError(),
    { unit: 'OOS - Logged Off', call: null, crew: null, seen: null, calls: {} },
  ],
  ['Maya is to work on it', () => addShift('maya', MAYA, 0, 6), { crew: 'Maya Torres' }],
  ['Owen is to work on it', () => addShift('owen', OWEN, 0, 6), { crew: 'Maya Torres, Owen Reid' }],
  [
    'it begins',
    () => lead({ status: 'Start of Shift' }),
    { unit: 'Start of Shift', history: ['Start of Shift'] },
  ],
  [
    'Owen checks in',
    () => clock(owen, 'in', 'owen'),
    { crew: 'Owen Reid, Maya Torres', history: ['Owen Reid checked in'] },
  ],
  [
    'that was the wrong shift',
    () => owen.functions.invoke('shift-undo-check-in', { body: { shift_id: 'owen' } }),
    { crew: 'Maya Torres, Owen Reid', history: ['Owen Reid took the check-in back'] },
  ],
  ['he works elsewhere', () => change('owen', { assigned_unit: null }), { crew: 'Maya Torres' }],
  ['he is back', () => change('owen', { assigned_unit: 'cart' }), { crew: 'Maya Torres, Owen Reid' }],
  ['his shift is called off', () => change('owen', { status: 'Cancelled' }), { crew: 'Maya Torres' }],
  [
    'Maya is taken off it too',
    () => change('maya', { assigned_unit: null }),
    { unit: 'OOS - Logged Off', crew: null, history: ['OOS - Logged Off'] },
  ],
  ['she is back', () => change('maya', { assigned_unit: 'cart' }), { crew: 'Maya Torres' }],
  [
    'it begins after all',
    () => lead({ status: 'Start of Shift' }),
    { unit: 'Start of Shift', history: ['Start of Shift'] },
  ],
  [
    'his shift is on again',
    () => change('owen', { status: 'Confirmed' }),
    { crew: 'Maya Torres, Owen Reid' },
  ],
  [
    'he checks in once more',
    () => clock(owen, 'in', 'owen'),
    { crew: 'Owen Reid, Maya Torres', history: ['Owen Reid checked in'] },
  ],
  ['Maya checks in', () => clock(maya, 'in', 'maya'), { history: ['Maya Torres checked in'] }],
  ['she stays for the next shift', () => addShift('next', MAYA, 1, 8), {}],
  ['she does not', () => change('next', { status: 'Cancelled' }), {}],
  [
    'Owen is deactivated',
    () => changeOwen({ disabled: true }),
    { crew: 'Maya Torres', history: ['Owen Reid was deactivated'] },
  ],
  [
    'that was a mistake',
    () => changeOwen({ disabled: false }),
    { crew: 'Owen Reid, Maya Torres', history: ['Owen Reid is active again'] },
  ],
  ['he marries', () => changeOwen({ full_name: 'Owen Calder' }), { crew: 'Owen Calder, Maya Torres' }],
  ['not yet', () => changeOwen({ full_name: 'Owen Reid' }), { crew: 'Owen Reid, Maya Torres' }],
  ['the crew is ready', () => step(maya, 'Available'), { unit: 'Available', history: ['Available'] }],
  [
    'they eat',
    () => lead({ status: 'OOS - Meal Break' }),
    { unit: 'OOS - Meal Break', history: ['OOS - Meal Break'] },
  ],
  [
    'a patient stops them',
    () =>
      maya
        .rpc('create_flagdown_incident_mdt', {
          p_event_id: 'fair',
          p_unit_bubble_id: 'cart',
          p_arrival_mode: 'with_patient',
          p_latitude: 40.5,
          p_longitude: -74,
          p_user_id: MAYA,
          p_user_initials: 'MA',
        })
        .throwOnError(),
    {
      unit: 'Patient Contact',
      call: 'FLAG',
      calls: { FLAG: 'In Progress' },
      history: ['Flagged down: #1 FLAG', 'Patient Contact'],
      log: ['FLAG MA: GENERATED THIS INCIDENT.', 'FLAG MA: UNIT CART 1 ▶ PATIENT CONTACT'],
    },
  ],
  [
    'the patient is well',
    () => step(maya, 'Available'),
    {
      unit: 'Available',
      call: null,
      history: ['Cleared from #1 FLAG', 'Available'],
      log: ['FLAG MA: UNIT CART 1 ▶ AVAILABLE'],
    },
  ],
  [
    'somebody calls',
    () => addCall('HEAT'),
    { calls: { FLAG: 'In Progress', HEAT: 'Pending' }, log: ['HEAT DP: GENERATED THIS INCIDENT.'] },
  ],
  [
    'it is sent there',
    () => send('HEAT'),
    {
      unit: 'Assigned',
      call: 'HEAT',
      calls: { FLAG: 'In Progress', HEAT: 'In Progress' },
      history: ['Assigned to #2 HEAT'],
      log: ['HEAT DP: UNIT CART 1 ▶ ASSIGNED'],
      rung: ['INCIDENT ASSIGNED #2'],
    },
  ],
  [
    'it sets off',
    () => step(maya, 'En Route'),
    { unit: 'En Route', history: ['En Route'], log: ['HEAT MA: UNIT CART 1 ▶ EN ROUTE'] },
  ],
  [
    'somebody else calls',
    () => addCall('ARREST'),
    {
      calls: { FLAG: 'In Progress', HEAT: 'In Progress', ARREST: 'Pending' },
      log: ['ARREST DP: GENERATED THIS INCIDENT.'],
    },
  ],
  [
    'it is needed there first',
    () => send('ARREST'),
    {
      unit: 'Assigned',
      call: 'ARREST',
      calls: { FLAG: 'In Progress', HEAT: 'Pending', ARREST: 'In Progress' },
      history: ['Cleared from #2 HEAT', 'Assigned to #3 ARREST'],
      log: ['HEAT DP: UNIT CART 1 ▶ MOVED TO #3', 'ARREST DP: UNIT CART 1 ▶ ASSIGNED'],
      rung: ['INCIDENT ASSIGNED #3'],
    },
  ],
  ['it stands elsewhere', () => lead({ post: 'Gate 4' }), { history: ['Post: Gate 4'] }],
  [
    'Maya goes home',
    () => clock(maya, 'out', 'maya'),
    { crew: 'Owen Reid', history: ['Maya Torres checked out'] },
  ],
  [
    'nobody in the office ends the work of Owen, who is on a call',
    async () => {
      const endBeforeCall = (shift: string) => review(shift, 'time_end', true);
      for (const end of [review, endBeforeCall, resetCheckIn])
        await expect(end('owen')).rejects.toThrow("The provider's unit is on call #3 ARREST.");
    },
    {},
  ],
  ['but it corrects when he began', () => review('owen', 'time_start'), {}],
  [
    'he goes home too, and nobody comes to the call',
    () => clock(owen, 'out', 'owen'),
    {
      unit: 'OOS - Logged Off',
      call: null,
      crew: null,
      calls: { FLAG: 'In Progress', HEAT: 'Pending', ARREST: 'Pending' },
      history: ['Owen Reid checked out', 'Cleared from #3 ARREST', 'OOS - Logged Off'],
      log: ['ARREST SYS: UNIT CART 1 ▶ OOS - LOGGED OFF'],
    },
  ],
];

test("every change in a unit's evening brings with it all that hangs on it", async () => {
  let before: Now | undefined;
  for (const [change, make, becomes] of EVENING) {
    await make();
    // It comes over a connection of its own.
    while (rung.length < (becomes.rung?.length ?? 0)) await new Promise((done) => setTimeout(done, 10));
    const now = await look();
    expect({ change, ...now }).toEqual({ change, ...before, history: [], log: [], rung: [], ...becomes });
    before = now;
  }
});

test('whoever works at a tent is on no call of the unit where they once were', async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await addCall('FALL');
  const onCall = { status: 'On Scene', active_incident_id: calls.FALL };
  const unit = { bubble_id: 'jeep', event_id: 'fair', unit_id_searchable: 'JEEP 1', ...onCall };
  await service.from('cad_units').insert(unit).throwOnError();
  await changeOwen({ assigned_unit: 'jeep' });
  await addShift('tent', OWEN, 0, 6, '');
  await change('tent', { assigned_facility: 'tent' });
  await clock(owen, 'in', 'tent');
  await resetCheckIn('tent');
  await changeOwen({ assigned_unit: null });
});

test('a unit that somebody set free after its crew had left is logged off once their phone tells', async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service.from('cad_units').delete().eq('bubble_id', 'boat').throwOnError();
  await addShift('last', MAYA, -6, 0, 'boat');
  await change('last', { clock_in: inHours(-6) });
  const unit = { bubble_id: 'boat', event_id: 'fair', unit_id_searchable: 'BOAT 1', status: 'Available' };
  await service.from('cad_units').insert(unit).throwOnError();
  await refreshCrews();
  await change('last', { clock_out: inHours(-1), status: 'Completed' });
  expect(await statusOf('boat')).toBe('OOS - Logged Off');
});

describe("a shift ends on a unit's call, and the next one is elsewhere", () => {
  /** Both in hours before now. */
  async function workLate(ended: number, taken: number) {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
    const boundary = inHours(-ended);
    await addShift('first', MAYA, -10, 0, 'van');
    await change('first', { clock_in: inHours(-10), shift_end_date: boundary });
    await addShift('next', MAYA, 0, 8, 'tent');
    await change('next', { shift_start_date: boundary });
    await addCall('LATE');
    await addCall('RELIEF');
    const onCall = { status: 'On Scene', active_incident_id: calls.LATE };
    const unit = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', ...onCall };
    const { data } = await service.from('cad_units').insert(unit).select('id').single().throwOnError();
    await service
      .from('cad_unit_history_log')
      .update({ logged_at: inHours(-taken) })
      .match({ unit_id: data.id, entry_type: 'flagdown' })
      .throwOnError();
    await refreshCrews();
  }
  const rolledOver = async () => (await service.functions.invoke('shift-watch')).data.rollovers;
  /** How many hours ago she went over. */
  async function wentOver() {
    const { data } = await service
      .from('shifts')
      .select('clock_in, clock_out')
      .order('shift_start_date')
      .throwOnError();
    expect(data[1]!.clock_in).toBe(data[0]!.clock_out);
    return (Date.now() - Date.parse(data[0]!.clock_out)) / 3_600_000;
  }

  test('it begins once the call has ended, and the one to which the unit was sent on from there', async () => {
    await workLate(0.6, 1);
    expect(await rolledOver()).toBe(0);
    await lead({ status: 'Assigned', active_incident_id: calls.RELIEF }, 'van');
    expect(await rolledOver()).toBe(0);
    await lead({ status: 'Available' }, 'van');
    expect(await rolledOver()).toBe(1);
    // Nobody is on it any more, and the hours tell how long she was.
    const { data: van } = await service
      .from('cad_units')
      .select('status')
      .eq('bubble_id', 'van')
      .single()
      .throwOnError();
    expect(van.status).toBe('OOS - Logged Off');
    expect(await wentOver()).toBeCloseTo(0, 1);
  });

  const relieve = async () => {
    await lead({ status: 'Available' }, 'van');
    await lead({ status: 'Assigned', active_incident_id: calls.RELIEF }, 'van');
  };
  const moveOn = () => lead({ active_incident_id: calls.RELIEF }, 'van');

  test.each<[call: string, ended: number, taken: number, change: () => PromiseLike<unknown>, went: number]>([
    ['that the relief crew takes after hers', 0.6, 1, relieve, 0],
    ['that only the relief crew has taken', 0.6, 0.3, async () => {}, 0.6],
    ['that the relief crew takes from another of theirs', 0.6, 0.3, moveOn, 0.6],
    ['that nobody closes', 4, 5, async () => {}, 1],
  ])('a call %s does not hold it up', async (_, ended, taken, change, went) => {
    await workLate(ended, taken);
    await change();
    expect(await rolledOver()).toBe(1);
    expect(await wentOver()).toBeCloseTo(went, 1);
  });
});

describe('the last of a crew checks out', () => {
  beforeEach(async () => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  });

  it.each([
    ['deactivated', { disabled: true }, { disabled: false }],
    ['no longer staff', { user_level: 1 }, { user_level: 3 }],
  ])('or is %s', async (_, changes, undo) => {
    await addShift('last', OWEN, -6, 1, 'bike');
    const unit = { bubble_id: 'bike', event_id: 'fair', unit_id_searchable: 'BIKE 1', status: 'Available' };
    await service.from('cad_units').upsert(unit, { onConflict: 'bubble_id' }).throwOnError();
    await change('last', { clock_in: inHours(-6) });
    await changeOwen(changes);
    expect(await statusOf('bike')).toBe('OOS - Logged Off');
    await changeOwen(undo);
    expect(await statusOf('bike')).toBe('Start of Shift');
  });

  it.each([
    ['and an idle unit is logged off', 'Available', () => {}, 'OOS - Logged Off'],
    ['at a meal', 'OOS - Meal Break', () => {}, 'OOS - Logged Off'],
    [
      'while the next shift has begun',
      'Available',
      () => addShift('next', OWEN, -0.1, 8, 'bike'),
      'Available',
    ],
    [
      'after dispatch has readied it',
      'Start of Shift',
      () => addShift('next', OWEN, 1, 8, 'bike'),
      'Start of Shift',
    ],
  ])('%s', async (_, status, prepare, becomes) => {
    await addShift('last', MAYA, -6, 0.1, 'bike');
    const unit = { bubble_id: 'bike', event_id: 'fair', unit_id_searchable: 'BIKE 1', status };
    await service.from('cad_units').upsert(unit, { onConflict: 'bubble_id' }).throwOnError();
    await prepare();
    await service
      .from('shifts')
      .update({ clock_in: inHours(-6) })
      .eq('bubble_id', 'last')
      .throwOnError();
    await clock(maya, 'out', 'last');
    expect(await statusOf('bike')).toBe(becomes);
  });

  it.each([
    [
      'own',
      'OOS - Logged Off',
      () => maya.functions.invoke('shift-undo-check-in', { body: { shift_id: 'own' } }),
    ],
    ['reset', 'Available', () => resetCheckIn('reset')],
    [
      'reset after she had come back',
      'Available',
      async () => {
        const shift = 'reset after she had come back';
        await maya.functions.invoke('shift-undo-check-in', { body: { shift_id: shift } });
        await lead({ status: 'Available' }, 'bike');
        await clock(maya, 'in', shift);
        await resetCheckIn(shift);
      },
    ],
  ])('or says that she is not there, which no office says for her: %s', async (shift, becomes, takeBack) => {
    await addShift(shift, MAYA, -1, 6, 'bike');
    const unit = { bubble_id: 'bike', event_id: 'fair', unit_id_searchable: 'BIKE 1', status: 'Available' };
    await service.from('cad_units').upsert(unit, { onConflict: 'bubble_id' }).throwOnError();
    await clock(maya, 'in', shift);
    await takeBack();
    expect(await statusOf('bike')).toBe(becomes);
  });
});

describe('the only medic of a unit is moved elsewhere', () => {
  beforeAll(() => service.from('events').insert({ bubble_id: 'elsewhere' }).throwOnError());

  const prepare = async (status: string, isAtWork: boolean) => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    await service.from('cad_units').delete().in('bubble_id', ['bike', 'van']).throwOnError();
    for (const [unit, who, unit_id_searchable] of [
      ['bike', MAYA, 'BIKE 1'],
      ['van', OWEN, 'VAN 1'],
    ] as const) {
      await service
        .from('cad_units')
        .insert({ bubble_id: unit, event_id: 'fair', unit_id_searchable, status });
      await addShift(`${unit}'s`, who, -1, 7, unit);
      if (isAtWork) await change(`${unit}'s`, { clock_in: inHours(-1), status: 'In Progress' });
    }
  };

  it.each<[status: string, place: object, left: string, back: string]>([
    ['Available', { assigned_unit: 'van' }, 'OOS - Logged Off', 'Start of Shift'],
    ['Available', { assigned_unit: null, assigned_facility: 'tent' }, 'OOS - Logged Off', 'Start of Shift'],
    ['Available', { event: 'elsewhere' }, 'OOS - Logged Off', 'Start of Shift'],
    ['Start of Shift', { assigned_unit: 'van' }, 'OOS - Logged Off', 'Start of Shift'],
    ['OOS - Meal Break', { assigned_unit: 'van' }, 'OOS - Logged Off', 'Start of Shift'],
    ['OOS - Mechanical Issue', { assigned_unit: 'van' }, 'OOS - Mechanical Issue', 'OOS - Mechanical Issue'],
    ['OOS - Staffing Issue', { assigned_unit: 'van' }, 'OOS - Staffing Issue', 'OOS - Staffing Issue'],
  ])('from "%s" by %j, and a colleague takes it over', async (status, place, left, back) => {
    await prepare(status, true);
    await change("bike's", place);
    await service.functions.invoke('shift-watch');
    expect(await statusOf('bike')).toBe(left);
    await change("van's", { assigned_unit: 'bike' });
    expect(await statusOf('bike')).toBe(back);
  });

  it.each([
    ['Available', 'OOS - Logged Off', 'Start of Shift'],
    ['Start of Shift', 'OOS - Logged Off', 'Start of Shift'],
    ['OOS - Meal Break', 'OOS - Logged Off', 'Start of Shift'],
    ['OOS - Mechanical Issue', 'OOS - Mechanical Issue', 'OOS - Mechanical Issue'],
    ['En Route', 'OOS - Logged Off', 'Start of Shift'],
    ['On Scene', 'On Scene', 'On Scene'],
  ])('from "%s", and a colleague who is late comes after all', async (status, left, back) => {
    await prepare('Available', true);
    await addShift('late', GRACE, -0.1, 8, 'bike');
    await addCall('WAITS');
    const isOnCall = status === 'En Route' || status === 'On Scene';
    await lead({ status, active_incident_id: isOnCall ? calls.WAITS : null }, 'bike');
    await change("bike's", { assigned_unit: 'van' });
    expect([await statusOf('bike'), await callStatus('WAITS')]).toEqual([
      left,
      status === 'On Scene' ? 'In Progress' : 'Pending',
    ]);
    // Nobody comes when the office enters the hours of somebody who has gone home.
    await addShift('over', OWEN, -0.1, 8, 'bike');
    await change('over', { clock_in: inHours(-0.1), clock_out: inHours(0), status: 'Completed' });
    expect(await statusOf('bike')).toBe(left);
    await change('late', { clock_in: inHours(0), status: 'In Progress' });
    expect(await statusOf('bike')).toBe(back);
  });

  it('and what dispatch says of it then holds', async () => {
    await prepare('Available', true);
    await change("bike's", { assigned_unit: 'van' });
    for (const status of ['OOS - Restocking', 'Available']) {
      await lead({ status }, 'bike');
      await service.functions.invoke('shift-watch');
      expect(await statusOf('bike')).toBe(status);
    }
  });

  it('and the shift of somebody deactivated brings it back only once they are active again', async () => {
    await prepare('Available', true);
    await change("bike's", { assigned_unit: 'van' });
    await changeOwen({ disabled: true });
    await change("van's", { assigned_unit: 'bike' });
    const meanwhile = await statusOf('bike');
    await changeOwen({ disabled: false });
    expect([meanwhile, await statusOf('bike')]).toEqual(['OOS - Logged Off', 'Start of Shift']);
  });

  it('and dispatch goes on leading it where crews never check in', async () => {
    await prepare('Available', false);
    await change("bike's", { assigned_unit: 'van' });
    expect(await statusOf('bike')).toBe('Available');
  });
});

describe('a patient waits again once nobody is on the way to them', () => {
  const isOver = { unit: 'OOS - Logged Off', call: 'Pending' };
  const goesOn = (unit: string) => ({ unit, call: 'In Progress' });
  const BOUNDARY = inHours(-0.6);
  const BROKEN = 'OOS - Mechanical Issue';
  const SILENT = 'OOS - No Radio Response';
  const startOver = async () => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    // The next ones have the same ids.
    await service.from('activity_events').delete().eq('entity_type', 'shift').throwOnError();
    await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
    await addCall('ALONE');
  };
  const sendVan = async (state: object) => {
    const van = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1' };
    const onCall = { ...van, active_incident_id: calls.ALONE, ...state };
    await service.from('cad_units').insert(onCall).throwOnError();
    await refreshCrews();
  };
  const moveVan = async () => {
    await addCall('NEXT');
    await lead({ status: 'Assigned', active_incident_id: calls.NEXT }, 'van');
  };
  const inTent = { assigned_unit: null, assigned_facility: 'tent' };
  const goHomeAndBeCleared = async () => {
    await clock(maya, 'out', 'last');
    await lead({ status: 'Available', active_incident_id: null }, 'van');
  };

  const isClosed = { unit: 'OOS - Logged Off', call: 'Completed' };
  const closeCall = () =>
    dario.from('cad_incidents').update({ status: 'Completed' }).eq('id', calls.ALONE).throwOnError();

  const undoLast = async () => {
    await change('last', { shift_start_date: inHours(-4) });
    await maya.functions.invoke('shift-undo-check-in', { body: { shift_id: 'last' } });
  };
  /** Her phone, whose clock is slow, tells it late. */
  const undoAndReturn = async () => {
    const queued = { location_source: 'offline_queued', client_event_time: inHours(0) };
    await undoLast();
    await maya.functions.invoke('shift-check-in', { body: { shift_id: 'last', ...HERE, ...queued } });
  };

  it.each<[string, leave: () => PromiseLike<unknown>, status: string, becomes: object]>([
    ['she checks out', () => clock(maya, 'out', 'last'), 'En Route', isOver],
    [
      'she says that she left hours ago',
      () => change('last', { clock_out: inHours(-3) }),
      'Assigned',
      isOver,
    ],
    [
      'she takes her early check-in back',
      () => maya.functions.invoke('shift-undo-check-in', { body: { shift_id: 'last' } }),
      'Assigned',
      isOver,
    ],
    ['she takes her check-in back after her shift has begun', undoLast, 'En Route', isOver],
    [
      'she does so, and her relief is late',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await undoLast();
      },
      'Assigned',
      goesOn('Assigned'),
    ],
    [
      'she does so, and checks in after all',
      undoAndReturn,
      'En Route',
      { unit: 'Start of Shift', call: 'Pending' },
    ],
    [
      'she does so during a break of her unit',
      async () => {
        await lead({ status: 'OOS - Meal Break', active_incident_id: null }, 'van');
        await undoAndReturn();
      },
      'Arrival',
      goesOn('Start of Shift'),
    ],
    [
      'she takes it back, a colleague ends the shift before, and she comes to begin hers',
      async () => {
        await addShift('before', OWEN, -8, 0, 'van');
        await change('before', { clock_in: inHours(-8) });
        await change('last', { shift_start_date: inHours(0.1) });
        await maya.functions.invoke('shift-undo-check-in', { body: { shift_id: 'last' } });
        await clock(owen, 'out', 'before');
        await clock(maya, 'in', 'last');
      },
      'En Route',
      isOver,
    ],
    [
      'then dispatch logs the unit off, and her shift changes',
      async () => {
        await undoAndReturn();
        await lead({ status: 'OOS - Logged Off' }, 'van');
        await change('last', { shift_end_date: inHours(5) });
      },
      'En Route',
      isOver,
    ],
    [
      'she is back only after dispatch has readied the unit and logged it off',
      async () => {
        await undoLast();
        await lead({ status: 'Start of Shift' }, 'van');
        await lead({ status: 'OOS - Logged Off' }, 'van');
        await clock(maya, 'in', 'last');
      },
      'En Route',
      isOver,
    ],
    [
      'her unit breaks down on the way, and she takes her check-in back and checks in after all',
      async () => {
        await lead({ status: BROKEN, active_incident_id: null }, 'van');
        await undoAndReturn();
      },
      'En Route',
      { unit: BROKEN, call: 'Pending' },
    ],
    [
      'she takes it back beside her patient, and is back after dispatch has cleared the unit',
      async () => {
        await undoLast();
        await lead({ status: 'Available', active_incident_id: null }, 'van');
        await clock(maya, 'in', 'last');
      },
      'On Scene',
      { unit: 'Start of Shift', call: 'Pending' },
    ],
    [
      'she goes home, and somebody who did so elsewhere is moved to her unit',
      async () => {
        await addShift('moved', OWEN, -1, 8, 'x');
        await clock(owen, 'in', 'moved');
        await owen.functions.invoke('shift-undo-check-in', { body: { shift_id: 'moved' } });
        await clock(owen, 'in', 'moved');
        await clock(maya, 'out', 'last');
        await change('moved', { assigned_unit: 'van' });
      },
      'En Route',
      { unit: 'Start of Shift', call: 'Pending' },
    ],
    [
      'her relief had taken his check-in back, and is on his way again',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(owen, 'in', 'relief');
        await owen.functions.invoke('shift-undo-check-in', { body: { shift_id: 'relief' } });
        await owen.functions.invoke('shift-en-route', { body: { shift_id: 'relief' } });
        await clock(maya, 'out', 'last');
      },
      'Assigned',
      goesOn('Assigned'),
    ],
    [
      'the office resets her check-in after the call, and she has not come by the end of her shift',
      async () => {
        await lead({ status: 'Available', active_incident_id: null }, 'van');
        await resetCheckIn('last');
        await change('last', { shift_start_date: inHours(-4), shift_end_date: inHours(-0.1) });
        await service.functions.invoke('shift-watch');
      },
      'Assigned',
      isOver,
    ],
    [
      'she is taken to work on, and says that she is not there',
      async () => {
        await change('last', { shift_start_date: inHours(-4), shift_end_date: BOUNDARY });
        await addShift('next', MAYA, 1, 8, 'van');
        await change('next', { shift_start_date: BOUNDARY });
        await service.functions.invoke('shift-watch');
        const asked = service.from('shift_rollover_pending').select('id').eq('next_shift_id', 'next');
        const { data } = await asked.single().throwOnError();
        const body = { rolloverId: data.id, action: 'reject', reason: 'At home' };
        expect(await maya.functions.invoke('confirm-shift-rollover', { body })).toMatchObject({
          error: null,
        });
      },
      'Assigned',
      isOver,
    ],
    [
      'her next shift elsewhere begins',
      async () => {
        await change('last', { shift_start_date: inHours(-4), shift_end_date: BOUNDARY });
        await addShift('next', MAYA, 1, 8, 'x');
        await change('next', { shift_start_date: BOUNDARY });
        await service.functions.invoke('shift-watch');
      },
      'Assigned',
      isOver,
    ],
    ['she is moved to another unit', () => change('last', { assigned_unit: 'x' }), 'En Route', isOver],
    ['she is moved to a tent', () => change('last', inTent), 'Assigned', isOver],
    [
      'her shift is deleted',
      () => service.from('shifts').delete().eq('bubble_id', 'last'),
      'Assigned',
      isOver,
    ],
    ['her unit has arrived', () => clock(maya, 'out', 'last'), 'On Scene', goesOn('On Scene')],
    ['then dispatch clears it', goHomeAndBeCleared, 'On Scene', isOver],
    [
      'then dispatch clears it, and her relief is late',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await goHomeAndBeCleared();
      },
      'On Scene',
      { unit: 'Available', call: 'Pending' },
    ],
    [
      'another unit brings the patient in, and dispatch clears hers',
      async () => {
        await clock(maya, 'out', 'last');
        await lead({ status: 'Assigned', active_incident_id: calls.ALONE });
        for (const status of ['Patient Contact', 'Arrival', 'Available']) await lead({ status });
        await lead({ status: 'Available', active_incident_id: null }, 'van');
      },
      'Patient Contact',
      goesOn('OOS - Logged Off'),
    ],
    [
      'after another unit had left the patient to hers, and dispatch clears it',
      async () => {
        await lead({ status: 'Assigned', active_incident_id: calls.ALONE });
        for (const status of ['Patient Contact', 'Available']) await lead({ status });
        await goHomeAndBeCleared();
      },
      'Patient Contact',
      isOver,
    ],
    [
      'after another unit had brought the patient in, and dispatch clears hers',
      async () => {
        await lead({ status: 'Assigned', active_incident_id: calls.ALONE });
        for (const status of ['Arrival', 'Available']) await lead({ status });
        await goHomeAndBeCleared();
      },
      'On Scene',
      goesOn('OOS - Logged Off'),
    ],
    [
      'its call has been closed',
      async () => {
        await closeCall();
        await clock(maya, 'out', 'last');
      },
      'On Scene',
      isClosed,
    ],
    [
      'its call is closed then',
      async () => {
        await clock(maya, 'out', 'last');
        await closeCall();
      },
      'Patient Contact',
      isClosed,
    ],
    ...Object.entries({
      'goes home': () => clock(maya, 'out', 'last'),
      'says that she finishes soon': () => change('last', { clock_out: inHours(0.2) }),
      'is deactivated': () => changeMaya({ disabled: true }),
    }).map(([leave, go]): [string, () => Promise<void>, string, object] => [
      `she ${leave}, her relief doesn't come, and dispatch leads the unit with somebody else and closes the call`,
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await go();
        await lead({ status: 'Transporting' }, 'van');
        await closeCall();
        await change('relief', { status: 'Cancelled' });
        await changeMaya({ disabled: false });
      },
      'Patient Contact',
      { unit: 'Transporting', call: 'Completed' },
    ]),
    ['it had brought the patient in', goHomeAndBeCleared, 'Arrival', goesOn('OOS - Logged Off')],
    [
      'she goes home on the way to the hospital, and dispatch puts the board in order',
      async () => {
        await clock(maya, 'out', 'last');
        for (const status of ['Arrival', 'Available']) await lead({ status }, 'van');
      },
      'Transporting',
      goesOn('OOS - Logged Off'),
    ],
    [
      'her unit breaks down beside its patient',
      () => maya.rpc('update_unit_status_mdt', { p_unit_bubble_id: 'van', p_new_status: BROKEN }),
      'On Scene',
      { unit: BROKEN, call: 'Pending' },
    ],
    [
      'her unit breaks down with its patient on board',
      () => lead({ status: BROKEN, active_incident_id: null }, 'van'),
      'Transporting',
      { unit: BROKEN, call: 'Pending' },
    ],
    [
      'her unit does not answer any more',
      () => lead({ status: SILENT, active_incident_id: null }, 'van'),
      'Patient Contact',
      { unit: SILENT, call: 'Pending' },
    ],
    [
      'she has to restock after her patient',
      () => lead({ status: 'OOS - Restocking' }, 'van'),
      'Patient Contact',
      goesOn('OOS - Restocking'),
    ],
    [
      'her unit is to go elsewhere after she has gone home',
      async () => {
        await clock(maya, 'out', 'last');
        await expect(moveVan()).rejects.toThrow('Nobody is checked in on VAN 1.');
      },
      'On Scene',
      goesOn('On Scene'),
    ],
    [
      'her unit is to go elsewhere, and her relief is due',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(maya, 'out', 'last');
        await moveVan();
      },
      'On Scene',
      { unit: 'Assigned', call: 'Pending' },
    ],
    [
      'dispatch sends her unit on and clears it before anybody sets out, and her late relief is cancelled',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(maya, 'out', 'last');
        await moveVan();
        await lead({ status: 'Available', active_incident_id: null }, 'van');
        await change('relief', { status: 'Cancelled' });
      },
      'On Scene',
      isOver,
    ],
    [
      'others look after the next patient with her unit, and her late relief is cancelled',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(maya, 'out', 'last');
        await moveVan();
        await lead({ status: 'Patient Contact' }, 'van');
        await lead({ status: 'Available', active_incident_id: null }, 'van');
        await change('relief', { status: 'Cancelled' });
        expect(await callStatus('NEXT')).toBe('In Progress');
      },
      'On Scene',
      { unit: 'Available', call: 'Pending' },
    ],
    [
      'others have set out with her unit, and her late relief is cancelled',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(maya, 'out', 'last');
        await lead({ status: 'En Route' }, 'van');
        await change('relief', { status: 'Cancelled' });
      },
      'Assigned',
      goesOn('En Route'),
    ],
    [
      'the office enters hours of this morning while nobody else has set out with her unit yet',
      async () => {
        await addShift('morning', OWEN, -9, -5, 'van');
        await lead({ status: 'OOS - Logged Off', active_incident_id: null }, 'van');
        await clock(maya, 'out', 'last');
        await lead({ status: 'Assigned', active_incident_id: calls.ALONE }, 'van');
        await change('morning', { clock_in: inHours(-9), clock_out: inHours(-5) });
      },
      'Assigned',
      goesOn('Assigned'),
    ],
    [
      'others are flagged down with her unit, and her relief is late',
      async () => {
        await lead({ status: 'Available', active_incident_id: null }, 'van');
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(maya, 'out', 'last');
        await lead({ status: 'Patient Contact', active_incident_id: calls.ALONE }, 'van');
        await lead({ status: 'Available', active_incident_id: null }, 'van');
      },
      'Assigned',
      goesOn('Available'),
    ],
    [
      'dispatch has readied her unit for the next crew, and sends it before their shift begins',
      async () => {
        await lead({ status: 'Start of Shift', active_incident_id: null }, 'van');
        await addShift('next', OWEN, 0.1, 8, 'van');
        await clock(maya, 'out', 'last');
        await lead({ status: 'Assigned', active_incident_id: calls.ALONE }, 'van');
        await service.functions.invoke('shift-watch');
      },
      'Assigned',
      goesOn('Assigned'),
    ],
    [
      'she has gone home, and dispatch would set her unit back',
      async () => {
        await clock(maya, 'out', 'last');
        await lead({ status: 'Patient Contact' }, 'van');
        await expect(lead({ status: 'Assigned' }, 'van')).rejects.toThrow('Nobody is checked in on VAN 1.');
      },
      'On Scene',
      goesOn('Patient Contact'),
    ],
    [
      'she has gone home, and dispatch leads the unit with somebody else',
      async () => {
        await clock(maya, 'out', 'last');
        await lead({ status: 'Assigned', active_incident_id: calls.ALONE }, 'van');
        await lead({ status: 'Patient Contact' }, 'van');
        await lead({ status: 'Available', active_incident_id: null }, 'van');
      },
      'Assigned',
      goesOn('Available'),
    ],
    [
      'dispatch clears her unit before it has met the patient',
      () => lead({ status: 'Available', active_incident_id: null }, 'van'),
      'On Scene',
      { unit: 'Available', call: 'Pending' },
    ],
    [
      'her relief is late',
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(maya, 'out', 'last');
      },
      'Assigned',
      goesOn('Assigned'),
    ],
    ...[
      { status: 'Cancelled' },
      { provider: null },
      { assigned_unit: 'x' },
      { shift_start_date: inHours(4) },
    ].map((changes): [string, () => Promise<void>, string, object] => [
      `her late relief won't come: ${Object.keys(changes)[0]}`,
      async () => {
        await addShift('relief', OWEN, -0.1, 8, 'van');
        await clock(maya, 'out', 'last');
        await change('relief', changes);
      },
      'En Route',
      isOver,
    ]),
  ])('%s', async (_, leave, status, becomes) => {
    await startOver();
    await addShift('last', MAYA, 1, 8, 'van');
    await change('last', { clock_in: inHours(-4) });
    await sendVan({ status });
    await leave();
    expect({ unit: await statusOf('van'), call: await callStatus('ALONE') }).toEqual(becomes);
  });

  it.each<[string, left_alone_at: string | null, lead: () => PromiseLike<unknown>, becomes: object]>([
    ['by the end of their shift', inHours(0.1), async () => {}, isOver],
    ['by the end of their shift to a unit that was sent on meanwhile', inHours(-0.1), async () => {}, isOver],
    [
      'by the end of their shift, and dispatch has sent the unit to its meal',
      inHours(0.1),
      () => lead({ status: 'OOS - Meal Break', active_incident_id: null }, 'van'),
      isOver,
    ],
    [
      'but dispatch has led the unit since',
      inHours(0),
      () => lead({ status: 'En Route' }, 'van'),
      goesOn('En Route'),
    ],
    ['where crews never check in', null, async () => {}, goesOn('Assigned')],
  ])('whose relief has not come %s', async (_, left_alone_at, happen, becomes) => {
    await startOver();
    await addShift('relief', OWEN, -5, -1, 'van');
    await sendVan({ status: 'Assigned' });
    await service.from('cad_units').update({ left_alone_at }).eq('bubble_id', 'van').throwOnError();
    await happen();
    await service.functions.invoke('shift-watch');
    expect({ unit: await statusOf('van'), call: await callStatus('ALONE') }).toEqual(becomes);
  });

  it.each<[string, state: object, leave: () => Promise<unknown>]>([
    [
      'who took their check-in back',
      { status: 'Assigned' },
      () => owen.functions.invoke('shift-undo-check-in', { body: { shift_id: 'alone' } }),
    ],
    [
      'who went home before their unit was sent there',
      { status: 'OOS - Restocking', active_incident_id: null },
      async () => {
        await clock(owen, 'out', 'alone');
        await lead({ status: 'Available' }, 'van');
        await lead({ status: 'Assigned', active_incident_id: calls.ALONE }, 'van');
      },
    ],
  ])('%s, and whose colleague has not come by the end of her shift', async (_, state, leave) => {
    await startOver();
    await addShift('alone', OWEN, -2, 6, 'van');
    await addShift('missed', MAYA, -2, 3 / 3600, 'van');
    const end = Date.now() + 3_000;
    await change('alone', { clock_in: inHours(-2) });
    await sendVan(state);
    await leave();
    expect(await statusOf('van')).toBe('Assigned');
    await new Promise((done) => setTimeout(done, end - Date.now()));
    await service.functions.invoke('shift-watch');
    expect({ unit: await statusOf('van'), call: await callStatus('ALONE') }).toEqual(isOver);
  });

  it('but not while somebody is checked in, though their shift names no event', async () => {
    await startOver();
    await addShift('there', OWEN, -2, 6, 'van');
    await addShift('missed', MAYA, -2, -0.1, 'van');
    await change('there', { event: null });
    await sendVan({ status: 'Assigned' });
    await clock(owen, 'in', 'there');
    await service.functions.invoke('shift-watch');
    expect({ unit: await statusOf('van'), call: await callStatus('ALONE') }).toEqual(goesOn('Assigned'));
  });

  it.each<[string, leave: () => PromiseLike<unknown>]>([
    ['checks out', () => clock(owen, 'out', 'past')],
    ['is deactivated', () => changeOwen({ disabled: true })],
  ])('but not when somebody %s at the event where it was before', async (_, leave) => {
    await startOver();
    await service.from('events').upsert({ bubble_id: 'last' }, { onConflict: 'bubble_id' }).throwOnError();
    await addShift('past', OWEN, -20, -10, 'van');
    await change('past', { event: 'last', clock_in: inHours(-20) });
    await sendVan({ status: 'En Route', crew_names: 'Ari, Bo' });
    await leave();
    await changeOwen({ disabled: false });
    expect({ unit: await statusOf('van'), call: await callStatus('ALONE') }).toEqual(goesOn('En Route'));
  });

  const setOutFromTent = async (p_arrival_mode: string, ...p_additional_crew: string[]) => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    for (const [id, who] of [['nurse', OWEN], ...p_additional_crew.map((other) => [other, other])]) {
      await addShift(id!, who!, -1, 1, '');
      await change(id!, { assigned_facility: 'tent', clock_in: inHours(-1) });
    }
    const report = { p_event_id: 'fair', p_facility_bubble_id: 'tent', p_unit_bubble_id: null };
    const place = { p_latitude: 40.5, p_longitude: -74, p_user_id: OWEN, p_user_initials: 'OW' };
    const { data: call } = await owen
      .rpc('create_flagdown_incident_mdt', { ...report, ...place, p_arrival_mode, p_additional_crew })
      .throwOnError();
    return call;
  };

  it('and the board marks the squad of a tent that is not at work any more, until it is', async () => {
    await setOutFromTent('with_patient');
    const marked = async () => {
      const { data } = await service.from('cad_units').select().eq('bubble_id', 'tent-ghost-tent').single();
      // The board marks a crew of which nobody is checked in.
      return [data.status, !data.crew_data.some((member: { checked_in: boolean }) => member.checked_in)];
    };
    expect(await marked()).toEqual(['Patient Contact', false]);
    await owen.functions.invoke('shift-undo-check-in', { body: { shift_id: 'nurse' } });
    expect(await marked()).toEqual(['Patient Contact', true]);
    await clock(owen, 'in', 'nurse');
    expect(await marked()).toEqual(['Patient Contact', false]);
    // He could also be late for his next shift there.
    await addShift('next', OWEN, -0.1, 8, '');
    await change('next', { assigned_facility: 'tent' });
    await clock(owen, 'out', 'nurse');
    await refreshCrews();
    expect(await marked()).toEqual(['Patient Contact', true]);
    await lead({ status: 'Available', active_incident_id: null }, 'tent-ghost-tent');
  });

  it('but not while the third of a squad is there, who then has the call', async () => {
    const call = await setOutFromTent('looking', MAYA, GRACE);
    const squad = async () => {
      const { data } = await service.from('cad_units').select().eq('bubble_id', 'tent-ghost-tent').single();
      const isHere = data.crew_data?.map((member: { checked_in: boolean }) => member.checked_in);
      return [data.status, data.crew_1, data.crew_2, isHere];
    };
    expect(await squad()).toEqual(['En Route', OWEN, MAYA, [true, true, true]]);
    await clock(owen, 'out', 'nurse');
    await clock(maya, 'out', MAYA);
    await refreshCrews();
    expect(await squad()).toEqual(['En Route', GRACE, null, [false, false, true]]);
    // On his next shift he has no part in it.
    await addShift('next', OWEN, -0.1, 8, '');
    await clock(owen, 'in', 'next');
    const end = { p_unit_bubble_id: 'tent-ghost-tent', p_new_status: 'Available' };
    expect(await owen.rpc('update_unit_status_mdt', end)).toMatchObject({ error: { code: '42501' } });
    await change(GRACE, { clock_out: new Date().toISOString() });
    expect(await squad()).toEqual(['OOS - Tent Standby', null, null, undefined]);
    const { data: left } = await service.from('cad_incidents').select('status').eq('id', call.id).single();
    expect(left!.status).toBe('Pending');
  });

  it('and the third keeps it when somebody who had left begins their next shift at the tent', async () => {
    await setOutFromTent('looking', MAYA, GRACE);
    const leaders = async () => {
      const { data } = await service.from('cad_units').select().eq('bubble_id', 'tent-ghost-tent').single();
      return [data.crew_1, data.crew_2];
    };
    await clock(owen, 'out', 'nurse');
    expect(await leaders()).toEqual([MAYA, GRACE]);
    await addShift('next', OWEN, -0.1, 8, '');
    await change('next', { assigned_facility: 'tent' });
    await clock(owen, 'in', 'next');
    expect(await leaders()).toEqual([MAYA, GRACE]);
    // Where a slot is free, they may still be out with the others.
    await clock(maya, 'out', MAYA);
    expect(await leaders()).toEqual([GRACE, OWEN]);
    await lead({ status: 'Available', active_incident_id: null }, 'tent-ghost-tent');
  });

  it('and whoever works on beside a patient of their tent keeps the call, however late it is', async () => {
    await setOutFromTent('with_patient');
    await change('nurse', {
      clock_in: inHours(-9),
      shift_start_date: inHours(-9),
      shift_end_date: inHours(-4),
      last_nudged_at: inHours(-3.5),
    });
    const { data } = await service.from('cad_units').select().eq('bubble_id', 'tent-ghost-tent').single();
    expect(data).toMatchObject({ crew_1: OWEN, crew_data: [{ checked_in: false }] });
    const end = { p_unit_bubble_id: 'tent-ghost-tent', p_new_status: 'Available' };
    expect(await owen.rpc('update_unit_status_mdt', end)).toMatchObject({ error: null });
  });

  const leaveTheirPatient = async () => {
    await lead({ status: 'On Scene' }, 'tent-ghost-tent');
    await clock(owen, 'out', 'nurse');
    await lead({ status: 'Available', active_incident_id: null }, 'tent-ghost-tent');
  };

  it.each<[string, leave: () => PromiseLike<unknown>]>([
    ['goes home', () => clock(owen, 'out', 'nurse')],
    ['is deactivated', () => changeOwen({ disabled: true })],
    [
      'does not answer any more',
      async () => {
        await lead({ status: 'On Scene' }, 'tent-ghost-tent');
        await lead({ status: SILENT, active_incident_id: null }, 'tent-ghost-tent');
      },
    ],
    ['goes home from beside them, and dispatch clears it', leaveTheirPatient],
    [
      'is due on a unit next',
      async () => {
        await addShift('next', OWEN, -0.1, 8, 'van');
        await clock(owen, 'out', 'nurse');
      },
    ],
  ])('also to somebody who was reported by a tent, when who set out from there %s', async (_, leave) => {
    const call = await setOutFromTent('looking');
    expect([call.status, await statusOf('tent-ghost-tent')]).toEqual(['In Progress', 'En Route']);
    await leave();
    const { data: left } = await service.from('cad_incidents').select('status').eq('id', call.id).single();
    expect([left!.status, await statusOf('tent-ghost-tent')]).toEqual(['Pending', 'OOS - Tent Standby']);
    await changeOwen({ disabled: false });
  });
});

describe('somebody has forgotten to check out', () => {
  const vanOf = async () => {
    const { data } = await service.from('cad_units').select().eq('bubble_id', 'van').single().throwOnError();
    return [data.status, data.crew_names, await callStatus('FORGOTTEN')];
  };
  /** It ended half an hour before they were asked whether they still work. */
  const forget = async (shift: string, asked: number) => {
    await addShift(shift, MAYA, asked - 8.5, asked - 0.5, 'van');
    const unanswered = { clock_in: inHours(asked - 8.5), last_nudged_at: inHours(asked) };
    await change(shift, { status: 'In Progress', ...unanswered });
  };
  const workOn = (shift: string) =>
    maya.rpc('shift_extend_tx', { p_shift_bubble_id: shift, p_lat: 40.5, p_lng: -74 }).throwOnError();

  beforeEach(async () => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
    await addCall('FORGOTTEN');
    const van = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', status: 'Available' };
    await service.from('cad_units').insert(van).throwOnError();
  });

  it.each<[string, call: boolean, isStillThere: boolean, becomes: (string | null)[]]>([
    ['a patient waits again', true, false, ['OOS - Logged Off', null, 'Pending']],
    ['an idle unit is logged off', false, false, ['OOS - Logged Off', null, 'Pending']],
    ['but not if they say that they work on', true, true, ['Assigned', 'Maya Torres', 'In Progress']],
  ])('and the next crew goes home: %s', async (_, hasCall, isStillThere, becomes) => {
    await forget('yesterday', -20);
    await addShift('today', OWEN, -1, 7, 'van');
    await clock(owen, 'in', 'today');
    expect(await vanOf()).toEqual(['Available', 'Owen Reid', 'Pending']);
    if (isStillThere) await workOn('yesterday');
    if (hasCall) await lead({ status: 'Assigned', active_incident_id: calls.FORGOTTEN }, 'van');
    await clock(owen, 'out', 'today');
    expect(await vanOf()).toEqual(becomes);
  });

  it.each([
    ['Assigned', ['OOS - Logged Off', null, 'Pending'], ['Start of Shift', 'Maya Torres', 'Pending']],
    ['On Scene', ['On Scene', null, 'In Progress'], ['On Scene', 'Maya Torres', 'In Progress']],
  ])(
    'which shows in time, from "%s", and they can still say that they work on',
    async (status, left, back) => {
      const limit = Date.now() + 2_000;
      await forget('late', -3 + 2 / 3600);
      await lead({ status, active_incident_id: calls.FORGOTTEN }, 'van');
      await service.functions.invoke('shift-watch');
      expect(await vanOf()).toEqual([status, 'Maya Torres', 'In Progress']);
      await new Promise((done) => setTimeout(done, limit + 100 - Date.now()));
      // A board may ask first.
      await refreshCrews();
      await service.functions.invoke('shift-watch');
      expect(await vanOf()).toEqual(left);
      await workOn('late');
      expect(await vanOf()).toEqual(back);
    },
  );

  it('but not whoever has been on a call since, whom nobody has asked yet', async () => {
    await addShift('late', MAYA, -12, -3.1, 'van');
    await change('late', { clock_in: inHours(-12), status: 'In Progress' });
    await lead({ status: 'En Route', active_incident_id: calls.FORGOTTEN }, 'van');
    await service.functions.invoke('shift-watch');
    await refreshCrews();
    expect(await vanOf()).toEqual(['En Route', 'Maya Torres', 'In Progress']);
  });

  it('and hears of a call only if it would ring for nobody else', async () => {
    await forget('yesterday', -20);
    await addShift('today', OWEN, -1, 7, 'van');
    await clock(owen, 'in', 'today');
    rung.splice(0);
    await lead({ status: 'Assigned', active_incident_id: calls.FORGOTTEN }, 'van');
    await clock(owen, 'out', 'today');
    expect(await vanOf()).toEqual(['OOS - Logged Off', null, 'Pending']);
    // Somebody has answered by radio.
    await lead({ status: 'Available' }, 'van');
    await addCall('RADIO');
    await lead({ status: 'Assigned', active_incident_id: calls.RADIO }, 'van');
    while (rung.length === 0) await new Promise((done) => setTimeout(done, 10));
    const { data: call } = await service.from('cad_incidents').select().eq('id', calls.RADIO).single();
    expect(rung.map(({ body }) => body)).toEqual([`#${call.incident_num}`]);
  });

  it('and leads the unit no more while others are at work there, but does while nobody else is', async () => {
    const patient = { reference_event: 'fair', arrival_method: 'field_contact', transport_unit_id: 'VAN 1' };
    const { data: chart } = await service.from('charts').insert(patient).select('id').single().throwOnError();
    /** Her step, her position and the patient's chart. */
    const leads = async (status: string) => {
      const { error } = await maya.rpc('update_unit_status_mdt', {
        p_unit_bubble_id: 'van',
        p_new_status: status,
      });
      const position = maya.from('cad_units').update({ current_latitude: 40.5 }).eq('bubble_id', 'van');
      const { data: moved } = await position.select('id').throwOnError();
      const { data: seen } = await maya.from('charts').select('id').eq('id', chart.id).throwOnError();
      return [error?.code ?? null, moved.length, seen.length];
    };
    await forget('yesterday', -20);
    await lead({ status: 'On Scene', active_incident_id: calls.FORGOTTEN }, 'van');
    expect(await leads('Patient Contact')).toEqual([null, 1, 1]);
    await addShift('today', OWEN, -1, 7, 'van');
    expect(await leads('Ext Patient Care')).toEqual([null, 1, 1]);
    await clock(owen, 'in', 'today');
    expect(await leads('OOS - Meal Break')).toEqual(['42501', 0, 0]);
    await workOn('yesterday');
    expect(await leads('Transporting')).toEqual([null, 1, 1]);
  });

  it('and the unit stays ready for its next crew', async () => {
    const limit = Date.now() + 2_000;
    await forget('late', -3 + 2 / 3600);
    await addShift('next', OWEN, 5, 13, 'van');
    await lead({ status: 'Start of Shift' }, 'van');
    await new Promise((done) => setTimeout(done, limit + 100 - Date.now()));
    await service.functions.invoke('shift-watch');
    expect(await vanOf()).toEqual(['Start of Shift', null, 'Pending']);
  });
});

test('whoever is no longer staff leads no unit and hears of no call, though they never checked out', async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
  const van = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', status: 'Available' };
  await service.from('cad_units').insert(van).throwOnError();
  for (const [id, who] of [
    ['gone', MAYA],
    ['there', OWEN],
  ] as const) {
    await addShift(id, who, -1, 7, 'van');
    await change(id, { clock_in: inHours(-1), status: 'In Progress' });
  }
  const setLevel = (user_level: number) =>
    service.from('users').update({ user_level }).eq('bubble_user_id', MAYA).throwOnError();
  await addCall('FIRST');
  await addCall('SECOND');
  rung.splice(0);
  await setLevel(1);
  await lead({ status: 'Assigned', active_incident_id: calls.FIRST }, 'van');
  const setOut = { p_unit_bubble_id: 'van', p_new_status: 'En Route' };
  expect(await maya.rpc('update_unit_status_mdt', setOut)).toMatchObject({ error: { code: '42501' } });
  expect(await maya.from('cad_units').select().eq('bubble_id', 'van')).toMatchObject({ data: [] });
  await lead({ status: 'Available' }, 'van');
  await setLevel(3);
  await lead({ status: 'Assigned', active_incident_id: calls.SECOND }, 'van');
  while (rung.length === 0) await new Promise((done) => setTimeout(done, 10));
  const { data: second } = await service.from('cad_incidents').select().eq('id', calls.SECOND).single();
  expect(rung.map(({ body }) => body)).toEqual([`#${second.incident_num}`]);
});

test.each([
  ['on another unit', { assigned_unit: 'van' }],
  ['at a tent', { assigned_unit: null, assigned_facility: 'tent' }],
  ['all over the event', { assigned_unit: null }],
])('whoever works %s until their shift on a unit begins is not on its crew yet', async (_, place) => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service.from('cad_units').delete().in('bubble_id', ['van', 'bike']).throwOnError();
  const bike = { bubble_id: 'bike', event_id: 'fair', unit_id_searchable: 'BIKE 1', status: 'Available' };
  await service.from('cad_units').insert(bike).throwOnError();
  await addShift('now', MAYA, -4, 1);
  await change('now', { ...place, clock_in: inHours(-4) });
  await addShift('next', MAYA, 1, 8, 'bike');
  await addShift('alone', OWEN, -4, 4, 'bike');
  await change('alone', { clock_in: inHours(-4) });
  const patient = { reference_event: 'fair', patient_record: 'Milo', arrival_method: 'field_contact' };
  const { data: chart } = await service
    .from('charts')
    .insert({ ...patient, transport_unit_id: 'BIKE 1' })
    .select('id')
    .single()
    .throwOnError();
  const readsChart = async () =>
    (await maya.from('charts').select('id').eq('id', chart.id).throwOnError()).data.length === 1;
  expect(await readsChart()).toBe(false);
  await addCall('HERS');
  await addCall('HIS');
  rung.splice(0);
  await lead({ status: 'Assigned', active_incident_id: calls.HIS }, 'bike');
  const setOut = { p_unit_bubble_id: 'bike', p_new_status: 'En Route' };
  expect(await maya.rpc('update_unit_status_mdt', setOut)).toMatchObject({ error: { code: '42501' } });
  await clock(owen, 'out', 'alone');
  expect([await statusOf('bike'), await callStatus('HIS')]).toEqual(['OOS - Logged Off', 'Pending']);

  // Once she is there, its calls are hers.
  await change('now', { clock_out: inHours(0) });
  await change('next', { clock_in: inHours(0) });
  await lead({ status: 'Assigned', active_incident_id: calls.HERS }, 'bike');
  while (rung.length === 0) await new Promise((done) => setTimeout(done, 10));
  const { data: call } = await service.from('cad_incidents').select().eq('id', calls.HERS).single();
  expect(rung.map(({ body }) => body)).toEqual([`#${call.incident_num}`]);
  expect(await readsChart()).toBe(true);
});

test.each<[string, begins: number, crew: object, reads: boolean]>([
  ['is due', 1.5, {}, false],
  ['never checks in', -0.1, {}, true],
  ['was put there by hand', 1.5, { crew_1: MAYA, crew_data: null }, true],
])("whoever %s reads a unit's charts once they may be out with it", async (_, begins, crew, reads) => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
  const van = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', status: 'Available' };
  await service.from('cad_units').insert(van).throwOnError();
  await addShift('there', OWEN, -4, 4, 'van');
  await change('there', { clock_in: inHours(-4) });
  await addShift('hers', MAYA, begins, 8, 'van');
  await service.from('cad_units').update(crew).eq('bubble_id', 'van').throwOnError();
  const patient = { reference_event: 'fair', arrival_method: 'field_contact', transport_unit_id: 'VAN 1' };
  const { data: chart } = await service.from('charts').insert(patient).select('id').single().throwOnError();
  const { data: seen } = await maya.from('charts').select('id').eq('id', chart.id).throwOnError();
  expect(seen).toHaveLength(Number(reads));
});

const move = (): PromiseLike<unknown> => change('joins', { assigned_unit: 'van' });
const checkIn = () => clock(maya, 'in', 'joins');
test.each<[string, status: string, join: typeof move, isColleagueThere: boolean, subtype: string | null]>([
  ['is moved to it', 'Assigned', move, false, null],
  ['is moved to it on its way', 'En Route', move, false, null],
  ['checks in late', 'Assigned', checkIn, false, null],
  ['joins a colleague on the way', 'En Route', checkIn, true, null],
  ['is moved to it at its patient', 'On Scene', move, false, 'relief'],
  ['relieves those who left its patient', 'Ext Arrival', checkIn, false, 'relief'],
  ['comes before those leave whom they relieve there', 'On Scene', checkIn, true, 'relief'],
  ['is moved to a colleague there', 'Patient Contact', move, true, 'relief'],
])("a unit's call rings for whoever %s, once", async (_, status, join, isColleagueThere, subtype) => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
  const van = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', status: 'Available' };
  await service.from('cad_units').insert(van).throwOnError();
  await addShift('late', GRACE, -0.1, 8, 'van');
  await addShift('joins', MAYA, -0.1, 8, join === move ? 'x' : 'van');
  if (join === move) await change('joins', { clock_in: inHours(-0.1) });
  await addCall('WAITS');
  await addCall('AFTER');
  await lead({ status: 'Assigned', active_incident_id: calls.WAITS }, 'van');
  await lead({ status }, 'van');
  if (isColleagueThere) await change('late', { clock_in: inHours(0) });
  rung.splice(0);
  await join();
  await change('late', { clock_in: inHours(0) });
  await lead({ status: 'Assigned', active_incident_id: calls.AFTER }, 'van');
  const { data } = await service
    .from('cad_incidents')
    .select('incident_num')
    .in('id', [calls.WAITS, calls.AFTER])
    .order('incident_num')
    .throwOnError();
  const [waits, after] = data.map(({ incident_num }) => `#${incident_num}`);
  while (rung.at(-1)?.body !== after) await new Promise((done) => setTimeout(done, 10));
  expect(rung.map(({ body, data }) => [body, data.subtype])).toEqual([
    [waits, subtype],
    [after, null],
  ]);
});

test('but not anew for whoever goes from one shift on it into the next', async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  const boundary = inHours(-0.6);
  await addShift('first', MAYA, -8, 0, 'van');
  await change('first', { clock_in: inHours(-8), shift_end_date: boundary });
  await addShift('next', MAYA, 0, 8, 'van');
  await change('next', { shift_start_date: boundary });
  await lead({ status: 'On Scene', active_incident_id: calls.AFTER }, 'van');
  rung.splice(0);
  expect((await service.functions.invoke('shift-watch')).data.rollovers).toBe(1);
  await addCall('LATER');
  await lead({ status: 'Assigned', active_incident_id: calls.LATER }, 'van');
  const told = () => rung.filter(({ title }) => title === 'INCIDENT ASSIGNED').map(({ body }) => body);
  while (told().length === 0) await new Promise((done) => setTimeout(done, 10));
  const { data: call } = await service.from('cad_incidents').select().eq('id', calls.LATER).single();
  expect(told()).toEqual([`#${call.incident_num}`]);
});

test('nor for whoever joins once the call was closed', async () => {
  await addCall('CLOSED');
  await addCall('OPEN');
  await lead({ status: 'Assigned', active_incident_id: calls.CLOSED }, 'van');
  await service.from('cad_incidents').update({ status: 'Completed' }).eq('id', calls.CLOSED).throwOnError();
  await addShift('joins', GRACE, -0.1, 8, 'van');
  rung.splice(0);
  await change('joins', { clock_in: inHours(0) });
  await lead({ status: 'Assigned', active_incident_id: calls.OPEN }, 'van');
  while (rung.length === 0) await new Promise((done) => setTimeout(done, 10));
  const { data: call } = await service.from('cad_incidents').select().eq('id', calls.OPEN).single();
  expect(rung.map(({ body }) => body)).toEqual([`#${call.incident_num}`]);
});

test('whoever follows a call hears when somebody leaves its unit', async () => {
  await addCall('LEFT');
  await addShift('leaves', OWEN, -4, -0.1, 'van');
  await change('leaves', { clock_in: inHours(-4) });
  await lead({ status: 'On Scene', active_incident_id: calls.LEFT }, 'van');
  const changedAt = async () => {
    const { data } = await service
      .from('cad_incidents')
      .select()
      .eq('id', calls.LEFT)
      .single()
      .throwOnError();
    return Date.parse(data.updated_at);
  };
  const before = await changedAt();
  await clock(owen, 'out', 'leaves');
  expect(await changedAt()).toBeGreaterThan(before);
});

test('the board says when somebody comes for a unit without a crew, and who is late', async () => {
  const unit = { bubble_id: 'relieved', event_id: 'fair', unit_id_searchable: 'CART 7' };
  const card = () => service.from('cad_units').select().eq('bubble_id', 'relieved').single().throwOnError();
  await service
    .from('cad_units')
    .insert({ ...unit, status: 'OOS - Logged Off' })
    .throwOnError();
  await addShift('relief', OWEN, 4, 8, 'relieved');
  await addShift('open', MAYA, 2, 8, 'relieved');
  await change('open', { provider: null, status: 'Open' });
  const later = inHours(5);
  await change('relief', { shift_start_date: later });
  expect(Date.parse((await card()).data.next_shift_start)).toBe(Date.parse(later));

  await lead({ status: 'Start of Shift' }, 'relieved');
  await changeOwen({ disabled: true });
  expect((await card()).data).toMatchObject({ next_shift_start: null, status: 'OOS - Logged Off' });
  await changeOwen({ disabled: false });
  expect(Date.parse((await card()).data.next_shift_start)).toBe(Date.parse(later));

  // Of such a crew no shift tells.
  await lead({ status: 'Available', crew_1: MAYA }, 'relieved');
  await change('relief', { shift_start_date: inHours(1) });
  expect((await card()).data.crew_1).toBe(MAYA);
  await lead({ status: 'OOS - Logged Off' }, 'relieved');
  await change('relief', { shift_start_date: inHours(0.5) });
  expect((await card()).data.crew_1).toBe(OWEN);

  // The time has come, and nothing else has changed since.
  await change('relief', { shift_start_date: inHours(-0.01) });
  await service
    .from('cad_units')
    .update({ crew_1: null, crew_names: null, crew_data: null, next_shift_start: inHours(-0.01) })
    .eq('bubble_id', 'relieved')
    .throwOnError();
  await service.functions.invoke('shift-watch');
  expect((await card()).data).toMatchObject({
    crew_names: 'Owen Reid',
    next_shift_start: null,
    status: 'OOS - Logged Off',
  });

  // Nor has he come by the end.
  const { crew_data } = (await card()).data;
  await change('relief', { shift_start_date: inHours(-8), shift_end_date: inHours(-0.01) });
  await service
    .from('cad_units')
    .update({ crew_data: [{ ...crew_data[0], shift_end: inHours(-0.01) }] })
    .eq('bubble_id', 'relieved')
    .throwOnError();
  await service.functions.invoke('shift-watch');
  expect((await card()).data.crew_data).toBeNull();
});

test('of two units on a call, one brings the patient in, and the other is not needed any more', async () => {
  await addCall('BOTH');
  await addCall('OTHER');
  const units = ['first', 'second'].map((id) => ({
    bubble_id: id,
    event_id: 'fair',
    unit_id_searchable: id,
  }));
  await service.from('cad_units').insert(units).throwOnError();
  const there = (status: string) => ({ status, active_incident_id: calls.BOTH });
  const free = { status: 'Available', active_incident_id: null };
  await lead(there('Arrival'), 'first');
  await lead(there('Assigned'), 'second');
  await lead(free, 'first');
  await lead(free, 'second');
  expect(await callStatus('BOTH')).toBe('In Progress');

  // Nor does the patient wait who was looked after, when the other goes on to the next from there.
  await lead(there('Patient Contact'), 'first');
  await lead(there('On Scene'), 'second');
  await lead(free, 'first');
  await lead({ status: 'Assigned', active_incident_id: calls.OTHER }, 'second');
  expect(await callStatus('BOTH')).toBe('In Progress');

  // Somebody needs help there once more.
  await lead(there('Assigned'), 'second');
  await lead(free, 'second');
  expect(await callStatus('BOTH')).toBe('Pending');

  await lead(there('On Scene'), 'first');
  await lead(there('Assigned'), 'second');
  await lead({ status: 'Assigned', active_incident_id: calls.OTHER }, 'first');
  await lead(free, 'second');
  expect(await callStatus('BOTH')).toBe('Pending');
});

test.each([
  ['On Scene', 'Pending'],
  ['Patient Contact', 'Pending'],
  ['Transporting', 'In Progress'],
])('the call of a unit that is sent elsewhere from "%s" is then "%s"', async (status, becomes) => {
  await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
  await addCall('LEFT');
  await addCall('NEXT');
  const onCall = { status, active_incident_id: calls.LEFT };
  const unit = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', ...onCall };
  await service.from('cad_units').insert(unit).throwOnError();
  await lead({ status: 'Assigned', active_incident_id: calls.NEXT }, 'van');
  const left = service.from('cad_incidents').select('status, involved_units').eq('id', calls.LEFT);
  expect((await left.single()).data).toEqual({ status: becomes, involved_units: ['VAN 1'] });
  // On the board of another event nobody would see where it is.
  expect(await dario.from('cad_units').update({ event_id: null }).eq('bubble_id', 'van')).toMatchObject({
    error: { code: '23514' },
  });
});

test('no two units of an event go by one call sign, however they come to it, but for tents', async () => {
  await service.from('events').insert({ bubble_id: 'fete' }).throwOnError();
  const unit = { id: crypto.randomUUID(), bubble_id: 'x-1', event_id: 'fete', unit_id_searchable: 'X 1' };
  const other = { id: crypto.randomUUID(), bubble_id: 'x-2', event_id: 'fete', unit_id_searchable: 'X 2' };
  const units = () => dario.from('cad_units');
  await units().insert([unit, other]).throwOnError();
  const taken = { error: { code: '23505' } };
  expect(
    await units().insert({ ...other, id: crypto.randomUUID(), bubble_id: 'x-3', unit_id_searchable: ' x 1' }),
  ).toMatchObject(taken);
  const rename = (changes: object) => units().update(changes).eq('bubble_id', 'x-2');
  expect(await rename({ unit_id_searchable: 'X 1' })).toMatchObject(taken);
  expect(await rename({ event_id: 'fair', unit_id_searchable: 'X 1' })).toMatchObject({ error: null });
  expect(await rename({ event_id: 'fete' })).toMatchObject(taken);

  const again = { onConflict: 'id', ignoreDuplicates: true };
  expect(await units().upsert({ ...unit, bubble_id: 'x-4' }, again)).toMatchObject({ error: null });
  const tent = { bubble_id: 'tent-ghost-x', event_id: 'fete', unit_id_searchable: 'X 1' };
  expect(await units().insert(tent)).toMatchObject({ error: null });
});
