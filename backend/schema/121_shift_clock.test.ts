import { randomUUID } from 'node:crypto';

import {
  EARLY_CHECKIN_CEILING_MS,
  EARLY_OUT_MS,
  LONGEST_WORK_MS,
  NOT_ON,
  SHIFT_ENGAGEMENT_GRACE_MS,
} from '@sentrova/api/src/shiftRules';
import type { SupabaseClient } from '@supabase/supabase-js';

import { GRACE, MAYA, MILO, OWEN } from '../../src/testing/people';
import { startTestBackend, type TestBackend } from '../testing';

const HERE = { latitude: 40.5, longitude: -74 };
const MINUTE = 60_000;

let backend: TestBackend;
let service: SupabaseClient;
let as: Record<'maya' | 'owen' | 'dario' | 'sofia' | 'grace', SupabaseClient>;
beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  const names = ['maya', 'owen', 'dario', 'sofia', 'grace'] as const;
  const clients = names.map(async (name) => [name, await backend.signedIn(`${name}@sentrova.test`)]);
  as = Object.fromEntries(await Promise.all(clients));
});
afterAll(() => backend.stop());

let now: number;
const at = (minutes: number) => new Date(now + minutes * MINUTE).toISOString();
const rowIds: Record<string, string> = {};

beforeEach(async () => {
  now = Date.now();
  await clear();
});

async function clear() {
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
}

async function addShift(bubble_id: string, begins: number, ends: number, fields: object = {}) {
  const times = { shift_start_date: at(begins), shift_end_date: at(ends) };
  const row = { bubble_id, provider: MAYA, status: 'Assigned', ...times, ...fields };
  const { data } = await service.from('shifts').insert(row).select('id').single().throwOnError();
  rowIds[bubble_id] = data.id;
}

const addHours = (type: 'shift' | 'admin', begins: number, fields: object = {}) =>
  service
    .from('timesheets')
    .insert({ type, task: type, status: 'In Progress', contractor: MAYA, time_start: at(begins), ...fields })
    .throwOnError();

async function call(who: SupabaseClient, name: string, body: object) {
  const { data, error } = await who.functions.invoke(name, { body });
  if (error) throw new Error(await error.context.text());
  return data;
}
const watch = () => call(service, 'shift-watch', {});

/** Checks in or out from a phone that had no network at that time. */
const clock = (who: SupabaseClient, way: 'in' | 'out', shift_id: string, minutes: number) =>
  call(who, `shift-check-${way}`, {
    shift_id,
    ...HERE,
    location_source: 'offline_queued',
    client_event_time: at(minutes),
  });
/** Enters the hours twice, like a phone that got no answer. */
async function enter(shift_id: string, begins: number, ends?: number) {
  const clock_out_time = ends === undefined ? null : at(ends);
  const body = { shift_id, clock_in_time: at(begins), clock_out_time, idempotency_key: randomUUID() };
  const first = await call(as.dario, 'shift-admin-clock-in', body);
  const repeat = async () =>
    expect(await call(as.dario, 'shift-admin-clock-in', body)).toEqual({ ...first, dedup: true });
  await repeat();
  return repeat;
}
const reset = (shift_id: string) => call(as.dario, 'shift-undo-check-in', { shift_id });

async function readShift(id: string) {
  return (await service.from('shifts').select().eq('bubble_id', id).single().throwOnError()).data;
}
async function question() {
  const { data } = await service.from('shift_rollover_pending').select().single().throwOnError();
  return data as { id: string; status: string };
}

async function twoEvents(): Promise<[string, string]> {
  const events = [{ bubble_id: randomUUID() }, { bubble_id: randomUUID() }] as const;
  await service.from('events').insert(events).throwOnError();
  return [events[0].bubble_id, events[1].bubble_id];
}

/**
 * The times for which somebody is paid, in their order, as minutes from the start of the test. Work that goes on ends 'now'.
 */
async function hoursOf(person: string) {
  const { data: account } = await service.from('users').select().eq('bubble_user_id', person).single();
  const { data } = await service
    .from('timesheets')
    .select()
    .in('contractor', [person, account.auth_user_id])
    .neq('status', 'Discarded')
    .order('time_start')
    .order('time_end')
    .throwOnError();
  const minute = (time: string | null) => (time ? Math.round((Date.parse(time) - now) / MINUTE) || 0 : 'now');
  return data.map(({ time_start, time_end }) => [minute(time_start), minute(time_end)]);
}

describe('every minute counts once, and nobody else’s work changes', () => {
  type Way = [name: string, go: () => Promise<unknown>];
  type Hours = [from: number, until: number | 'now'][];

  const BY_HERSELF: Way = ['checks in', () => clock(as.maya, 'in', 'her', -60)];
  const BY_HAND: Way = ['is clocked in by hand', () => enter('her', -60)];
  const BY_OFFICE: Way = [
    'has her hours begun by a reviewer',
    async () => {
      const { data: me } = await service.from('users').select().eq('bubble_user_id', MAYA).single();
      const hours = { p_contractor_user_id: me.id, p_type: 'shift', p_task: 'Shift', p_time_start: at(-60) };
      await as.sofia
        .rpc('timesheet_create_for_user', { ...hours, p_source_shift: rowIds.her, p_set_in_progress: true })
        .throwOnError();
    },
  ];
  const BY_SERVER: Way = ['goes over from her last shift', watch];

  const AT_ONCE: Way = ['has it all entered by hand', () => enter('her', -60, -20)];
  const ANEW: Way = [
    'has it all entered by hand once it is reset',
    async () => {
      await expect(enter('her', -60, -20)).rejects.toThrow('Reset Check-In');
      await reset('her');
      await enter('her', -60, -20);
    },
  ];
  const LEAVING: Way[] = [
    ['checks out', () => clock(as.maya, 'out', 'her', -20)],
    [
      'tells later when she left',
      async () => {
        const shift = { p_shift_bubble_id: 'her' };
        await as.maya.rpc('shift_nudge_close', { ...shift, p_clock_out_time: at(-20) }).throwOnError();
        const { data } = await as.maya.rpc('resolve_or_create_shift_timesheet', shift).throwOnError();
        const end = { ts_id: data, off_time: at(-20), explanation: '' };
        await as.maya.rpc('timesheet_enter_off_time', end).throwOnError();
      },
    ],
    [
      'gets her end from a reviewer',
      async () => {
        const { data } = await service
          .from('timesheets')
          .select()
          .match({ source_shift: rowIds.her, status: 'In Progress' })
          .single()
          .throwOnError();
        const field_changes = { time_end: at(-20) };
        await call(as.sofia, 'timesheet-review-edit', { timesheet_id: data.id, field_changes });
      },
    ],
  ];
  const TAKING_BACK: Way[] = [
    ['undoes it', () => call(as.maya, 'shift-undo-check-in', { shift_id: 'her' })],
    ['has it reset', () => call(as.sofia, 'shift-undo-check-in', { shift_id: 'her' })],
  ];
  const NOT_THERE: Way = [
    'says that she isn’t there',
    async () =>
      call(as.maya, 'confirm-shift-rollover', { action: 'reject', rolloverId: (await question()).id }),
  ];

  const BEFORE: {
    before: Way;
    into: Way[];
    left: Hours;
    /** The office work that goes on when all of her hours on the shift are entered by hand at once. */
    goesOn?: Hours;
    takenBack: Hours;
    also?: Way;
  }[] = [
    {
      before: ['nothing', async () => {}],
      into: [BY_HERSELF, BY_HAND, BY_OFFICE],
      left: [[-60, -20]],
      takenBack: [],
    },
    {
      before: ['office work', () => Promise.resolve(addHours('admin', -120))],
      into: [BY_HERSELF, BY_HAND],
      left: [
        [-120, -60],
        [-60, -20],
      ],
      goesOn: [[-20, 'now']],
      takenBack: [[-120, -60]],
    },
    {
      before: ['hours that a reviewer has begun', () => Promise.resolve(addHours('shift', -120))],
      into: [BY_HERSELF, BY_HAND],
      left: [[-120, -20]],
      takenBack: [[-120, 'now']],
    },
    {
      before: [
        'the shift before',
        async () => {
          await addShift('last', -240, -60);
          await clock(as.maya, 'in', 'last', -240);
        },
      ],
      into: [BY_SERVER],
      left: [
        [-240, -60],
        [-60, -20],
      ],
      takenBack: [[-240, -60]],
      also: NOT_THERE,
    },
  ];
  const roads = BEFORE.flatMap(({ before, into, left, goesOn = [], takenBack, also }) => [
    ...into.flatMap((way) => [
      ...LEAVING.map((out) => [before, way, out, left] as const),
      [before, way, ANEW, left] as const,
      ...[...TAKING_BACK, ...(also ? [also] : [])].map((out) => [before, way, out, takenBack] as const),
    ]),
    ...(also ? [] : [[before, null, AT_ONCE, [...left, ...goesOn]] as const]),
  ]);

  test.each(
    roads.map(
      (road) =>
        [
          road
            .slice(0, 3)
            .map((way) => way?.[0] ?? '–')
            .join(' · '),
          road,
        ] as const,
    ),
  )('%s', async (_, [before, into, out, hours]) => {
    await addShift('colleague', -60, 300, { provider: OWEN });
    await clock(as.owen, 'in', 'colleague', -60);
    const colleague = await readShift('colleague');
    await addShift('her', -60, 300);
    for (const way of [before, into, out]) await way?.[1]();
    expect(await hoursOf(MAYA)).toEqual(hours);
    expect(await readShift('colleague')).toEqual(colleague);
    expect(await hoursOf(OWEN)).toEqual([[-60, 'now']]);
  });
});

