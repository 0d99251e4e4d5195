import type { SupabaseClient } from '@supabase/supabase-js';

import { HANA, MAYA } from '../../src/testing/people';
import { startTestBackend, type TestBackend } from '../testing';

const HERE = { latitude: 40.5, longitude: -74 };

let backend: TestBackend;
let service: SupabaseClient;
let sofia: SupabaseClient;
let maya: SupabaseClient;
let hana: SupabaseClient;
let chat: string;

beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  [sofia, maya, hana] = (await Promise.all(
    ['sofia', 'maya', 'hana'].map((name) => backend.signedIn(`${name}@sentrova.test`)),
  )) as [SupabaseClient, SupabaseClient, SupabaseClient];
  for (const table of ['shifts', 'shift_interest', 'availability_blocks', 'app_notifications']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
  const fair = { bubble_id: 'fair', event_name: 'Autumn Fair' };
  const { data: event } = await service.from('events').insert(fair).select('id').single().throwOnError();
  const unit = { bubble_id: 'cart', event_id: 'fair', unit_id_searchable: 'CART 1' };
  await service.from('cad_units').insert(unit).throwOnError();
  const { data } = await sofia
    .rpc('create_thread', {
      p_type: 'event',
      p_name: 'Crew',
      p_event_id: event.id,
      p_channel_type: 'all_staff',
    })
    .throwOnError();
  chat = data;
});
afterAll(() => backend.stop());

const now = Date.now();
const fromNow = (hours: number) => new Date(now + hours * 3_600_000).toISOString();
const rowIds: Record<string, string> = {};

/** Adds a draft in the same way as the schedulers' form. */
async function draft(bubble_id: string, begins: number, assigned_unit: string | null = null) {
  const times = { shift_start_date: fromNow(begins), shift_end_date: fromNow(begins + 8) };
  const row = { bubble_id, event: 'fair', type: 'EMT', status: 'Unpublished', assigned_unit, ...times };
  await sofia.from('shifts').insert(row).throwOnError();
  const { data } = await service.from('shifts').select('id').eq('bubble_id', bubble_id).single();
  rowIds[bubble_id] = data!.id;
}

async function call(who: SupabaseClient, name: string, body: object) {
  const { data, error } = await who.functions.invoke(name, { body });
  if (error) throw new Error(await error.context.text());
  return data;
}
const publish = (...shift_bubble_ids: string[]) => call(sofia, 'shift-publish', { shift_bubble_ids });
const unpublish = (...shift_bubble_ids: string[]) => call(sofia, 'shift-unpublish', { shift_bubble_ids });
const act = (who: SupabaseClient, name: string, shift_id = 'gate') =>
  call(who, `shift-${name}`, { shift_id, early_check_in_reason: 'Set-up', ...HERE });

const tell = async (answer: { ok: boolean; notifications: object[] }) => {
  expect(answer).toMatchObject({ ok: true });
  for (const notice of answer.notifications) await call(sofia, 'send_app_notification', notice);
};
const change = async (shift: string, p_changes: object) =>
  tell(
    (await sofia.rpc('rpc_shift_update_with_audit', { p_id: rowIds[shift], p_changes }).throwOnError()).data,
  );
const remove = async (shift: string) =>
  tell((await sofia.rpc('rpc_shift_delete_with_audit', { p_id: rowIds[shift] }).throwOnError()).data);

const bid = (who: SupabaseClient, ...shifts: string[]) =>
  who.rpc('express_interest_group', { p_shift_ids: shifts.map((shift) => rowIds[shift]) }).throwOnError();
const offer = (trade_requested: boolean) =>
  maya.from('shifts').update({ trade_requested }).eq('bubble_id', 'gate').throwOnError();
const askToCover = (bubble_id: string) =>
  hana
    .from('shift_trade_requests')
    .insert({ bubble_id, shift: 'gate', requesting_provider: HANA, request_type: 'coverage' })
    .throwOnError();
const approve = async (p_request_bubble_id: string) =>
  tell((await sofia.rpc('approve_shift_trade_request_tx', { p_request_bubble_id }).throwOnError()).data);

interface Response {
  shift_bubble_id: string;
  shift_status: string;
  admin_outcome: string | null;
}

/** What has become of each of the bidder's answers, as their phone shows it. */
async function bidsOf(who: SupabaseClient) {
  const { data } = await who.rpc('my_shift_responses').throwOnError();
  return Object.fromEntries(
    (data as Response[]).map(({ shift_bubble_id, shift_status, admin_outcome }) => [
      shift_bubble_id,
      shift_status === 'canceled' ? shift_status : (admin_outcome ?? shift_status),
    ]),
  );
}

const known: Record<string, number> = {};
/** The rows of this kind that are new since the last call. */
function fresh<Row>(kind: string, rows: Row[]): Row[] {
  const before = known[kind] ?? 0;
  known[kind] = rows.length;
  return rows.slice(before);
}

async function noticesOf(name: string, who: SupabaseClient) {
  const { data } = await who.from('app_notifications').select('title').order('created_at').throwOnError();
  return fresh(name, data).map(({ title }) => title as string);
}

