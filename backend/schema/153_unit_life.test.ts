import type { SupabaseClient } from '@supabase/supabase-js';

import { inHours } from '../../src/testing/inHours';
import { GRACE, MAYA, OWEN } from '../../src/testing/people';
import { givePhone, startTestBackend, type Push, type TestBackend } from '../testing';

const HERE = { latitude: 40.5, longitude: -74 };

let backend: TestBackend;
let service: SupabaseClient;
let maya: SupabaseClient;
let owen: SupabaseClient;
let dario: SupabaseClient;
/** What rings on Maya's phone. */
let rung: Push[];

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
  rung = await givePhone(backend, maya);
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

/** Changes a unit in the same way as the dispatch board. */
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

/** The unit with all that depends on it, and what has been written about it since the last call. */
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

/** Each change, and what is different after it. Unless the entry says so, nothing new is logged and no phone rings. */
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
    { crew: 'Maya Torres, Owen Reid', history: ["Owen Reid's check-in was undone"] },
  ],
  ['he works elsewhere', () => change('owen', { assigned_unit: null }), { crew: 'Maya Torres' }],
  ['he is back', () => change('owen', { assigned_unit: 'cart' }), { crew: 'Maya Torres, Owen Reid' }],
  ['his shift is called off', () => change('owen', { status: 'Cancelled' }), { crew: 'Maya Torres' }],
  ['Maya is taken off it too', () => change('maya', { assigned_unit: null }), { crew: null }],
  ['she is back', () => change('maya', { assigned_unit: 'cart' }), { crew: 'Maya Torres' }],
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
        await expect(end('owen')).rejects.toThrow("The provider's unit is still working call #3 ARREST.");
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
    // Pushes come over a connection of their own, which may take longer.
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