describe('a finishing time that lies a little ahead ends with whatever begins before it', () => {
  const tellEnd = (minutes: number) => {
    const end = { p_shift_bubble_id: 'last', p_clock_out_time: at(minutes) };
    return as.maya.rpc('shift_nudge_close', end).throwOnError();
  };
  const enterEnd = async (minutes: number) => {
    const { data } = await as.maya.rpc('resolve_or_create_shift_timesheet', { p_shift_bubble_id: 'last' });
    return as.maya.rpc('timesheet_enter_off_time', {
      ts_id: data,
      off_time: at(minutes),
      explanation: 'Hand-off',
    });
  };
  beforeEach(async () => {
    await addShift('last', -240, -5);
    await addShift('next', -5, 300);
    await clock(as.maya, 'in', 'last', -240);
  });

  test.each<[string, () => Promise<unknown>]>([
    ['a check-in', () => call(as.maya, 'shift-check-in', { shift_id: 'next', ...HERE })],
    ['a check-in by hand', () => enter('next', 0)],
    [
      'office work',
      async () => {
        const { data } = await as.maya.auth.getUser();
        const work = { type: 'admin', task: 'Restock', status: 'In Progress', contractor: data.user!.id };
        await as.maya
          .from('timesheets')
          .insert({ ...work, time_start: at(0) })
          .throwOnError();
      },
    ],
  ])('%s', async (_, begin) => {
    await tellEnd(10);
    await enterEnd(10).then(({ error }) => expect(error).toBeNull());
    await begin();
    expect(await hoursOf(MAYA)).toEqual([
      [-240, 0],
      [0, 'now'],
    ]);
  });

  test('what is approved stays, and the next begins after it', async () => {
    await tellEnd(10);
    await enterEnd(10);
    await service.from('timesheets').update({ status: 'Approved' }).eq('status', 'Pending').throwOnError();
    const { clock_in_time } = await call(as.maya, 'shift-check-in', { shift_id: 'next', ...HERE });
    expect(clock_in_time).toBe(at(10));
    expect(await hoursOf(MAYA)).toEqual([
      [-240, 10],
      [10, 'now'],
    ]);
    await call(as.maya, 'shift-check-out', { shift_id: 'next', ...HERE });
    expect((await hoursOf(MAYA)).at(-1)).toEqual([10, 10]);
  });

  test.each([
    [10, 0],
    [-3, -3],
  ])('told only half, as %d minutes from now', async (told, counts) => {
    await tellEnd(told);
    await call(as.maya, 'shift-check-in', { shift_id: 'next', ...HERE });
    expect((await enterEnd(9)).error?.message).toMatch(/already has an end|overlaps another timesheet/);
    if (told < 0) expect((await enterEnd(told)).error).toBeNull();
    expect((await hoursOf(MAYA))[0]).toEqual([-240, counts]);
  });
});

test.each([
  ['another event at the same venue', 'hall', 'hall', true],
  ['an event at another venue', 'hall', 'park', false],
  ['an event whose venue isn’t known either', null, null, false],
])('nobody goes over to a shift elsewhere: %s', async (_, here, there, goesOver) => {
  const venues = [{ bubble_id: 'hall' }, { bubble_id: 'park' }];
  await service.from('venues').upsert(venues, { onConflict: 'bubble_id' }).throwOnError();
  const [event, other] = [randomUUID(), randomUUID()];
  const events = [
    { bubble_id: event, venue: here },
    { bubble_id: other, venue: there },
  ];
  await service.from('events').insert(events).throwOnError();
  await addShift('first', -300, -40, { event });
  await addShift('next', -40, 300, { event: other });
  await clock(as.maya, 'in', 'first', -300);
  // Everybody else is reminded to check out.
  expect(await watch()).toEqual(goesOver ? { rollovers: 1, nudged: 0 } : { rollovers: 0, nudged: 1 });
  expect((await readShift('first')).clock_out).toEqual(goesOver ? expect.any(String) : null);
});

describe('whoever forgot to check out of a shift and says at the next one that they are still working', () => {
  const workOn = () =>
    as.maya.rpc('shift_extend_tx', { p_shift_bubble_id: 'first', p_lat: 40, p_lng: -74 }).throwOnError();
  const two = async (ended: number, begins: number, isSameEvent: boolean) => {
    const [event, other] = await twoEvents();
    await addShift('first', ended - 480, ended, { event });
    await addShift('next', begins, begins + 480, { event: isSameEvent ? event : other });
    await clock(as.maya, 'in', 'first', ended - 480);
  };

  test.each<[string, ended: number, begins: number, isSameEvent: boolean]>([
    ['the next day', -780, -20, false],
    ['who comes early the next day', -780, 115, true],
    ['after a break at the same event', -60, -1, true],
  ])('first ends that one, and is paid for both: %s', async (_, ended, begins, isSameEvent) => {
    await two(ended, begins, isSameEvent);
    await expect(workOn()).rejects.toMatchObject({
      message: expect.stringMatching(
        /^Your shift on \w{3}, \w{3} \d+, .+ is still open\. First tap "Check Out" and enter when you finished it\.$/,
      ),
    });
    const [shift, off_time] = [{ p_shift_bubble_id: 'first' }, at(ended + 10)];
    await as.maya.rpc('shift_nudge_close', { ...shift, p_clock_out_time: off_time }).throwOnError();
    const { data: ts_id } = await as.maya.rpc('resolve_or_create_shift_timesheet', shift).throwOnError();
    const told = { ts_id, off_time, explanation: 'Checked out via shift reminder' };
    await as.maya.rpc('timesheet_enter_off_time', told).throwOnError();
    const came = { shift_id: 'next', ...HERE, early_check_in_reason: 'Load-in' };
    await call(as.maya, 'shift-check-in', came);
    expect(await hoursOf(MAYA)).toEqual([
      [ended - 480, ended + 10],
      [0, 'now'],
    ]);
  });

  test.each<[string, ended: number, begins: number, isSameEvent: boolean]>([
    ['the next one is still far', -780, 125, true],
    ['the break isn’t over', -60, 1, true],
    ['the next one is elsewhere, and the last has only just ended', -60, -1, false],
  ])('works on as long as %s', async (_, ...shifts) => {
    await two(...shifts);
    await workOn();
    expect(Date.parse((await readShift('first')).last_extended_at)).toBeGreaterThanOrEqual(now);
  });
});

test('whoever checks in to a shift only when the next one has begun has no hours that end before they begin', async () => {
  await addShift('morning', -120, -10);
  await addShift('day', -10, 300);
  await clock(as.maya, 'in', 'morning', -5);
  expect(await watch()).toMatchObject({ rollovers: 1 });
  expect(await hoursOf(MAYA)).toEqual([
    [-5, -5],
    [-5, 'now'],
  ]);
  const [morning, day] = [await readShift('morning'), await readShift('day')];
  expect([morning.clock_out, day.clock_in]).toEqual([morning.clock_in, morning.clock_in]);
});