/** The shift "gate" with all that depends on it. */
async function look() {
  const { data: shift } = await service.from('shifts').select().eq('bubble_id', 'gate').single();
  const { data: hours } = await service.from('timesheets').select('status').eq('source_shift', shift.id);
  const { data: unit } = await service
    .from('cad_units')
    .select('crew_names')
    .eq('bubble_id', 'cart')
    .single();
  const { data: requests } = await service.from('shift_trade_requests').select('status').eq('shift', 'gate');
  const { data: members } = await service
    .from('thread_members')
    .select('user:chat_users!inner(full_name)')
    .eq('thread_id', chat)
    .neq('role', 'owner')
    .neq('role', 'admin');
  const { data: history } = await service
    .from('activity_events')
    .select('action')
    .eq('entity_id', 'gate')
    .order('occurred_at');
  return {
    status: shift.status as string,
    said: ['confirmation', 'enroute', 'enroute_eta', 'trade_requested'].filter((column) => shift[column]),
    hours: hours!.map(({ status }) => status as string),
    crew: unit!.crew_names as string | null,
    chat: (members as unknown as { user: { full_name: string } }[]).map(({ user }) => user.full_name),
    mayasBids: await bidsOf(maya),
    hanasBids: await bidsOf(hana),
    requests: requests!.map(({ status }) => status as string),
    mayaHears: await noticesOf('maya', maya),
    hanaHears: await noticesOf('hana', hana),
    history: fresh('history', history!).map(({ action }) => action as string),
  };
}
type Now = Awaited<ReturnType<typeof look>>;

const WITHOUT = { said: [], hours: [], crew: null, chat: [], requests: [] };
const MAYAS = { status: 'Assigned', crew: 'Maya Torres', chat: ['Maya Torres'] };
const SHE_WINS = { gate: 'approved', tent: 'auto_rejected_for_conflict' };
const BECOMES_HERS = {
  ...MAYAS,
  mayasBids: SHE_WINS,
  hanasBids: { gate: 'filled', tent: 'pending' },
  mayaHears: ['You have a new shift'],
  hanaHears: ['Not selected'],
};
const ALL_WAIT = { gate: 'pending', tent: 'pending' };

/**
 * Each change of the shift, and what is different after it. Unless the entry says so, nobody hears anything and the history
 * has no new line.
 */
const LIFE: [change: string, make: () => PromiseLike<unknown>, becomes: Partial<Now>][] = [
  [
    'it is made',
    async () => {
      await draft('gate', 1, 'cart');
      await draft('tent', 3);
    },
    { status: 'Unpublished', ...WITHOUT, mayasBids: {}, hanasBids: {}, history: ['shift.create'] },
  ],
  ['it is published', () => publish('gate', 'tent'), { status: 'Open', history: ['published'] }],
  [
    'two ask for it, and for another one at that time',
    () => Promise.all([bid(maya, 'gate', 'tent'), bid(hana, 'gate', 'tent')]),
    { mayasBids: ALL_WAIT, hanasBids: ALL_WAIT, history: ['bid_placed', 'bid_placed'] },
  ],
  [
    'Maya is meant to have it, in a draft',
    () => change('gate', { provider: MAYA, status: 'Unpublished' }),
    { status: 'Unpublished', history: ['unpublished', 'shift.update'] },
  ],
  [
    'it is published as hers',
    () => publish('gate'),
    {
      ...BECOMES_HERS,
      history: ['bid_selected', 'published', 'bid_lost_filled'],
    },
  ],
  [
    'she confirms',
    () => act(maya, 'confirm'),
    { status: 'Confirmed', said: ['confirmation'], history: ['confirmed'] },
  ],
  [
    'she sets off',
    () => call(maya, 'shift-en-route', { shift_id: 'gate', eta: fromNow(1) }),
    { said: ['confirmation', 'enroute', 'enroute_eta'], history: ['en_route'] },
  ],
  [
    'it begins later',
    () => change('gate', { shift_start_date: fromNow(1.5), status: 'Confirmed' }),
    {
      status: 'Assigned',
      said: [],
      mayaHears: ['Your shift has new times'],
      history: ['bid_shift_rescheduled', 'shift.update'],
    },
  ],
  [
    'it is a draft again',
    () => unpublish('gate'),
    {
      status: 'Unpublished',
      crew: null,
      chat: [],
      mayasBids: ALL_WAIT,
      hanasBids: ALL_WAIT,
      mayaHears: ['Your shift was withdrawn'],
      history: ['unpublished'],
    },
  ],
  [
    'it is published again',
    () => publish('gate'),
    {
      ...BECOMES_HERS,
      history: ['bid_shift_rescheduled', 'bid_selected', 'published', 'bid_lost_filled'],
    },
  ],
  ['she offers it', () => offer(true), { said: ['trade_requested'] }],
  ['Hana would cover it', () => askToCover('first'), { requests: ['pending'], history: ['bid_placed'] }],
  ['Maya comes after all', () => offer(false), { said: [], requests: ['cancelled'] }],
  [
    'she offers it again, and Hana asks again',
    async () => {
      await offer(true);
      await askToCover('second');
    },
    { said: ['trade_requested'], requests: ['cancelled', 'pending'], history: ['bid_placed'] },
  ],
  [
    'Hana covers it',
    () => approve('second'),
    {
      said: [],
      crew: 'Hana Wells',
      chat: ['Hana Wells'],
      requests: ['cancelled', 'approved'],
      mayasBids: { tent: 'pending' },
      hanasBids: SHE_WINS,
      mayaHears: ['Your shift is covered'],
      hanaHears: ['You have a new shift'],
      history: ['approved', 'bid_selected'],
    },
  ],
  [
    'the office gives it back to Maya',
    () => change('gate', { provider: MAYA }),
    {
      ...MAYAS,
      mayasBids: { tent: 'auto_rejected_for_conflict' },
      hanasBids: { gate: 'declined_by_scheduler', tent: 'pending' },
      mayaHears: ['You have a new shift'],
      hanaHears: ['You are no longer on this shift'],
      history: ['shift.update'],
    },
  ],
  [
    'she checks in',
    () => act(maya, 'check-in'),
    { status: 'In Progress', hours: ['In Progress'], history: ['checked_in'] },
  ],
  [
    'somebody saves a form that they opened before',
    () => change('gate', { status: 'Assigned', shift_notes: 'Bring a coat' }),
    { history: ['shift.update'] },
  ],
  [
    'that was a mistake',
    () => act(maya, 'undo-check-in'),
    { status: 'Assigned', hours: ['Discarded'], history: ['check_in_undone'] },
  ],
  [
    'she checks in once more',
    () => act(maya, 'check-in'),
    { status: 'In Progress', hours: ['Discarded', 'In Progress'], history: ['checked_in'] },
  ],
  [
    'she checks out',
    () => act(maya, 'check-out'),
    { status: 'Completed', crew: null, hours: ['Discarded', 'Pending'], history: ['checked_out'] },
  ],
];