describe("a shift ends on a unit's call, and the next one is elsewhere", () => {
  /** Maya's first shift ended `ended` hours ago, and her unit took its call `taken` hours ago. */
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
  /** How many hours ago Maya went over to her next shift. */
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
    // Nobody is on the van any more, and Maya's hours lasted until now.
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

describe('the last of a crew leaves their unit', () => {
  const LOGGED_OFF = 'OOS - Logged Off';
  /** Makes a van on which Maya is alone. */
  const takeVan = async (status: string, isOnCall = true) => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
    await addCall('ALONE');
    const van = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', status };
    const active_incident_id = isOnCall ? calls.ALONE : null;
    await service
      .from('cad_units')
      .insert({ ...van, active_incident_id })
      .throwOnError();
    await addShift('hers', MAYA, -1, 7, 'van');
    await change('hers', { clock_in: inHours(-1), status: 'In Progress' });
  };

  it.each<[status: string, becomes: string, call: string | null]>([
    ['Start of Shift', 'Start of Shift', null],
    ['Available', LOGGED_OFF, null],
    ['Assigned', LOGGED_OFF, 'Pending'],
    ['En Route', LOGGED_OFF, 'Pending'],
    ['On Scene', LOGGED_OFF, 'Pending'],
    ['Patient Contact', LOGGED_OFF, 'Pending'],
    ['Ext Patient Care', LOGGED_OFF, 'Pending'],
    ['Transporting', LOGGED_OFF, 'Pending'],
    ['Arrival', LOGGED_OFF, 'In Progress'],
    ['Ext Arrival', LOGGED_OFF, 'In Progress'],
    ['OOS - Meal Break', 'OOS - Meal Break', null],
    ['OOS - Mechanical Issue', 'OOS - Mechanical Issue', null],
    ['End of Shift', 'End of Shift', null],
  ])('from "%s": it is then "%s", and its call %j', async (status, becomes, call) => {
    await takeVan(status, call !== null);
    await clock(maya, 'out', 'hers');
    expect([await statusOf('van'), call && (await callStatus('ALONE'))]).toEqual([becomes, call]);
  });

  it.each<[string, leave: () => PromiseLike<unknown>]>([
    ['says that she left hours ago', () => change('hers', { clock_out: inHours(-0.5) })],
    [
      'takes her check-in back',
      () => maya.functions.invoke('shift-undo-check-in', { body: { shift_id: 'hers' } }),
    ],
    ['is moved to another unit', () => change('hers', { assigned_unit: 'x' })],
    ['is moved to a tent', () => change('hers', { assigned_unit: null, assigned_facility: 'tent' })],
    ['is moved to another event', () => change('hers', { event: 'elsewhere' })],
    ['has her shift deleted', () => service.from('shifts').delete().eq('bubble_id', 'hers')],
    ['is deactivated', () => changeMaya({ disabled: true })],
    ['is no longer staff', () => changeMaya({ user_level: 1 })],
    [
      'has forgotten to check out',
      async () => {
        await change('hers', { shift_end_date: inHours(-0.5) });
        await change('hers', { last_nudged_at: inHours(-3.1) });
        await service.functions.invoke('shift-watch');
      },
    ],
  ])('she %s, and it waits for dispatch, though her relief is there in time', async (_, leave) => {
    await service
      .from('events')
      .upsert({ bubble_id: 'elsewhere' }, { onConflict: 'bubble_id' })
      .throwOnError();
    await takeVan('En Route');
    await addShift('relief', OWEN, 0, 8, 'van');
    await leave();
    await clock(owen, 'in', 'relief');
    await changeMaya({ disabled: false, user_level: 3 });
    expect([await statusOf('van'), await callStatus('ALONE')]).toEqual([LOGGED_OFF, 'Pending']);
  });

  it('but a colleague is still there, though their shift names no event', async () => {
    await takeVan('Assigned');
    await addShift('there', OWEN, -2, 6, 'van');
    await change('there', { event: null });
    await clock(owen, 'in', 'there');
    await clock(maya, 'out', 'hers');
    expect([await statusOf('van'), await callStatus('ALONE')]).toEqual(['Assigned', 'In Progress']);
  });

  it.each<[string, crew: object, leave: () => PromiseLike<unknown>]>([
    ['crews never check in', {}, () => change('hers', { assigned_unit: 'x' })],
    [
      'somebody checks out at the event where it was before',
      { crew_names: 'Ari, Bo' },
      async () => {
        await addShift('past', OWEN, -20, -10, 'van');
        await change('past', { event: 'last', clock_in: inHours(-20) });
        await clock(owen, 'out', 'past');
      },
    ],
  ])('but not where %s', async (_, crew, leave) => {
    await service.from('events').upsert({ bubble_id: 'last' }, { onConflict: 'bubble_id' }).throwOnError();
    await takeVan('Available', false);
    await change('hers', { clock_in: null, status: 'Assigned' });
    await lead({ status: 'En Route', active_incident_id: calls.ALONE, ...crew }, 'van');
    await leave();
    expect([await statusOf('van'), await callStatus('ALONE')]).toEqual(['En Route', 'In Progress']);
  });
});

describe('the squad of a tent leaves its unit, which then rests', () => {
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
    // On his next shift, Owen has no part in the squad's call.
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
    // Owen gets a slot that is free, as he may still be out with the others.
    await clock(maya, 'out', MAYA);
    expect(await leaders()).toEqual([GRACE, OWEN]);
    await lead({ status: 'Available', active_incident_id: null }, 'tent-ghost-tent');
  });

  it.each<[string, leave: () => PromiseLike<unknown>]>([
    ['goes home', () => clock(owen, 'out', 'nurse')],
    ['is deactivated', () => changeOwen({ disabled: true })],
    [
      'does not answer any more',
      async () => {
        await lead({ status: 'On Scene' }, 'tent-ghost-tent');
        await lead({ status: 'OOS - No Radio Response', active_incident_id: null }, 'tent-ghost-tent');
      },
    ],
  ])('and the patient waits again when who set out from there %s', async (_, leave) => {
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
  /** Maya's shift ended half an hour before she was asked whether she still works. */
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

  it('which a board may notice first, and nobody signs for it; they can still say that they work on', async () => {
    await forget('late', -1);
    await lead({ status: 'Assigned', active_incident_id: calls.FORGOTTEN }, 'van');
    await service.functions.invoke('shift-watch');
    expect(await vanOf()).toEqual(['Assigned', 'Maya Torres', 'In Progress']);
    await change('late', { last_nudged_at: inHours(-3.1) });
    await refreshCrews();
    expect(await vanOf()).toEqual(['OOS - Logged Off', null, 'Pending']);
    const log = service.from('cad_incident_logs').select('actor_id, actor_initials');
    const { data } = await log.eq('incident_id', calls.FORGOTTEN).order('logged_at', { ascending: false });
    expect(data![0]).toEqual({ actor_id: null, actor_initials: 'SYS' });
    await workOn('late');
    expect(await vanOf()).toEqual(['OOS - Logged Off', 'Maya Torres', 'Pending']);
  });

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
    // Somebody has answered dispatch by radio, so the van is in service again.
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
    /** Whether Maya can change the unit's status, report its position and read the patient's chart. */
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

  // Once Maya has checked in, the unit's calls are hers.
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
  expect((await card()).data.next_shift_start).toBeNull();
  await changeOwen({ disabled: false });
  expect(Date.parse((await card()).data.next_shift_start)).toBe(Date.parse(later));

  // Dispatch has set this crew by hand, so it stays until the unit is logged off and its relief is due.
  await lead({ status: 'Available', crew_1: MAYA }, 'relieved');
  await change('relief', { shift_start_date: inHours(1) });
  expect((await card()).data.crew_1).toBe(MAYA);
  await lead({ status: 'OOS - Logged Off' }, 'relieved');
  await change('relief', { shift_start_date: inHours(0.5) });
  expect((await card()).data.crew_1).toBe(OWEN);

  // The relief's shift begins, and nothing else has changed since.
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

  // Owen hasn't come by the end of his shift either.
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

  // A patient who was looked after doesn't wait again when the other unit goes on to its next call.
  await lead(there('Patient Contact'), 'first');
  await lead(there('On Scene'), 'second');
  await lead(free, 'first');
  await lead({ status: 'Assigned', active_incident_id: calls.OTHER }, 'second');
  expect(await callStatus('BOTH')).toBe('In Progress');

  // Somebody needs help at this place once more.
  await lead(there('Assigned'), 'second');
  await lead(free, 'second');
  expect(await callStatus('BOTH')).toBe('Pending');

  await lead(there('On Scene'), 'first');
  await lead(there('Assigned'), 'second');
  await lead({ status: 'Assigned', active_incident_id: calls.OTHER }, 'first');
  await lead(free, 'second');
  expect(await callStatus('BOTH')).toBe('Pending');
});

test.each<[status: string, becomes: string, call: string]>([
  ['On Scene', 'Available', 'Pending'],
  ['On Scene', 'Assigned', 'Pending'],
  ['Patient Contact', 'Available', 'In Progress'],
  ['Patient Contact', 'Assigned', 'Pending'],
  ['Ext Patient Care', 'OOS - Restocking', 'Pending'],
  ['Transporting', 'Available', 'In Progress'],
  ['Transporting', 'Assigned', 'Pending'],
  ['Transporting', 'OOS - Mechanical Issue', 'Pending'],
  ['Arrival', 'OOS - Restocking', 'In Progress'],
  ['Ext Arrival', 'Assigned', 'In Progress'],
])(
  'a unit goes from "%s" to "%s", and the call that it leaves is then "%s"',
  async (status, becomes, call) => {
    await service.from('cad_units').delete().eq('bubble_id', 'van').throwOnError();
    await addCall('LEFT');
    await addCall('NEXT');
    const onCall = { status, active_incident_id: calls.LEFT };
    const unit = { bubble_id: 'van', event_id: 'fair', unit_id_searchable: 'VAN 1', ...onCall };
    await service.from('cad_units').insert(unit).throwOnError();
    const next = becomes === 'Assigned' ? calls.NEXT : null;
    await lead({ status: becomes, active_incident_id: next }, 'van');
    const left = service.from('cad_incidents').select('status, involved_units').eq('id', calls.LEFT);
    expect((await left.single()).data).toEqual({ status: call, involved_units: ['VAN 1'] });
  },
);

test('a unit on a call stays at its event: on the board of another nobody would see where it is', async () => {
  await addCall('HERE');
  await lead({ status: 'Assigned', active_incident_id: calls.HERE }, 'van');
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