describe('hours that are entered by hand', () => {
  beforeEach(() => addShift('her', -60, 300));

  test.each<[string, () => PromiseLike<unknown>, [number, number?], (number | string)[][]]>([
    ['begin with those that a reviewer begins later', () => addHours('shift', -30), [-60], [[-60, 'now']]],
    [
      'leave nothing of office work that began during them',
      () => addHours('admin', -30),
      [-60],
      [[-60, 'now']],
    ],
    [
      'let office work go on that began during them',
      () => addHours('admin', -30, { actual_time_start: at(-30) }),
      [-60, -20],
      [
        [-60, -20],
        [-20, 'now'],
      ],
    ],
    [
      'let hours go on that a reviewer began towards their end',
      () => addHours('shift', -25),
      [-60, -20],
      [
        [-60, -20],
        [-20, 'now'],
      ],
    ],
    [
      'end those that a reviewer began soon after them',
      () => addHours('shift', -55),
      [-60, -20],
      [[-60, -20]],
    ],
    [
      'leave what began after them',
      () => addHours('shift', -10),
      [-60, -20],
      [
        [-60, -20],
        [-10, 'now'],
      ],
    ],
  ])('%s', async (_, before, hours, paid) => {
    await before();
    await enter('her', ...hours);
    expect(await hoursOf(MAYA)).toEqual(paid);
    // The app shows the actual start of a clock that still runs, so it must have moved too.
    const running = service.from('timesheets').select().match({ type: 'admin', status: 'In Progress' });
    for (const { actual_time_start, time_start } of (await running.throwOnError()).data) {
      expect(actual_time_start).toBe(time_start);
    }
  });

  test.each<[string, () => PromiseLike<unknown>, string | RegExp]>([
    [
      'finished hours',
      () => addHours('admin', -50, { status: 'Submitted', time_end: at(-40) }),
      'overlaps another timesheet',
    ],
    [
      'another open shift',
      async () => {
        await addShift('other', -60, 300);
        await clock(as.maya, 'in', 'other', -60);
      },
      /^.*Another shift is still open: .* The provider or a reviewer has to end it first\./,
    ],
  ])('are refused beside %s', async (_, before, why) => {
    await before();
    const known = await hoursOf(MAYA);
    await expect(enter('her', -60)).rejects.toThrow(why);
    expect(await hoursOf(MAYA)).toEqual(known);
  });

  test.each([
    ['tomorrow', 1380, undefined],
    ['this evening', 300, undefined],
    // Somebody whose shift begins in a few hours may be there already, but not since this morning.
    ['the next hours', 180, -300],
    ['last night', -720, undefined],
  ])('aren’t taken for a shift of %s', async (_, begins, began = -60) => {
    await addShift('other', begins, begins + 360);
    const shift = await readShift('other');
    const why =
      /These hours don't match this shift, which is on \w+, \w+ \d+, .+\. Choose the shift they worked\./;
    for (const end of [undefined, -5]) await expect(enter('other', began, end)).rejects.toThrow(why);
    const { data: maya } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
    const { error } = await as.sofia.rpc('timesheet_create_for_user', {
      p_contractor_user_id: maya!.id,
      p_type: 'shift',
      p_task: 'Shift',
      p_time_start: at(began),
      p_time_end: at(-5),
      p_source_shift: rowIds.other,
    });
    expect(error?.message).toMatch(why);
    expect(await readShift('other')).toEqual(shift);
  });

  test('are taken for a shift that has begun, however early its provider came', async () => {
    await expect(enter('her', -1440)).rejects.toThrow("These hours don't match this shift");
    await enter('her', -600);
    expect(await hoursOf(MAYA)).toEqual([[-600, 'now']]);
  });

  test('half a day ago don’t keep anybody from checking in early', async () => {
    await addShift('evening', 60, 300);
    await addHours('shift', -700);
    await call(as.maya, 'shift-check-in', { shift_id: 'evening', ...HERE, early_check_in_reason: 'Load-in' });
    expect(await hoursOf(MAYA)).toEqual([[-700, 'now']]);
  });

  test('tell in their history that they ended others', async () => {
    await addShift('earlier', -240, -180);
    await enter('earlier', -240, -180);
    await addHours('shift', -55);
    await enter('her', -60, -20);
    const { data } = await as.maya
      .from('timesheet_history')
      .select('old_value, reason')
      .eq('field', 'time_end')
      .throwOnError();
    const reason = 'These hours were still running when this end was entered.';
    expect(data).toEqual([{ old_value: null, reason }]);
  });
});

describe('a check-in that waited on the phone while the office clocked its provider in', () => {
  const readHours = async () =>
    (
      await service
        .from('timesheets')
        .select()
        .eq('type', 'shift')
        .neq('status', 'Discarded')
        .single()
        .throwOnError()
    ).data;

  test.each<[string, number, (number | string)[][], () => PromiseLike<unknown>]>([
    ['begins the hours if it was earlier', -60, [[-60, 'now']], async () => {}],
    ['leaves them if it was later', -20, [[-40, 'now']], async () => {}],
    [
      'leaves other work that went on until then',
      -60,
      [
        [-120, -40],
        [-40, 'now'],
      ],
      () => addHours('admin', -120),
    ],
  ])('%s, and tells when and where that was', async (_, came, paid, before) => {
    await addShift('her', -45, 300);
    await before();
    await enter('her', -40);
    await clock(as.maya, 'in', 'her', came);
    expect(await hoursOf(MAYA)).toEqual(paid);
    const hours = await readHours();
    expect(hours).toMatchObject({ check_in_lat: HERE.latitude, check_in_long: HERE.longitude });
    expect(Date.parse(hours.actual_time_start)).toBe(Date.parse(at(came)));
    expect((await readShift('her')).clock_in).toBe(hours.time_start);

    // A check-in that is sent again changes nothing.
    await clock(as.maya, 'in', 'her', came - 5);
    await call(as.maya, 'shift-check-in', { shift_id: 'her' });
    expect(await readHours()).toEqual(hours);
  });

  test('is taken also where it would be too early without the office', async () => {
    await addShift('her', 180, 600);
    await enter('her', -40);
    await clock(as.maya, 'in', 'her', -60);
    expect(await hoursOf(MAYA)).toEqual([[-40, 'now']]);
    expect(await readHours()).toMatchObject({ check_in_lat: HERE.latitude });
  });

  test('answers whether somebody is on site whose last shift ran into this one, and isn’t late', async () => {
    await addShift('last', -240, -45);
    await addShift('her', -45, 300);
    await clock(as.maya, 'in', 'last', -240);
    await watch();
    await call(as.maya, 'shift-check-in', { shift_id: 'her', ...HERE, late_check_in_reason: 'Hand-off' });
    const { data: hours } = await service.from('timesheets').select().eq('source_shift', rowIds.her).single();
    expect(hours).toMatchObject({ flags: [], notes: '[Late check-in: Hand-off]' });
    expect(await question()).toMatchObject({ status: 'confirmed' });
    expect(await hoursOf(MAYA)).toEqual([
      [-240, -45],
      [-45, 'now'],
    ]);
    const { data } = await as.sofia
      .rpc('rpc_shift_activity_log', { p_shift_bubble_id: 'her', p_limit: 1 })
      .single<object>();
    const place = { lat: HERE.latitude, lng: HERE.longitude };
    expect(data).toMatchObject({ action: 'checked_in', actor_role: 'EMT', details: place });
  });

  test('changes nothing when it had arrived before, and the office has corrected it since', async () => {
    await addShift('her', -45, 300);
    await clock(as.maya, 'in', 'her', -60);
    const field_changes = { time_start: at(-40) };
    await call(as.sofia, 'timesheet-review-edit', { timesheet_id: (await readHours()).id, field_changes });
    const hours = await readHours();
    await clock(as.maya, 'in', 'her', -60);
    expect(await readHours()).toEqual(hours);
  });

  test('stays when the office’s request is sent again', async () => {
    await addShift('her', -45, 300);
    await addHours('shift', -240);
    const repeat = await enter('her', -30);
    await clock(as.maya, 'in', 'her', -35);
    const hours = await readHours();
    await repeat();
    expect(await readHours()).toEqual(hours);
    expect(await hoursOf(MAYA)).toEqual([[-240, 'now']]);
  });
});