test('every change of a shift brings with it all that hangs on it', async () => {
  let before: Now | undefined;
  const quiet = { mayaHears: [], hanaHears: [], history: [] };
  for (const [change, make, becomes] of LIFE) {
    await make();
    const now = await look();
    expect({ change, ...now }).toEqual({ change, ...before, ...quiet, ...becomes });
    before = now;
  }
});

test('all phones hear of many shifts that change together as one change', async () => {
  const names = ['first', 'second', 'third'];
  const heard = async () => {
    const [offers, withdrawals] = await Promise.all([
      maya.from('offer_changes').select('shift_ids, has_open').order('changed_at').throwOnError(),
      maya.from('shift_withdrawals').select('shift_ids').order('withdrawn_at').throwOnError(),
    ]);
    return [...fresh('offers', offers.data), ...fresh('withdrawals', withdrawals.data)].map((row) => ({
      ...row,
      shift_ids: names.filter((name) => row.shift_ids.includes(rowIds[name])),
    }));
  };
  await heard();
  for (const [day, name] of names.entries()) await draft(name, 100 + 24 * day);
  expect(await heard()).toEqual([]);
  await publish(...names);
  expect(await heard()).toEqual([{ shift_ids: names, has_open: true }]);
  const assign = (name: string) =>
    sofia.rpc('rpc_shift_update_with_audit', { p_id: rowIds[name], p_changes: { provider: MAYA } });
  await assign('first').throwOnError();
  await assign('second').throwOnError();
  expect(await heard()).toEqual([
    { shift_ids: ['first'], has_open: false },
    { shift_ids: ['second'], has_open: false },
  ]);
  // Maya hasn't been notified yet that two of them are hers.
  await unpublish(...names);
  expect(await heard()).toEqual([{ shift_ids: names }]);
  await publish(...names);
  await heard();
  await service.from('shifts').delete().in('bubble_id', names).throwOnError();
  expect(await heard()).toEqual([{ shift_ids: names, has_open: false }]);
});

describe('a shift ends, and its person’s other bid stands again', () => {
  const cancel = () => change('side', { status: 'Cancelled' });
  it.each([
    ['as a draft that is called off', cancel, false],
    ['as a draft that is deleted', () => remove('side'), false],
    ['called off', cancel, true],
    ['deleted', () => remove('side'), true],
  ])('%s', async (_, end, isHers) => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    await service.from('shift_interest').delete().neq('shift_bubble_id', '').throwOnError();
    await noticesOf('maya', maya);
    await draft('side', 30);
    await draft('other', 32);
    await publish('side', 'other');
    await bid(maya, 'side', 'other');
    await change('side', { provider: MAYA, status: 'Unpublished' });
    if (isHers) await publish('side');
    await end();
    expect(await bidsOf(maya)).toEqual({ side: 'canceled', other: 'pending' });
    // While the shift is a draft, Maya doesn't learn that it was meant for her.
    expect(await noticesOf('maya', maya)).toEqual(
      isHers ? ['You have a new shift', 'Your shift was cancelled'] : ['A shift you bid on was cancelled'],
    );
  });
});