describe('whoever isn’t at the next shift, which started automatically after the last one,', () => {
  const reject = async (left: number) => {
    const answer = { action: 'reject', rolloverId: (await question()).id, reason: 'Relief came late' };
    await call(as.maya, 'confirm-shift-rollover', { ...answer, left_at: at(left) });
  };
  beforeEach(async () => {
    await addShift('last', -240, -40);
    await addShift('next', -40, 300);
    await clock(as.maya, 'in', 'last', -240);
    await watch();
  });

  test.each([
    [-10, 'late_check_out', 'Late check-out: Relief came late'],
    [-100, 'early_check_out', 'Early check-out: Relief came late'],
  ])('is paid for that one until they left it, %d minutes from now', async (left, flag, notes) => {
    await reject(left);
    expect(await hoursOf(MAYA)).toEqual([[-240, left]]);
    const { data } = await service.from('timesheets').select().eq('status', 'Pending').single();
    expect(data).toMatchObject({ flags: [flag], notes: expect.stringContaining(notes) });
    expect((await readShift('last')).clock_out).toBe(data!.time_end);
  });

  const lastHours = async () =>
    (await service.from('timesheets').select().eq('source_shift', rowIds.last).single().throwOnError()).data;
  const approve = async () => call(as.sofia, 'timesheet-approve', { timesheet_id: (await lastHours()).id });
  const correct = async () =>
    call(as.sofia, 'timesheet-review-edit', {
      timesheet_id: (await lastHours()).id,
      field_changes: { time_end: at(-45) },
    });

  const pay = () =>
    service.from('timesheets').update({ status: 'Exported for Payout' }).eq('source_shift', rowIds.last);

  test.each<[string, () => Promise<unknown>]>([
    ['', async () => {}],
    [' also once the last hours are approved', approve],
    [' also once the last hours are corrected', correct],
  ])('reads that they picked the wrong day, and may answer again,%s', async (_, before) => {
    await before();
    const known = await hoursOf(MAYA);
    await expect(reject(30)).rejects.toThrow(/in the future/);
    await expect(reject(-1450)).rejects.toThrow('The off-time must be after check-in');
    expect(await hoursOf(MAYA)).toEqual(known);
    expect(await question()).toMatchObject({ status: 'awaiting_confirm' });
  });

  test.each<
    [string, () => PromiseLike<unknown>, left: number, ends: number, remarks: number, status: string]
  >([
    ['are approved', approve, -10, -40, 1, 'Pending'],
    ['are corrected', correct, -10, -45, 1, 'Pending'],
    ['are paid', pay, -10, -40, 1, 'Exported for Payout'],
    ['ended just then', approve, -40, -40, 0, 'Approved'],
  ])(
    'changes no hours that %s: a reviewer gets the time if it differs',
    async (_, before, left, ends, remarks, status) => {
      await before();
      // A phone that got no answer sends its request again.
      await reject(left);
      await reject(left);
      expect(await hoursOf(MAYA)).toEqual([[-240, ends]]);
      expect(await readShift('next')).toMatchObject({ clock_in: null });
      const hours = await lastHours();
      expect(hours.status).toBe(status);
      const told = /^Left on .+ at \d\d:\d\d .+\. Relief came late$/;
      expect(hours.questions).toEqual(Array(remarks).fill(expect.stringMatching(told)));
      // The question for the reviewer also stands in the notes, which the timesheet's owner reads.
      for (const question of hours.questions) expect(hours.notes).toContain(`[Check-out: ${question}]`);
    },
  );

  test('tells after the approval when they left: a reviewer decides again, but only once about the same time', async () => {
    await approve();
    await reject(-10);
    expect(await lastHours()).toMatchObject({ status: 'Pending', approver: null, approval_date_time: null });
    const { data: history } = await service
      .from('timesheet_history')
      .select('old_value, new_value')
      .match({ timesheet_id: (await lastHours()).id, field: 'status' })
      .order('changed_at')
      .throwOnError();
    expect(history).toEqual([
      { old_value: 'Pending', new_value: 'Approved' },
      { old_value: 'Approved', new_value: 'Pending' },
    ]);
    await approve();
    await reject(-10);
    expect((await lastHours()).status).toBe('Approved');
    await reject(-20);
    expect((await lastHours()).status).toBe('Pending');
    expect(await hoursOf(MAYA)).toEqual([[-240, -40]]);
  });

  test.each<[string, () => Promise<unknown>]>([
    ['', async () => {}],
    [' once these are approved', approve],
  ])(
    'and has that check-in reset by the office%s, leaves a reviewer to ask when they left',
    async (_, before) => {
      await before();
      await reset('next');
      expect(await lastHours()).toMatchObject({
        status: 'Pending',
        questions: [expect.stringMatching(/Ask when they finished this one\.$/)],
      });
    },
  );

  test('may correct the time when the first answer got lost', async () => {
    await reject(-100);
    await reject(-10);
    expect(await hoursOf(MAYA)).toEqual([[-240, -10]]);
  });

  const tellEnd = async (left: number) => {
    const told = { ts_id: (await lastHours()).id, off_time: at(left), explanation: 'Hand-off' };
    await as.maya.rpc('timesheet_enter_off_time', told).throwOnError();
  };
  test.each<[string, (left: number) => Promise<unknown>, left: number]>([
    ['checks out', (left) => clock(as.maya, 'out', 'last', left), -30],
    [
      'checked out before its end, where there was no network',
      (left) => clock(as.maya, 'out', 'last', left),
      -70,
    ],
    ['tells when they finished', tellEnd, -30],
    ['finished just when it ended', tellEnd, -40],
  ])('needn’t be asked when they %s', async (_, leave, left) => {
    await leave(left);
    await leave(left);
    expect(await hoursOf(MAYA)).toEqual([[-240, left]]);
    expect(await readShift('next')).toMatchObject({ clock_in: null, status: 'Assigned' });
    expect(await question()).toMatchObject({ status: 'rejected' });
    // If Maya goes to the next shift after all, she checks in there.
    await call(as.maya, 'shift-check-in', { shift_id: 'next', ...HERE, late_check_in_reason: 'Food' });
    await leave(left);
    expect(await hoursOf(MAYA)).toEqual([
      [-240, left],
      [0, 'now'],
    ]);
  });

  /** Lets the server take Maya from the next shift into a third one. Returns the id of the question whether she is there. */
  async function runIntoThird(): Promise<string> {
    await service
      .from('shifts')
      .update({ shift_end_date: at(-5) })
      .eq('bubble_id', 'next')
      .throwOnError();
    await addShift('third', -5, 300);
    expect(await watch()).toMatchObject({ rollovers: 1 });
    const { data } = await service
      .from('shift_rollover_pending')
      .select('id')
      .eq('next_shift_id', 'third')
      .single()
      .throwOnError();
    return data.id;
  }

  test.each<[string, () => Promise<unknown>, left: number, hours: (number | string)[][]]>([
    [
      'had left before',
      async () => {},
      -50,
      [
        [-240, -50],
        [-40, -40],
      ],
    ],
    [
      'left just when it began',
      async () => {},
      -40,
      [
        [-240, -40],
        [-40, -40],
      ],
    ],
    [
      'left during it',
      async () => {},
      -30,
      [
        [-240, -40],
        [-40, -30],
      ],
    ],
    [
      'said that they were there',
      async () =>
        call(as.maya, 'confirm-shift-rollover', { action: 'confirm', rolloverId: (await question()).id }),
      -50,
      [
        [-240, -40],
        [-40, -5],
      ],
    ],
  ])(
    'and answers only at the third in a row is paid until they left: who %s',
    async (_, before, left, hours) => {
      await before();
      const answer = { action: 'reject', rolloverId: await runIntoThird(), left_at: at(left) };
      const told = await call(as.maya, 'confirm-shift-rollover', answer);
      expect(await call(as.maya, 'confirm-shift-rollover', answer)).toEqual(told);
      expect(await hoursOf(MAYA)).toEqual(hours);
    },
  );

  test('and mistakes the day at the third in a row can correct it', async () => {
    const answer = { action: 'reject', rolloverId: await runIntoThird() };
    const known = await hoursOf(MAYA);
    await expect(call(as.maya, 'confirm-shift-rollover', { ...answer, left_at: at(-1450) })).rejects.toThrow(
      'The off-time must be after check-in',
    );
    expect(await hoursOf(MAYA)).toEqual(known);
    // A provider who isn't at the third shift needn't tell when they left.
    await call(as.maya, 'confirm-shift-rollover', answer);
    expect(await hoursOf(MAYA)).toEqual(known.slice(0, -1));
  });

  test.each([
    ['asks whether they worked the second', false],
    ['needn’t ask, as they had said so', true],
  ])('is there again at a third shift: a reviewer %s', async (_, isAnswered) => {
    const confirm = (rolloverId: string) =>
      call(as.maya, 'confirm-shift-rollover', { action: 'confirm', rolloverId });
    if (isAnswered) await confirm((await question()).id);
    await confirm(await runIntoThird());
    const hours = () =>
      service.from('timesheets').select().eq('source_shift', rowIds.next).single().throwOnError();
    const asked = isAnswered ? [] : ['This shift started automatically. Ask whether they worked it.'];
    expect((await hours()).data).toMatchObject({ notes: null, questions: asked });
  });

  test('is asked that in place of the reminder to check out', async () => {
    const reminder = async () => {
      await service
        .from('shifts')
        .update({ shift_end_date: at(-31) })
        .eq('bubble_id', 'next')
        .throwOnError();
      expect(await watch()).toMatchObject({ nudged: 1 });
      const notices = service.from('app_notifications').select('data').eq('title', "You're still clocked in");
      return (await notices.order('created_at', { ascending: false }).limit(1).single().throwOnError()).data!
        .data;
    };
    const { id } = await question();
    expect(await reminder()).toMatchObject({ type: 'shift_rollover', rolloverId: id, nextShiftId: 'next' });
  });
});

describe('hours that have begun while others were being entered by hand', () => {
  beforeEach(() => addShift('her', -60, 300));

  test.each<[string, () => Promise<unknown>, since: number, onceReset: number]>([
    ['by her own check-in', () => clock(as.maya, 'in', 'her', -50), -50, -60],
    ['by another supervisor', () => enter('her', -50), -50, -60],
    [
      'by a reviewer, before she checked in',
      async () => {
        await addHours('shift', -240);
        await clock(as.maya, 'in', 'her', -50);
      },
      -240,
      -240,
    ],
  ])('%s, stay until somebody takes them back', async (_, begin, since, onceReset) => {
    await begin();
    for (const [begins, ends] of [[-55], [-50], [-30], [-60, -20]] as [number, number?][]) {
      await expect(enter('her', begins, ends)).rejects.toThrow(/was already clocked in at .*Reset Check-In/);
    }
    expect(await hoursOf(MAYA)).toEqual([[since, 'now']]);
    await reset('her');
    await enter('her', -60, -20);
    expect(await hoursOf(MAYA)).toEqual([[onceReset, -20]]);
    await expect(enter('her', -60, -30)).rejects.toThrow(/To correct that, edit the timesheet/);
    expect(await hoursOf(MAYA)).toEqual([[onceReset, -20]]);
  });
});

describe('an end that becomes known late', () => {
  const correct = async (time_end: string | null) => {
    const { data } = await service
      .from('timesheets')
      .select('id')
      .order('time_start')
      .limit(1)
      .single()
      .throwOnError();
    return call(as.sofia, 'timesheet-review-edit', { timesheet_id: data.id, field_changes: { time_end } });
  };
  beforeEach(async () => {
    await addShift('last', -240, -30);
    await addShift('next', -30, 300);
  });

  test.each<[string, () => Promise<unknown>, begins?: number]>([
    [
      'was told only half',
      async () => {
        await clock(as.maya, 'in', 'last', -240);
        const end = { p_shift_bubble_id: 'last', p_clock_out_time: at(-50) };
        await as.maya.rpc('shift_nudge_close', end).throwOnError();
      },
    ],
    [
      'was cleared by a reviewer',
      async () => {
        await clock(as.maya, 'in', 'last', -240);
        await clock(as.maya, 'out', 'last', -50);
        await correct(null);
      },
    ],
    [
      'was cleared by a reviewer, who had begun the hours without a shift,',
      async () => {
        await addHours('shift', -240, { status: 'Pending', time_end: at(-50) });
        await correct(null);
      },
    ],
    ['was never told of such hours', () => Promise.resolve(addHours('shift', -725)), -725],
  ])('and %s doesn’t run into the next shift', async (_, before, begins = -240) => {
    await before();
    await clock(as.maya, 'in', 'next', -45);
    await expect(correct(at(-30))).rejects.toThrow('overlaps another timesheet');
    const { data } = await service.from('timesheets').select('id').order('time_start').limit(1).single();
    const told = { ts_id: data!.id, off_time: at(-30), explanation: 'Hand-off' };
    expect((await as.maya.rpc('timesheet_enter_off_time', told)).error?.message).toMatch(
      'overlaps another timesheet',
    );
    // The earlier hours, which have no end, don't keep the next shift from ending.
    const end = { p_shift_bubble_id: 'next', p_clock_out_time: at(-5) };
    await as.maya.rpc('shift_nudge_close', end).throwOnError();
    await correct(at(-45));
    expect(await hoursOf(MAYA)).toEqual([
      [begins, -45],
      [-45, 'now'],
    ]);
  });
});

async function lastNotice() {
  const notices = service.from('app_notifications').select('body').eq('title', 'Timesheet Updated');
  return (await notices.order('created_at', { ascending: false }).limit(1).single().throwOnError()).data!
    .body;
}

test.each(['admin', 'shift'] as const)(
  'who stops %s hours without a shift tells their owner',
  async (type) => {
    await addHours(type, -60);
    const { data } = await service.from('timesheets').select('id').single().throwOnError();
    const field_changes = { time_end: at(-20) };
    await call(as.sofia, 'timesheet-review-edit', { timesheet_id: data.id, field_changes });
    expect(await lastNotice()).toMatch(
      `A reviewer has stopped your clock. Still at work? Tell your scheduler. ${type}, `,
    );
  },
);

test('a clock that a reviewer started and that ran for a night is in question at the next check-in', async () => {
  await addHours('shift', -600);
  await addShift('her', 0, 300);
  await clock(as.maya, 'in', 'her', 0);
  const { data } = await service.from('timesheets').select('questions').single().throwOnError();
  expect(data!.questions).toEqual([
    expect.stringMatching(/^A reviewer started these hours long before the shift\./),
  ]);

  await clear();
  await addHours('shift', -LONGEST_WORK_MS / MINUTE - 60);
  await addShift('her', 0, 300);
  const answer = await call(as.maya, 'shift-check-in', { shift_id: 'her', ...HERE });
  expect(answer).toMatchObject({
    ended_office_work: null,
    unfinished_work: expect.stringMatching(/^shift, .+–now$/),
  });
});

describe('hours that nobody ends', () => {
  const HALF_A_DAY = 12 * 60;
  const entry = async () => (await service.from('timesheets').select().single().throwOnError()).data!;

  let offTime: { off_time: string; explanation: string };
  beforeEach(() => {
    offTime = { off_time: at(-HALF_A_DAY - 10), explanation: 'Checked out via shift reminder' };
  });

  /** Maya worked until twelve hours ago and never checked out. */
  async function forget() {
    await addShift('late', -HALF_A_DAY - 480, -HALF_A_DAY + 1);
    await clock(as.maya, 'in', 'late', -HALF_A_DAY - 480);
    await watch();
    expect(await entry()).toMatchObject({ status: 'In Progress' });
    await service
      .from('shifts')
      .update({ shift_end_date: at(-HALF_A_DAY - 1) })
      .eq('bubble_id', 'late')
      .throwOnError();
    await watch();
    const hours = await entry();
    expect(hours).toMatchObject({ status: 'Pending', time_end: null });
    return hours.id as string;
  }
  const close = (p_clock_out_time: string) =>
    as.maya.rpc('shift_nudge_close', { p_shift_bubble_id: 'late', p_clock_out_time }).throwOnError();
  const reject = (ts_id: string) =>
    as.sofia.rpc('timesheet_reject', { ts_id, reason: 'When did you leave?' }).throwOnError();

  test.each<[string, (id: string) => Promise<unknown>]>([
    [
      'by the reminder',
      async (ts_id) => {
        await close(offTime.off_time);
        await as.maya.rpc('timesheet_enter_off_time', { ts_id, ...offTime }).throwOnError();
      },
    ],
    [
      'after a check-out that got only half through',
      async (ts_id) => {
        await close(at(-HALF_A_DAY - 30));
        await close(offTime.off_time);
        await as.maya.rpc('timesheet_enter_off_time', { ts_id, ...offTime }).throwOnError();
      },
    ],
    [
      'by the reminder, when a reviewer has asked for it',
      async (ts_id) => {
        await reject(ts_id);
        await close(offTime.off_time);
        await as.maya.rpc('timesheet_enter_off_time', { ts_id, ...offTime }).throwOnError();
      },
    ],
    [
      'as a correction, when a reviewer has asked for it',
      async (ts_id) => {
        await reject(ts_id);
        const times = { new_start: (await entry()).time_start, new_end: offTime.off_time };
        await as.maya.rpc('timesheet_edit_times', { ts_id, ...times }).throwOnError();
        await as.maya.rpc('timesheet_resubmit', { ts_id, response: '' }).throwOnError();
      },
    ],
  ])('are in the review the next day, and paid once their owner gives the end %s', async (_, giveEnd) => {
    const timesheet_id = await forget();
    await addShift('next', 0, 480);
    await expect(clock(as.maya, 'in', 'next', 0)).rejects.toThrow('Another shift is still open');
    await giveEnd(timesheet_id);
    await clock(as.maya, 'in', 'next', 0);
    await call(as.sofia, 'timesheet-approve', { timesheet_id });
    const { data } = await service.from('timesheets').select().eq('id', timesheet_id).single();
    expect(data).toMatchObject({ status: 'Approved', time_interval: 470 * 60 });
  });

  test('wait for twelve hours after their owner last worked on', async () => {
    await addShift('long', -HALF_A_DAY - 480, -HALF_A_DAY - 60);
    await clock(as.maya, 'in', 'long', -HALF_A_DAY - 480);
    await as.maya.rpc('shift_extend_tx', { p_shift_bubble_id: 'long', p_lat: 40, p_lng: -74 }).throwOnError();
    await watch();
    expect(await entry()).toMatchObject({ status: 'In Progress' });
  });

  test('and were rejected aren’t paid beside others that were entered since', async () => {
    const ts_id = await forget();
    await reject(ts_id);
    const other = { status: 'Approved', time_end: at(-HALF_A_DAY - 60) };
    await addHours('admin', -HALF_A_DAY - 120, other);
    const { error } = await as.maya.rpc('timesheet_enter_off_time', { ts_id, ...offTime });
    expect(error?.message).toMatch('This time overlaps another timesheet: admin, ');
  });

  test('come back with a check-out that was late to arrive, though a reviewer has asked for it', async () => {
    await reject(await forget());
    await clock(as.maya, 'out', 'late', -HALF_A_DAY - 10);
    expect(await entry()).toMatchObject({ status: 'Pending', time_interval: 470 * 60 });
  });

  test('get their end from a reviewer, and their owner hears which', async () => {
    const timesheet_id = await forget();
    const field_changes = { time_end: offTime.off_time };
    await call(as.sofia, 'timesheet-review-edit', { timesheet_id, field_changes });
    expect(await lastNotice()).toMatch(/^A reviewer has stopped your clock\. .+ Shift, .+–\d\d:\d\d E[DS]T$/);
    expect(await readShift('late')).toMatchObject({ status: 'Completed' });
  });

  test.each([
    ['admin', 'Submitted', 'their owner hears of it'],
    ['shift', 'Pending', 'their owner hears of it'],
    ['admin', 'Submitted', 'whoever gives the end at once needn’t be asked'],
  ] as const)(
    'of an %s clock without a shift are handed in after a day as %s: %s',
    async (type, status, told) => {
      await addHours(type, -24 * 60 + 5);
      const { id } = await entry();
      await watch();
      expect(await entry()).toMatchObject({ status: 'In Progress' });
      await service
        .from('timesheets')
        .update({ time_start: at(-24 * 60 - 5) })
        .eq('id', id)
        .throwOnError();
      await watch();
      expect(await entry()).toMatchObject({ status, time_end: null });
      const isAsked = told === 'their owner hears of it';
      if (!isAsked) await as.maya.rpc('timesheet_enter_off_time', { ts_id: id, ...offTime }).throwOnError();
      for (let minute = 0; minute < 2; minute++) await call(service, 'late-notices', {});
      const notices = as.maya.from('app_notifications').select('title').eq('data->>entryId', id);
      expect((await notices.throwOnError()).data).toEqual(isAsked ? [{ title: 'When Did You Finish?' }] : []);
    },
  );
});