describe('a bid meets a change', () => {
  const move = (shift: string, begins: number) =>
    change(shift, { shift_start_date: fromNow(begins), shift_end_date: fromNow(begins + 8) });
  const give = async (shift: string, provider: string) => {
    await change(shift, { provider, status: 'Unpublished' });
    await publish(shift);
  };
  const choose = async (...people: string[]) => {
    const p_pool_shift_bubble_ids = ['wanted', 'alike'];
    for (const person of people) {
      await sofia
        .rpc('assign_shift_group_users_tx', { p_pool_shift_bubble_ids, p_user_bubble_ids: [person] })
        .throwOnError();
    }
  };
  const withdraw = () => maya.rpc('clear_shift_response', { p_shift_ids: [rowIds.wanted] }).throwOnError();
  const block = async (begins = 30) => {
    const { data: me } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
    const times = { starts_at: fromNow(begins), ends_at: fromNow(begins + 1) };
    const { data } = await maya
      .from('availability_blocks')
      .insert({ user_id: me!.id, source: 'manual', ...times })
      .select('id')
      .single()
      .throwOnError();
    return () => maya.rpc('clear_availability_block', { p_block_id: data.id }).throwOnError();
  };
  const unblock = async () => {
    const { data: blocks } = await maya.from('availability_blocks').select('id').throwOnError();
    for (const { id } of blocks)
      await maya.rpc('clear_availability_block', { p_block_id: id }).throwOnError();
  };
  const setRoles = (approved_roles: string[], primary_role: string) =>
    service.from('users').update({ approved_roles, primary_role }).eq('bubble_user_id', MAYA).throwOnError();

  const minutesPass = async () => {
    for (let minute = 0; minute < 2; minute++) await call(service, 'late-notices', {});
  };

  /** The notices that schedulers have got since the last call, word for word. */
  const news = async () => {
    await minutesPass();
    const { data } = await sofia
      .from('app_notifications')
      .select('title, body')
      .order('created_at')
      .throwOnError();
    return fresh('sofia', data).map(({ title, body }) => `${title}: ${body}`);
  };

  type BidCase = [
    change: string,
    make: () => Promise<unknown>,
    bids: object,
    maya: string[],
    sofia: string[],
  ];
  it.each<BidCase>([
    [
      'she lost it to a shift of hers, and it moves to another day',
      async () => {
        await give('own', MAYA);
        await move('wanted', 60);
      },
      { wanted: 'pending' },
      ['You have a new shift', 'A shift you bid on was rescheduled'],
      [],
    ],
    [
      'it moves to the time of a shift of hers',
      async () => {
        await move('own', 60);
        await give('own', MAYA);
        await move('wanted', 61);
      },
      { wanted: 'auto_rejected_for_conflict' },
      ['You have a new shift'],
      [],
    ],
    [
      'it needs a role that she doesn’t have, also after it was a draft',
      async () => {
        await change('wanted', { type: 'RN' });
        await change('wanted', { status: 'Unpublished' });
        expect(await bidsOf(maya)).toEqual({ wanted: 'withdrawn' });
        await change('wanted', { status: 'Open' });
      },
      { wanted: 'withdrawn' },
      ['A shift you bid on now needs a different role'],
      [],
    ],
    [
      'it becomes a draft, and is published for a role that she doesn’t have',
      async () => {
        await change('wanted', { status: 'Unpublished', type: 'RN' });
        expect(await bidsOf(maya)).toEqual({ wanted: 'pending' });
        await change('wanted', { status: 'Open' });
      },
      { wanted: 'withdrawn' },
      ['A shift you bid on now needs a different role'],
      [],
    ],
    [
      'somebody else gets it, and the one like it needs a role that she doesn’t have',
      async () => {
        await choose(HANA);
        await change('alike', { type: 'RN' });
      },
      { wanted: 'filled' },
      ['Not selected'],
      [],
    ],
    [
      'it needs another role by mistake, which nobody has told her yet',
      async () => {
        for (const type of ['RN', 'EMT']) {
          await sofia
            .rpc('rpc_shift_update_with_audit', { p_id: rowIds.wanted, p_changes: { type } })
            .throwOnError();
        }
      },
      { wanted: 'pending' },
      [],
      [],
    ],
    [
      'it needs another role by mistake, and moves, which nobody has told her yet',
      async () => {
        const times = { shift_start_date: fromNow(60), shift_end_date: fromNow(68) };
        for (const p_changes of [{ type: 'RN' }, { type: 'EMT', ...times }]) {
          await sofia.rpc('rpc_shift_update_with_audit', { p_id: rowIds.wanted, p_changes }).throwOnError();
        }
      },
      { wanted: 'pending' },
      ['A shift you bid on was rescheduled'],
      [],
    ],
    [
      'it needs another role, and she withdraws before anybody has told her',
      async () => {
        await sofia
          .rpc('rpc_shift_update_with_audit', { p_id: rowIds.wanted, p_changes: { type: 'RN' } })
          .throwOnError();
        await withdraw();
      },
      {},
      [],
      [],
    ],
    [
      'it moves while it is called off, and takes place after all',
      async () => {
        await change('wanted', { status: 'Cancelled' });
        await move('wanted', 60);
        await change('wanted', { status: 'Open' });
      },
      { wanted: 'pending' },
      ['A shift you bid on was cancelled', 'A shift you bid on was rescheduled'],
      [],
    ],
    [
      'she is meant for it in a draft, and withdraws',
      async () => {
        await change('wanted', { provider: MAYA, status: 'Unpublished' });
        expect((await withdraw()).data).toBe(1);
      },
      {},
      [],
      ['Maya Torres is unavailable'],
    ],
    [
      'she is meant for it in a draft, and blocks the time',
      async () => {
        await change('wanted', { provider: MAYA, status: 'Unpublished' });
        await block();
      },
      { wanted: 'withdrawn' },
      [],
      ['Maya Torres is unavailable'],
    ],
    [
      'she is meant for it in a draft, withdraws, and blocks the time once schedulers know',
      async () => {
        await change('wanted', { provider: MAYA, status: 'Unpublished' });
        await withdraw();
        await minutesPass();
        await block();
      },
      {},
      [],
      ['Maya Torres is unavailable'],
    ],
    ...['she refuses it', 'she blocks the time'].map((how, index): BidCase => [
      `she is meant for it in a draft, ${how}, and changes her mind at once`,
      async () => {
        await change('wanted', { provider: MAYA, status: 'Unpublished' });
        if (index === 0) {
          await maya.rpc('decline_shift_group', { p_shift_ids: [rowIds.wanted] }).throwOnError();
          await bid(maya, 'wanted');
        } else {
          await block();
          await unblock();
        }
      },
      { wanted: 'pending' },
      [],
      [],
    ]),
    ...(
      [
        ['removes the block', () => unblock()],
        ['takes her answer back', withdraw],
      ] as const
    ).map(([how, comeBack]): BidCase => [
      `she is meant for it in a draft, and ${how} once schedulers know that she can’t come`,
      async () => {
        await change('wanted', { provider: MAYA, status: 'Unpublished' });
        await maya.rpc('mark_unavailable_for_shifts', { p_shift_ids: [rowIds.wanted] }).throwOnError();
        await minutesPass();
        await comeBack();
      },
      {},
      [],
      ['Maya Torres is unavailable', 'Maya Torres is available again'],
    ]),
    [
      'the event goes to another venue',
      async () => {
        const { data: venue } = await service.from('venues').select('bubble_id').limit(1).single();
        const settings = { event_bubble_id: 'fair', patch: { venue: venue!.bubble_id } };
        await call(sofia, 'event-settings-update', settings);
        await call(sofia, 'event-settings-update', { ...settings, patch: { venue: null } });
      },
      { wanted: 'pending' },
      ['A shift you bid on has a new location'],
      [],
    ],
    [
      'it is hers, and by mistake she loses the role and is deactivated',
      async () => {
        await give('wanted', MAYA);
        for (const role of ['RN', 'EMT']) await setRoles([role], role);
        for (const disabled of [true, false]) {
          await service.from('users').update({ disabled }).eq('bubble_user_id', MAYA).throwOnError();
        }
      },
      { wanted: 'approved' },
      ['You have a new shift'],
      [],
    ],
    ...[false, true].map((isHersAgain): BidCase => [
      `it is hers, is withdrawn while she is deactivated, and she comes back${isHersAgain ? ' and has it again' : ''}`,
      async () => {
        await give('wanted', MAYA);
        const setDisabled = (disabled: boolean) =>
          service.from('users').update({ disabled }).eq('bubble_user_id', MAYA).throwOnError();
        await setDisabled(true);
        await unpublish('wanted');
        await minutesPass();
        await setDisabled(false);
        if (isHersAgain) await publish('wanted');
      },
      { wanted: isHersAgain ? 'approved' : 'pending' },
      ['You have a new shift', isHersAgain ? 'You have a new shift' : 'Your shift was withdrawn'],
      ['Maya Torres is unavailable', 'Maya Torres is available again'],
    ]),
    [
      'it is hers, and she loses the role',
      async () => {
        await give('wanted', MAYA);
        await setRoles(['RN'], 'RN');
        await minutesPass();
        await setRoles(['EMT'], 'EMT');
      },
      { wanted: 'approved' },
      ['You have a new shift'],
      ["Maya Torres can't work as EMT", 'Maya Torres is available again'],
    ],
    ...[true, false].map((hadIt): BidCase => [
      `it is hers, in a state that she ${hadIt ? 'loses' : 'never had'}`,
      async () => {
        const place = (venue: string | null) =>
          service.from('events').update({ state: 'NY', venue }).eq('bubble_id', 'fair').throwOnError();
        const setRegions = (...authorized_regions: string[]) =>
          service.from('users').update({ authorized_regions }).eq('bubble_user_id', MAYA).throwOnError();
        const hall = { bubble_id: 'hall', state: 'NJ' };
        await service.from('venues').upsert(hall, { onConflict: 'bubble_id' }).throwOnError();
        await place('hall');
        await setRegions('NY', ...(hadIt ? ['NJ'] : []));
        await give('wanted', MAYA);
        await setRegions('CT');
        await minutesPass();
        await setRegions('NY', 'NJ');
        await minutesPass();
        await place(null);
      },
      { wanted: 'approved' },
      ['You have a new shift'],
      hadIt
        ? ["Maya Torres isn't authorized in New Jersey", 'Maya Torres is authorized in New Jersey again']
        : [],
    ]),
    [
      'she loses the role, which a draft doesn’t tell her, and gets it back',
      async () => {
        await setRoles(['RN'], 'RN');
        expect(await bidsOf(maya)).toEqual({ wanted: 'withdrawn' });
        await change('wanted', { status: 'Unpublished', type: 'RN' });
        expect(await bidsOf(maya)).toEqual({ wanted: 'withdrawn' });
        await change('wanted', { status: 'Open', type: 'EMT' });
        await setRoles(['EMT'], 'EMT');
      },
      { wanted: 'pending' },
      [],
      [],
    ],
    [
      'it is hers, and she blocks the time',
      async () => {
        await give('wanted', MAYA);
        await block();
      },
      { wanted: 'approved' },
      ['You have a new shift'],
      ['Maya Torres is unavailable'],
    ],
    [
      'it is hers, and becomes another role’s',
      async () => {
        await give('wanted', MAYA);
        await change('wanted', { type: 'RN' });
        await change('wanted', { type: 'Paramedic', shift_end_date: fromNow(34) });
      },
      { wanted: 'approved' },
      ['You have a new shift', 'Your shift has a new role', 'Your shift has a new role and new times'],
      [],
    ],
    [
      'it is hers, she hands it on, and it opens again',
      async () => {
        await bid(maya, 'alike');
        await give('wanted', MAYA);
        await maya.from('shifts').update({ trade_requested: true }).eq('bubble_id', 'wanted').throwOnError();
        const request = { bubble_id: 'cover', shift: 'wanted', request_type: 'coverage' };
        await hana
          .from('shift_trade_requests')
          .insert({ ...request, requesting_provider: HANA })
          .throwOnError();
        await approve('cover');
        expect(await bidsOf(maya)).toEqual({});
        await change('wanted', { provider: null, status: 'Open' });
        expect((await bid(maya, 'wanted')).data).toBe(1);
      },
      { wanted: 'pending' },
      ['You have a new shift', 'Your shift is covered'],
      [],
    ],
    ['somebody else gets it, while one like it is left', () => choose(HANA), { wanted: 'pending' }, [], []],
    [
      'she gets the one like it',
      () => choose(HANA, MAYA),
      { wanted: 'filled' },
      ['You have a new shift'],
      [],
    ],
    [
      'she gets the one like it, and it is cut short while a third is left',
      async () => {
        await draft('third', 30);
        await publish('third');
        await choose(HANA, MAYA);
        await minutesPass();
        const { data: hers } = await service.from('shifts').select('bubble_id').eq('provider', MAYA).single();
        await change(hers!.bubble_id, { shift_end_date: fromNow(34) });
      },
      { wanted: 'auto_rejected_for_conflict' },
      ['You have a new shift', 'Your shift has new times'],
      [],
    ],
    ...(['called off', 'deleted'] as const).flatMap((how): BidCase[] => {
      const end = (shift: string) =>
        how === 'deleted' ? remove(shift) : change(shift, { status: 'Cancelled' });
      const endBoth = async () => {
        await end('alike');
        await end('wanted');
      };
      return [
        [
          `somebody else gets it, and the one like it is ${how}`,
          async () => {
            await choose(HANA);
            await end('alike');
          },
          { wanted: 'filled' },
          ['Not selected'],
          [],
        ],
        [
          `one of the two that she asked for is ${how}`,
          async () => {
            await bid(maya, 'alike');
            await end('alike');
          },
          { wanted: 'pending', ...(how === 'deleted' && { alike: 'canceled' }) },
          [],
          [],
        ],
        [
          `both that she asked for are ${how}`,
          async () => {
            await bid(maya, 'alike');
            await endBoth();
          },
          // Bids on identical shifts that were cancelled together are one line.
          { alike: 'canceled', ...(how === 'deleted' && { wanted: 'canceled' }) },
          ['A shift you bid on was cancelled'],
          [],
        ],
        [
          `both that she asked for are drafts again, and ${how}`,
          async () => {
            await bid(maya, 'alike');
            for (const shift of ['wanted', 'alike']) await change(shift, { status: 'Unpublished' });
            await move('wanted', 60);
            await endBoth();
          },
          { alike: 'canceled', wanted: 'canceled' },
          ['A shift you bid on was cancelled'],
          [],
        ],
        [
          `she withdraws, and it is ${how}`,
          async () => {
            await withdraw();
            await endBoth();
          },
          {},
          [],
          [],
        ],
      ];
    }),
  ])('%s', async (_, make, bids, mayaHears, sofiaHears) => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    for (const table of ['shift_interest', 'availability_blocks']) {
      await service.from(table).delete().not('id', 'is', null).throwOnError();
    }
    await noticesOf('maya', maya);
    await noticesOf('sofia', sofia);
    for (const shift of ['wanted', 'alike']) await draft(shift, 30);
    await draft('own', 32);
    await publish('wanted', 'alike');
    await bid(maya, 'wanted');
    await bid(hana, 'wanted');
    await make();
    await minutesPass();
    expect(await bidsOf(maya)).toEqual(bids);
    expect([await noticesOf('maya', maya), await noticesOf('sofia', sofia)]).toEqual([mayaHears, sofiaHears]);
  });

  test('whoever gets a shift of a day or more hears on which day it ends', async () => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    await noticesOf('maya', maya);
    for (const [shift, ends] of [
      ['short', 53],
      ['long', 84],
    ] as const) {
      await draft(shift, ends === 53 ? 30 : 60);
      await change(shift, { shift_end_date: fromNow(ends) });
      await give(shift, MAYA);
    }
    const { data } = await maya.from('app_notifications').select('body').order('created_at').throwOnError();
    expect(fresh('maya', data).map(({ body }) => body.replace(/\d+/g, '0'))).toEqual([
      expect.stringMatching(/^\w{3}, \w{3} 0, 0:0–0:0 · /),
      expect.stringMatching(/^\w{3}, \w{3} 0, 0:0 – \w{3}, \w{3} 0, 0:0 · /),
    ]);
  });

  test('schedulers hear of those shifts alone that still need somebody', async () => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    const setDisabled = (disabled: boolean) =>
      service.from('users').update({ disabled }).eq('bubble_user_id', MAYA).throwOnError();
    await news();
    for (const [index, shift] of ['wanted', 'alike', 'own'].entries()) {
      await draft(shift, 30 + 10 * index);
      await give(shift, MAYA);
    }
    // This shift is over, but Maya never checked out of it.
    const over = { shift_start_date: fromNow(-9), shift_end_date: fromNow(-1), clock_in: fromNow(-9) };
    const row = { bubble_id: 'over', event: 'fair', type: 'EMT', provider: MAYA, status: 'In Progress' };
    await service
      .from('shifts')
      .insert({ ...row, ...over })
      .throwOnError();
    await setDisabled(true);
    await give('wanted', HANA);
    expect(await news()).toEqual([
      expect.stringMatching(
        /^Maya Torres is unavailable: 2 shifts need somebody else. The next: .* · Autumn Fair$/,
      ),
    ]);
    await setDisabled(false);
    expect(await news()).toEqual([expect.stringMatching(/is available again: 2 shifts are theirs again/)]);

    for (const shift of ['alike', 'own']) {
      await change(shift, { provider: null, status: 'Open' });
      await bid(maya, shift);
      await change(shift, { provider: MAYA, status: 'Unpublished' });
    }
    const both = { p_shift_ids: [rowIds.alike, rowIds.own] };
    await maya.rpc('decline_shift_group', both).throwOnError();
    await bid(maya, 'own');
    expect(await news()).toEqual([
      expect.stringMatching(/^Maya Torres is unavailable: This shift needs somebody else: /),
    ]);
  });

  test('several blocks across one shift are told as one shift, and once', async () => {
    const missing = [expect.stringMatching(/^Maya Torres is unavailable: This shift needs somebody else: /)];
    const back = [expect.stringMatching(/^Maya Torres is available again: This shift is theirs again: /)];
    for (const table of ['shifts', 'availability_blocks']) {
      await service.from(table).delete().not('id', 'is', null).throwOnError();
    }
    await draft('wanted', 30);
    await give('wanted', MAYA);
    await news();

    const unblockEvening = await block(30);
    const unblockMorning = await block(36);
    await unblockEvening();
    expect(await news()).toEqual(missing);
    const unblockNight = await block(33);
    await unblockMorning();
    expect(await news()).toEqual([]);
    await unblockNight();
    expect(await news()).toEqual(back);

    await block();
    expect(await news()).toEqual(missing);
    // Maya is free again while the shift is Hana's.
    await give('wanted', HANA);
    await unblock();
    await give('wanted', MAYA);
    expect(await news()).toEqual([]);
    await block();
    expect(await news()).toEqual(missing);
  });

  test('a scheduler’s phone lost its network: people hear what is still so', async () => {
    const changeUnheard = (shift: string, p_changes: object) =>
      sofia.rpc('rpc_shift_update_with_audit', { p_id: rowIds[shift], p_changes }).throwOnError();
    const begin = (begins: number) => ({
      shift_start_date: fromNow(begins),
      shift_end_date: fromNow(begins + 8),
    });
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    for (const shift of ['open', 'moved', 'hers', 'lost', 'won']) await draft(shift, 100);
    await change('lost', begin(180));
    await change('won', begin(200));
    await publish('open', 'moved', 'lost', 'won');
    await change('moved', begin(120));
    await bid(maya, 'open', 'moved', 'lost', 'won');
    await change('hers', begin(140));
    await give('hers', MAYA);
    await act(maya, 'confirm', 'hers');
    await minutesPass();
    await noticesOf('maya', maya);

    await changeUnheard('open', { status: 'Cancelled' });
    await changeUnheard('open', { status: 'Open' });
    for (const begins of [125, 120]) await changeUnheard('moved', begin(begins));
    await changeUnheard('hers', { status: 'Cancelled' });
    await changeUnheard('hers', { status: 'Assigned' });
    for (const begins of [150, 160]) await changeUnheard('hers', begin(begins));
    await changeUnheard('lost', { provider: MAYA, status: 'Assigned' });
    await changeUnheard('lost', { provider: null, status: 'Open' });
    for (const provider of [HANA, MAYA]) await changeUnheard('won', { provider });
    await minutesPass();
    expect(await noticesOf('maya', maya)).toEqual([
      'You have a new shift',
      'Your shift has new times',
      'Not selected',
      'You have a new shift',
    ]);
    const { data: hers } = await service
      .from('shifts')
      .select('confirmation')
      .eq('bubble_id', 'hers')
      .single();
    expect(hers).toEqual({ confirmation: null });
  });

  test.each([
    ['a scheduler’s phone', tell],
    ['the server', () => {}],
  ])('whoever is sent home from a running shift hears it once, from %s', async (_, send) => {
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    const times = { shift_start_date: fromNow(-4), shift_end_date: fromNow(4), clock_in: fromNow(-4) };
    const row = { bubble_id: 'home', event: 'fair', provider: MAYA, status: 'In Progress', ...times };
    const { data } = await service.from('shifts').insert(row).select('id').single().throwOnError();
    await noticesOf('maya', maya);
    const p_changes = { shift_end_date: fromNow(-0.1) };
    const answer = await sofia
      .rpc('rpc_shift_update_with_audit', { p_id: data.id, p_changes })
      .throwOnError();
    await send(answer.data);
    await minutesPass();
    expect(await noticesOf('maya', maya)).toEqual(['Your shift has new times']);
  });

  test('of another venue whoever comes hears at once, and not after what changes next', async () => {
    await draft('elsewhere', 120);
    await change('elsewhere', { provider: MAYA });
    await publish('elsewhere');
    await noticesOf('maya', maya);
    const venues = service.from('venues').select('bubble_id, name').limit(1).single();
    const { data: venue } = await venues.throwOnError();
    const goTo = (place: string | null) =>
      call(sofia, 'event-settings-update', { event_bubble_id: 'fair', patch: { venue: place } });
    await goTo(venue.bubble_id);
    expect(await noticesOf('maya', maya)).toEqual(['Your shift has a new location']);
    const notices = maya.from('app_notifications').select('body').order('created_at', { ascending: false });
    const [told] = (await notices.throwOnError()).data!;
    expect(told!.body).toMatch(new RegExp(`^${venue.name}\\n.*Autumn Fair$`));
    await goTo(null);
  });

  test('whose tent closes hears where they work now, but of no first place', async () => {
    const tents = ['South Tent', 'North Tent'].map((facility_name) => ({
      bubble_id: facility_name,
      facility_name,
      event: 'fair',
    }));
    await service.from('medical_facilities').insert(tents).throwOnError();
    await draft('tented', 140);
    await give('tented', MAYA);
    await noticesOf('maya', maya);
    for (const place of [
      { assigned_facility: 'South Tent' },
      { assigned_facility: 'North Tent' },
      { assigned_facility: null, assigned_unit: 'cart' },
      { shift_notes: 'Bring the cart' },
    ]) {
      await change('tented', place);
    }
    const { data } = await maya
      .from('app_notifications')
      .select('title, body')
      .order('created_at')
      .throwOnError();
    expect(fresh('maya', data)).toEqual(
      ['North Tent', 'CART 1'].map((place) => ({
        title: 'Your shift has a new location',
        body: expect.stringMatching(`^${place}\n.*Autumn Fair$`),
      })),
    );
  });

  test.each([[['notes']], [null], ['notes']])(
    'an event is not written over what %j was read as',
    async (as_read) => {
      const settings = { event_bubble_id: 'fair', patch: { notes: 'Unasked' }, as_read };
      await expect(call(sofia, 'event-settings-update', settings)).rejects.toThrow('as_read');
    },
  );

  test('whoever has left meanwhile is not sent to a draft that is published', async () => {
    await draft('late', 90);
    await change('late', { provider: MAYA });
    const setDisabled = (disabled: boolean) =>
      service.from('users').update({ disabled }).eq('bubble_user_id', MAYA).throwOnError();
    await setDisabled(true);
    const answer = await publish('late');
    await setDisabled(false);
    expect(answer).toMatchObject({ ok: false, error: { message: expect.stringContaining('Maya Torres') } });
    expect(await publish('late')).toMatchObject({ assigned_ids: ['late'] });
  });
});

describe('work is over, and the shift, its hours and the crew say the same', () => {
  const ids = async () => {
    const { data } = await service.from('timesheets').select('id').eq('source_shift', rowIds.gate!);
    return { timesheet_id: data![0]!.id as string };
  };
  it.each<[road: string, end: () => Promise<unknown>]>([
    ['she checks out', () => act(maya, 'check-out')],
    [
      'she was reminded, and tells when she finished',
      async () => {
        const p_shift_bubble_id = 'gate';
        const off_time = fromNow(-0.1);
        await maya.rpc('shift_nudge_close', { p_shift_bubble_id, p_clock_out_time: off_time }).throwOnError();
        const { data: ts_id } = await maya
          .rpc('resolve_or_create_shift_timesheet', { p_shift_bubble_id })
          .throwOnError();
        await maya
          .rpc('timesheet_enter_off_time', { ts_id, off_time, explanation: 'Dead battery' })
          .throwOnError();
      },
    ],
    [
      'a reviewer enters the missing end',
      async () =>
        call(sofia, 'timesheet-review-edit', {
          ...(await ids()),
          field_changes: { time_end: fromNow(-0.1) },
        }),
    ],
    [
      'a scheduler resets her check-in, and enters when she came and went',
      async () => {
        const hours = { clock_in_time: fromNow(-1), clock_out_time: fromNow(-0.1) };
        await call(sofia, 'shift-undo-check-in', { shift_id: 'gate' });
        await call(sofia, 'shift-admin-clock-in', { shift_id: 'gate', ...hours });
      },
    ],
    [
      'her next shift begins',
      async () => {
        const end = fromNow(-0.1);
        await service.from('shifts').update({ shift_end_date: end }).eq('bubble_id', 'gate').throwOnError();
        const next = { bubble_id: 'next', provider: MAYA, status: 'Assigned', event: 'fair' };
        const times = { shift_start_date: end, shift_end_date: fromNow(8) };
        await service
          .from('shifts')
          .insert({ ...next, ...times })
          .throwOnError();
        expect(await call(service, 'shift-watch', {})).toMatchObject({ rollovers: 1 });
      },
    ],
  ])('%s', async (_, end) => {
    await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
    await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
    const times = { shift_start_date: fromNow(-2), shift_end_date: fromNow(6) };
    const row = {
      bubble_id: 'gate',
      provider: MAYA,
      status: 'Assigned',
      event: 'fair',
      assigned_unit: 'cart',
    };
    const { data } = await service
      .from('shifts')
      .insert({ ...row, ...times })
      .select('id')
      .single()
      .throwOnError();
    rowIds.gate = data.id;
    await act(maya, 'check-in');
    await service
      .from('shifts')
      .update({ clock_in: fromNow(-2) })
      .eq('bubble_id', 'gate')
      .throwOnError();
    const came = { actual_time_start: fromNow(-2) };
    await service.from('timesheets').update(came).eq('source_shift', data.id).throwOnError();
    await service
      .from('timesheets')
      .update({ time_start: fromNow(-2) })
      .eq('source_shift', data.id)
      .throwOnError();
    expect(await look()).toMatchObject({ status: 'In Progress', crew: 'Maya Torres' });
    await end();
    const { status, hours, crew } = await look();
    expect([status, hours.filter((each) => each !== 'Discarded'), crew]).toEqual([
      'Completed',
      ['Pending'],
      null,
    ]);
  });
});