describe('an end that a reviewer enters while she is at work, and clears again,', () => {
  const correct = async (time_end: string | null) => {
    const hours = service.from('timesheets').select('id').eq('source_shift', rowIds.her);
    const { data } = await hours.single().throwOnError();
    return call(as.sofia, 'timesheet-review-edit', { timesheet_id: data.id, field_changes: { time_end } });
  };
  beforeEach(async () => {
    await addShift('her', -60, 300);
    await clock(as.maya, 'in', 'her', -60);
    await correct(at(-20));
  });

  test.each([
    ['', 300],
    [' in overtime', -1],
  ])('checks her out and in again%s, and she is told of both', async (_, ends) => {
    await service
      .from('shifts')
      .update({ shift_end_date: at(ends) })
      .eq('bubble_id', 'her')
      .throwOnError();
    expect(await readShift('her')).toMatchObject({ status: 'Completed' });
    expect(await lastNotice()).toMatch(
      /^A reviewer has stopped your clock\. Still at work\? .+ Shift, .+–\d\d:\d\d E[DS]T$/,
    );
    await correct(at(-10));
    expect(await lastNotice()).toMatch(/^A reviewer has corrected your timesheet\./);
    await correct(null);
    expect(await lastNotice()).toMatch('You are checked in again');
    expect(await readShift('her')).toMatchObject({ status: 'In Progress', clock_out: null });

    // From now on Maya's own check-out counts. It stays even if a reviewer clears the end of her hours.
    await clock(as.maya, 'out', 'her', -5);
    expect(await hoursOf(MAYA)).toEqual([[-60, -5]]);
    const shift = await readShift('her');
    await correct(null);
    expect(await readShift('her')).toEqual(shift);
  });

  test('can keep the server from taking her over to her next shift, and nobody else', async () => {
    const next = (person: string) => addShift(`${person} next`, -20, 300, { provider: person });
    await correct(null);
    await service
      .from('shifts')
      .update({ shift_end_date: at(-20) })
      .eq('bubble_id', 'her')
      .throwOnError();
    await next(MAYA);
    expect(await watch()).toMatchObject({ rollovers: 1 });
    await reset(`${MAYA} next`);
    await correct(null);

    await addShift('his', -60, -20, { provider: OWEN, clock_in: at(-60), status: 'In Progress' });
    await next(OWEN);
    expect(await watch()).toMatchObject({ rollovers: 1 });
    expect(await readShift(`${OWEN} next`)).toMatchObject({ status: 'In Progress' });
  });

  test('stays once she works elsewhere', async () => {
    await addShift('other', -15, 300);
    await clock(as.maya, 'in', 'other', -15);
    const shift = await readShift('her');
    await expect(correct(null)).rejects.toThrow('overlaps another timesheet');
    expect(await readShift('her')).toEqual(shift);
  });

  test.each<[string, () => PromiseLike<unknown>]>([
    [
      'the shift is long over',
      () =>
        service
          .from('shifts')
          .update({ shift_start_date: at(-300), shift_end_date: at(-181) })
          .eq('bubble_id', 'her'),
    ],
    [
      'it was called off',
      () => service.from('shifts').update({ status: 'Cancelled' }).eq('bubble_id', 'her'),
    ],
    [
      'she has handed these hours in again',
      async () => {
        const hours = service.from('timesheets').select('id').eq('source_shift', rowIds.her);
        const ts_id = (await hours.single().throwOnError()).data!.id;
        await as.sofia.rpc('timesheet_reject', { ts_id, reason: 'Wrong end' }).throwOnError();
        await as.maya.rpc('timesheet_resubmit', { ts_id, response: '' }).throwOnError();
      },
    ],
  ])('leaves her checked out once %s', async (_, happen) => {
    await happen();
    const shift = await readShift('her');
    await correct(null);
    expect(await readShift('her')).toEqual(shift);
  });
});

test('hours that begin a few minutes ahead don’t run beside a shift', async () => {
  await addShift('her', -60, 300);
  const { data: me } = await service.from('users').select().eq('bubble_user_id', MAYA).single();
  const begin = (ends: number | null) =>
    as.sofia.rpc('timesheet_create_for_user', {
      p_contractor_user_id: me.id,
      p_type: 'shift',
      p_task: 'Shift',
      p_time_start: at(5),
      p_time_end: ends && at(ends),
      p_set_in_progress: ends === null,
    });
  await clock(as.maya, 'in', 'her', -60);
  for (const ends of [null, 10]) {
    expect((await begin(ends)).error?.message).toMatch('overlaps another timesheet');
  }
  await reset('her');
  await begin(null).throwOnError();
  await clock(as.maya, 'in', 'her', -50);
  expect(await hoursOf(MAYA)).toEqual([[-50, 'now']]);
});

test('whoever works on after a long shift is paid for that once', async () => {
  await addShift('her', -740, -20, { clock_in: at(-740), status: 'In Progress' });
  const { data: entry } = await addHours('shift', -740, { source_shift: rowIds.her }).select('id').single();
  const { data: me } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  const hours = { p_type: 'shift', p_task: 'Shift', p_time_start: at(-15), p_time_end: at(-3) };
  const enterOvertime = () =>
    as.sofia.rpc('timesheet_create_for_user', { p_contractor_user_id: me!.id, ...hours });
  const correct = (time_end: string | null) =>
    call(as.sofia, 'timesheet-review-edit', { timesheet_id: entry!.id, field_changes: { time_end } });
  expect((await enterOvertime()).error?.message).toMatch(
    /overlaps another timesheet: shift, .+–now\. If it is over, its owner or a reviewer has to end it first\.$/,
  );
  await correct(at(-20));
  await enterOvertime().throwOnError();
  await expect(correct(null)).rejects.toThrow('Only one of them can count.');
});

test('no clock of a long shift starts over hours that are entered already', async () => {
  await addShift('her', -800, 60);
  await addHours('admin', -50, { time_end: at(-20), status: 'Submitted' });
  const { data: me } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  const begun = { p_type: 'shift', p_task: 'Shift', p_time_start: at(-780), p_set_in_progress: true };
  const { error } = await as.sofia.rpc('timesheet_create_for_user', {
    ...begun,
    p_contractor_user_id: me!.id,
    p_source_shift: rowIds.her,
  });
  expect(error?.message).toMatch(/^This time overlaps another timesheet: .+ Only one of them can count\.$/);
});

test('whoever is at work isn’t told to end that for hours that began before', async () => {
  await addHours('shift', -60);
  const { data: me } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  const hours = { p_type: 'admin', p_task: 'Restock', p_time_start: at(-120), p_time_end: at(-55) };
  const { error } = await as.sofia.rpc('timesheet_create_for_user', {
    p_contractor_user_id: me!.id,
    ...hours,
  });
  expect(error?.message).toMatch(/–now\. Only one of them can count\.$/);
});

test('a forgotten office clock doesn’t end after work that followed', async () => {
  const { data: entry } = await addHours('admin', -780, { task: 'Restock' }).select('id').single();
  await addHours('shift', -50, { time_end: at(-20), status: 'Pending' });
  const end = { time_end: at(0), status: 'Submitted' };
  const { error } = await as.maya.from('timesheets').update(end).eq('id', entry!.id);
  expect(error?.message).toMatch(/^This clock has stopped\./);
});

test('an office clock that a check-in has stopped ends when its owner says, not when they press the button', async () => {
  const { data: entry } = await addHours('admin', -16 * 60, { task: 'Restock' })
    .select('id')
    .single();
  await addShift('her', -60, 300);
  await enter('her', -60);
  const end = { time_end: at(0), status: 'Submitted' };
  const { error } = await as.maya.from('timesheets').update(end).eq('id', entry!.id);
  expect(error?.message).toMatch(/^This clock has stopped\. .+ enter when you finished\.$/);
});

test('the check-in of somebody who was deactivated since can be reset, and their hours entered', async () => {
  await addShift('his', -60, 300, { provider: MILO });
  await enter('his', -30);
  const disable = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('bubble_user_id', MILO).throwOnError();
  await disable(true);
  await call(as.sofia, 'shift-undo-check-in', { shift_id: 'his' });
  await enter('his', -60, -40);
  await disable(false);
  const hours = service.from('timesheets').select('status').order('created_at').throwOnError();
  expect((await hours).data).toEqual([{ status: 'Discarded' }, { status: 'Pending' }]);
});

test('a check-out that waited on the phone is no later when the office has moved the check-in past it', async () => {
  await addShift('her', -60, 300);
  await clock(as.maya, 'in', 'her', -60);
  const { data: hours } = await service.from('timesheets').select('id').single().throwOnError();
  const field_changes = { time_start: at(-10) };
  await call(as.sofia, 'timesheet-review-edit', { timesheet_id: hours.id, field_changes });
  await clock(as.maya, 'out', 'her', -20);
  expect(await hoursOf(MAYA)).toEqual([[-10, -10]]);
});

describe('the question whether somebody is on site ends with its check-in', () => {
  const UNDO = 'shift-undo-check-in';
  let seen: { seen_provider: string; seen_clock_in: string };
  beforeEach(async () => {
    await addShift('day', -240, -5, { provider: GRACE });
    await addShift('night', -5, 300, { provider: GRACE });
    await clock(as.grace, 'in', 'day', -240);
    await watch();
    seen = { seen_provider: GRACE, seen_clock_in: (await readShift('night')).clock_in };
  });
  const answer = async (action: string) =>
    call(as.grace, 'confirm-shift-rollover', {
      action,
      rolloverId: (await question()).id,
      lat: 40,
      lng: -74,
    });
  const reset = () => call(as.sofia, UNDO, { shift_id: 'night', ...seen });
  const hours = async () => {
    const entries = service
      .from('timesheets')
      .select('id, notes, questions')
      .eq('source_shift', rowIds.night);
    return (await entries.order('created_at').limit(1).single().throwOnError()).data;
  };

  test('and waits again once a reviewer’s mistaken end is cleared', async () => {
    const { id: timesheet_id } = await hours();
    for (const time_end of [at(0), null]) {
      await call(as.sofia, 'timesheet-review-edit', { timesheet_id, field_changes: { time_end } });
    }
    await answer('reject');
    expect(await question()).toMatchObject({ status: 'rejected' });
    expect(await readShift('night')).toMatchObject({ status: 'Assigned', clock_in: null });
  });

  test.each<[string, () => Promise<unknown>, string, notes?: RegExp, questions?: string[]]>([
    ['was taken back', reset, 'Your check-in was undone. If you are there, check in.'],
    [
      'was taken back, and somebody else has the shift',
      async () => {
        await reset();
        const p_changes = { provider: MAYA };
        const { data } = await as.sofia.rpc('rpc_shift_update_with_audit', {
          p_id: rowIds.night,
          p_changes,
        });
        expect(data).toMatchObject({ ok: true });
        // Maya's check-in has the very time that Grace's had.
        await enter('night', -5);
      },
      'This shift is no longer yours.',
    ],
    [
      'was taken back, and she has checked in herself',
      async () => {
        await reset();
        await clock(as.grace, 'in', 'night', -2);
      },
      'You have since checked in to this shift again.',
    ],
    [
      'is over',
      () => clock(as.grace, 'out', 'night', -1),
      'The hours for this shift are already entered.',
      /^\[Recorded offline[^\]]+\]$/,
    ],
    [
      'was ended by a reviewer, who asks whether she was there',
      async () => {
        const { id: timesheet_id } = await hours();
        const field_changes = { time_end: at(0), notes: 'Gate 4' };
        const correct = () => call(as.sofia, 'timesheet-review-edit', { timesheet_id, field_changes });
        await correct();
        // A phone that got no answer sends its request again.
        expect(await correct()).toMatchObject({ noop: true });
      },
      'The hours for this shift are already entered. If you weren’t there, tell your scheduler.',
      /^Gate 4$/,
      ['This shift started automatically. Ask whether they worked it.'],
    ],
  ])('which %s', async (_, end, what, notes = /^$/, questions = []) => {
    await end();
    expect((await hours()).notes ?? '').toMatch(notes);
    expect((await hours()).questions).toEqual(questions);
    expect(await question()).toMatchObject({ status: 'cancelled' });
    const after = await readShift('night');
    for (const action of ['confirm', 'reject']) await expect(answer(action)).rejects.toThrow(what);
    // A reviewer can't undo another check-in than the one that their screen showed.
    if (after.clock_in) await expect(reset()).rejects.toThrow(/has since changed|in review/);
    expect(await readShift('night')).toEqual(after);
  });
});

test.each<[shift: string, undo: (shift_id: string) => Promise<unknown>, isTold: boolean]>([
  ['reset while it goes on', reset, true],
  [
    'reset once it is over',
    async (shift_id) => {
      const over = { shift_end_date: at(-1) };
      await service.from('shifts').update(over).eq('bubble_id', shift_id).throwOnError();
      await reset(shift_id);
    },
    true,
  ],
  ['undone by herself', (shift_id) => call(as.maya, 'shift-undo-check-in', { shift_id }), false],
  [
    'reset to enter other hours',
    async (shift_id) => {
      await reset(shift_id);
      await enter(shift_id, -50);
    },
    false,
  ],
  [
    'reset and given to somebody else',
    async (shift_id) => {
      await reset(shift_id);
      const change = { p_id: rowIds[shift_id], p_changes: { provider: OWEN } };
      expect((await as.sofia.rpc('rpc_shift_update_with_audit', change)).data).toMatchObject({ ok: true });
    },
    false,
  ],
])('whoever is at work hears that the office took their check-in back: %s', async (shift, undo, isTold) => {
  await addShift(shift, -60, 300);
  await clock(as.maya, 'in', shift, -40);
  await undo(shift);
  // A phone that got no answer sends its request again.
  if (isTold) await reset(shift);
  for (let minute = 0; minute < 3; minute++) await call(service, 'late-notices', {});
  const notices = as.maya.from('app_notifications').select('body, data').eq('title', 'Check-in reset');
  const { data } = await notices.eq('data->>shiftId', shift).throwOnError();
  const body = expect.stringMatching(/^\w{3}, .+: the office undid your check-in\. If you are at work/);
  expect(data).toEqual(isTold ? [{ body, data: { type: 'shift', shiftId: shift } }] : []);
});

test.each<[string, happen: (ts_id: string) => Promise<unknown>, isTold: boolean]>([
  ['goes on', async () => {}, true],
  [
    'has ended before she could hear of it',
    async (ts_id) => {
      const told = { ts_id, off_time: at(-1), explanation: '' };
      await as.maya.rpc('timesheet_enter_off_time', told).throwOnError();
    },
    false,
  ],
  [
    'was taken over by her check-in',
    async () => {
      await addShift('her', -30, 300);
      await clock(as.maya, 'in', 'her', 0);
    },
    false,
  ],
  [
    'was taken over by a check-in that she took back',
    async () => {
      await addShift('her', -30, 300);
      await call(service, 'late-notices', {});
      await clock(as.maya, 'in', 'her', 0);
      await call(service, 'late-notices', {});
      await call(as.maya, 'shift-undo-check-in', { shift_id: 'her' });
    },
    true,
  ],
])(
  'its owner hears of a clock that a reviewer has started only while it runs on: it %s',
  async (_, happen, isTold) => {
    const { data: me } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
    const begun = { p_type: 'shift', p_task: 'Shift', p_time_start: at(-20), p_set_in_progress: true };
    const { data: entry } = await as.sofia
      .rpc('timesheet_create_for_user', { p_contractor_user_id: me!.id, ...begun })
      .throwOnError();
    await happen(entry.id);
    for (let minute = 0; minute < 3; minute++) await call(service, 'late-notices', {});
    const notices = as.maya.from('app_notifications').select('body').eq('data->>entryId', entry.id);
    const { data } = await notices.throwOnError();
    const body = 'A reviewer has started your clock. It runs until you end it.';
    expect(data).toEqual(isTold ? [{ body }] : []);
  },
);

test.each<[string, isSameEvent: boolean, (number | string)[][]]>([
  ['the same event go on with a check-in', true, [[-105, 'now']]],
  [
    'another event end with it',
    false,
    [
      [-105, 0],
      [0, 'now'],
    ],
  ],
])('hours that a reviewer has started at %s', async (_, isSameEvent, paid) => {
  const [event, other] = await twoEvents();
  await addHours('shift', -105, { linked_event: isSameEvent ? event : other });
  await addShift('her', 0, 300, { event });
  await clock(as.maya, 'in', 'her', 0);
  expect(await hoursOf(MAYA)).toEqual(paid);
});

test('of a check-in that is undone nothing stays on the hours it took over, but a reviewer’s correction does', async () => {
  await addShift('her', -90, 300);
  const { data: entry } = await addHours('shift', -120).select('id').single();
  await clock(as.maya, 'in', 'her', -60);
  const field_changes = { time_start: at(-180) };
  await call(as.sofia, 'timesheet-review-edit', { timesheet_id: entry!.id, field_changes });
  await call(as.maya, 'shift-undo-check-in', { shift_id: 'her' });
  expect(await hoursOf(MAYA)).toEqual([[-180, 'now']]);
  const { data } = await service.from('timesheets').select('flags').single().throwOnError();
  expect(data.flags).toEqual([]);

  const { data: me } = await as.maya.auth.getUser();
  const { error } = await as.maya
    .from('timesheets')
    .insert({ type: 'admin', task: 'Restock', status: 'In Progress', contractor: me.user!.id });
  expect(error?.message).toMatch(
    /^A reviewer started a clock for you: shift, .*–now\. End it in My Timesheets/,
  );
});

describe('on a call', () => {
  const theirs: Record<string, string> = { assigned_unit: 'shared' };
  beforeAll(async () => {
    const { data } = await service.from('events').select('bubble_id').limit(1).single().throwOnError();
    theirs.event = data.bubble_id;
    const unit = { bubble_id: 'shared', event_id: theirs.event, unit_id_searchable: 'CART 9' };
    await service.from('cad_units').insert(unit).throwOnError();
  });
  const send = async (begun: number) => {
    const call = { id: randomUUID(), event_id: theirs.event, call_type: 'HEAT', created_at: at(begun) };
    await service.from('cad_incidents').insert(call).throwOnError();
    const onCall = { status: 'On Scene', active_incident_id: call.id };
    const units = service.from('cad_units').update(onCall).eq('bubble_id', 'shared');
    const { data } = await units.select('id').single().throwOnError();
    const sent = { logged_at: at(begun) };
    await service.from('cad_unit_history_log').update(sent).eq('unit_id', data!.id).throwOnError();
  };

  test('whoever forgot to check out of the last shift works on', async () => {
    await addShift('first', -300, -60, theirs);
    await addShift('next', -1, 300, theirs);
    await clock(as.maya, 'in', 'first', -300);
    await send(-1);
    const workOn = { p_shift_bubble_id: 'first', p_lat: 40, p_lng: -74 };
    await as.maya.rpc('shift_extend_tx', workOn).throwOnError();

    // The next crew is on the unit, and she hasn't answered for hours. So the unit's call is theirs.
    await addShift('relief', -1, 300, { ...theirs, provider: OWEN });
    await clock(as.owen, 'in', 'relief', -1);
    const forgotten = { last_extended_at: null, last_nudged_at: at(-200) };
    await service.from('shifts').update(forgotten).eq('bubble_id', 'first').throwOnError();
    const { error } = await as.maya.rpc('shift_extend_tx', workOn);
    expect(error?.message).toMatch(/^Your shift on .* is still open\. First tap "Check Out"/);
  });

  test('whoever forgot to check out is asked although the next crew is on one', async () => {
    await addShift('early', -300, -60, theirs);
    await clock(as.maya, 'in', 'early', -300);
    const isAsked = async () => (await watch()).nudged === 1;
    await send(-50);
    expect(await isAsked()).toBe(false);
    await addShift('late', -60, 300, { ...theirs, provider: OWEN });
    await clock(as.owen, 'in', 'late', -60);
    await send(-70);
    expect(await isAsked()).toBe(false);
    await send(-50);
    expect(await isAsked()).toBe(true);
  });

  test.each([
    ['elsewhere waits for half its time at most', 'tent', -30],
    ['with the same unit begins at once', 'shared', -90],
  ])('the next shift %s', async (_, assigned_unit, begins) => {
    await addShift('first', -300, -90, theirs);
    await clock(as.maya, 'in', 'first', -300);
    await addShift('next', -90, 30, { ...theirs, assigned_unit });
    await send(-100);
    expect(await watch()).toMatchObject({ rollovers: 1 });
    expect(await hoursOf(MAYA)).toEqual([
      [-300, begins],
      [begins, 'now'],
    ]);
  });
});

test('of the hours that an older service kept for a shift, the newest are its own', async () => {
  await addShift('her', -120, 300, { clock_in: at(-60), status: 'In Progress' });
  await addHours('shift', -120, { source_shift: 'her', time_end: at(-100), status: 'Approved' });
  await addHours('shift', -60, { source_shift: 'her' });
  await clock(as.maya, 'out', 'her', -20);
  expect(await hoursOf(MAYA)).toEqual([
    [-120, -100],
    [-60, -20],
  ]);
});

describe('what the app and the server functions go by holds here too', () => {
  const isTaken = (request: PromiseLike<unknown>) =>
    Promise.resolve(request).then(
      () => true,
      () => false,
    );

  test.each([
    ...[...NOT_ON, 'Completed'].map((status) => [status, true] as const),
    ...['Open', 'Assigned', 'Confirmed', 'In Progress'].map((status) => [status, false] as const),
  ])('beside a clock that was left running on a shift that is "%s"', async (status, mayWork) => {
    await addShift('left', -300, -60, { clock_in: at(-300), status });
    await addShift('her', -60, 300);
    expect(await isTaken(clock(as.maya, 'in', 'her', -60))).toBe(mayWork);
  });

  test.each<[string, number, (minutes: number) => Promise<boolean>]>([
    [
      'whoever may check in is on the crew of their unit',
      EARLY_CHECKIN_CEILING_MS,
      async (minutes) => {
        const { data } = await service.from('events').select('bubble_id').limit(1).single().throwOnError();
        const [unit, event] = [randomUUID(), data.bubble_id];
        const units = service.from('cad_units');
        await units.insert({ bubble_id: unit, event_id: event, unit_id_searchable: unit }).throwOnError();
        await addShift('her', minutes, 300, { event, assigned_unit: unit });
        return (await units.select('crew_1').eq('bubble_id', unit).single()).data!.crew_1 === MAYA;
      },
    ],
    [
      'a shift can be delayed so long while its crew is there early',
      EARLY_CHECKIN_CEILING_MS,
      async (minutes) => {
        await addShift('her', 30, 300, { clock_in: at(-10), status: 'In Progress' });
        const p_changes = { shift_start_date: at(30 + minutes) };
        const change = { p_id: rowIds.her, p_changes };
        return (await as.sofia.rpc('rpc_shift_update_with_audit', change).throwOnError()).data.ok;
      },
    ],
    [
      'hours can begin so long after the end of their shift',
      SHIFT_ENGAGEMENT_GRACE_MS,
      async (minutes) => {
        await addShift('her', -minutes - 60, -minutes);
        return enter('her', 0).then(
          () => true,
          () => false,
        );
      },
    ],
    [
      'nobody explains that they left so early',
      EARLY_OUT_MS,
      async (minutes) => {
        await addShift('her', -120, minutes - 20);
        await clock(as.maya, 'in', 'her', -120);
        const end = { p_shift_bubble_id: 'her', p_clock_out_time: at(-20) };
        await as.maya.rpc('shift_nudge_close', end).throwOnError();
        const { data } = await service.from('timesheets').select('flags').single().throwOnError();
        return !data!.flags.includes('early_check_out');
      },
    ],
    [
      'hours that began so long ago can go on with a shift',
      LONGEST_WORK_MS,
      async (minutes) => {
        await addShift('her', -60, 300);
        await addHours('shift', -minutes);
        await clock(as.maya, 'in', 'her', -60);
        return (await hoursOf(MAYA)).length === 1;
      },
    ],
    [
      'office work that began so long ago ends with a check-in, or else its owner says when',
      LONGEST_WORK_MS,
      async (minutes) => {
        await addShift('her', 0, 300);
        await addHours('admin', -minutes);
        await clock(as.maya, 'in', 'her', 0);
        return (await hoursOf(MAYA))[0]![1] !== 'now';
      },
    ],
    [
      'a clock that was forgotten counts for so long',
      LONGEST_WORK_MS,
      async (minutes) => {
        await addHours('admin', -60 - minutes);
        const { data: me } = await service.from('users').select().eq('bubble_user_id', MAYA).single();
        const hours = { p_type: 'shift', p_task: 'Shift', p_time_start: at(-60), p_time_end: at(-50) };
        const entered = as.sofia.rpc('timesheet_create_for_user', { p_contractor_user_id: me.id, ...hours });
        return !(await isTaken(entered.throwOnError()));
      },
    ],
  ])('%s', async (_, limit, holds) => {
    expect(await holds(limit / MINUTE - 1)).toBe(true);
    await clear();
    expect(await holds(limit / MINUTE + 1)).toBe(false);
  });
});
