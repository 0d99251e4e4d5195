import { randomUUID } from 'node:crypto';

import type { SupabaseClient } from '@supabase/supabase-js';

import { inHours } from '../../../src/testing/inHours';
import { GRACE, OWEN } from '../../../src/testing/people';
import { startTestBackend, type SingleBackend } from '../../testing';

const HERE = { latitude: 40.5, longitude: -74 };

let backend: SingleBackend;
let service: SupabaseClient;
let grace: SupabaseClient;
beforeAll(async () => {
  backend = await startTestBackend();
  service = backend.serviceClient();
  grace = await backend.signedIn('grace@sentrova.test');
});
afterAll(() => backend.stop());
beforeEach(async () => {
  await service.from('timesheets').delete().neq('status', '').throwOnError();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
});

async function addShift(id: string, begins: string, ends: string, fields: Record<string, unknown> = {}) {
  const row = {
    bubble_id: id,
    provider: GRACE,
    status: 'Assigned',
    shift_start_date: begins,
    shift_end_date: ends,
  };
  await service
    .from('shifts')
    .insert({ ...row, ...fields })
    .throwOnError();
}

async function readShift(id: string) {
  return (await service.from('shifts').select().eq('bubble_id', id).single().throwOnError()).data;
}

test('a check-in outlives a crash right after its answer, and its repetition acts once', async () => {
  await addShift('a', inHours(0), inHours(8));
  const body = { shift_id: 'a', idempotency_key: 'k', ...HERE };
  const first = await grace.functions.invoke('shift-check-in', { body });
  expect(first.data).toMatchObject({ ok: true, timesheet_id: expect.any(String) });
  await backend.crash();
  const second = await grace.functions.invoke('shift-check-in', { body });
  expect(second.data).toEqual({ ...first.data, dedup: true });
  const { count } = await service
    .from('timesheets')
    .select('*', { count: 'exact', head: true })
    .eq('id', first.data.timesheet_id);
  expect(count).toBe(1);
});

test('a check-in without a position writes nothing and may be sent again', async () => {
  await addShift('a', inHours(0), inHours(8));
  const send = (body: object) =>
    grace.functions.invoke('shift-check-in', { body: { shift_id: 'a', idempotency_key: 'again', ...body } });
  const { error } = await send({ latitude: 400, longitude: 0 });
  expect(await error.context.json()).toEqual({
    ok: false,
    error: { code: 'invalid_request', message: 'A position is required' },
  });
  expect((await readShift('a')).clock_in).toBeNull();
  expect((await send(HERE)).data).toMatchObject({ ok: true });
});

describe('a shift that runs into the next', () => {
  const boundary = inHours(-0.1);
  const watch = async () => (await service.functions.invoke('shift-watch')).data;
  const pending = async () =>
    (await grace.from('shift_rollover_pending').select().eq('status', 'awaiting_confirm').throwOnError())
      .data!;
  const answer = (body: object) => grace.functions.invoke('confirm-shift-rollover', { body });

  beforeEach(async () => {
    await addShift('first', inHours(-8), boundary, { clock_in: inHours(-8) });
    await addShift('second', boundary, inHours(8));
    expect(await watch()).toEqual({ rollovers: 1, nudged: 0 });
    expect(await watch()).toEqual({ rollovers: 0, nudged: 0 });
  });

  test('is asked about, and confirmed with a position', async () => {
    const [rollover] = await pending();
    expect(rollover).toMatchObject({ prev_shift_id: 'first', next_shift_id: 'second' });
    expect(await readShift('first')).toMatchObject({ status: 'Completed', clock_out: rollover.boundary_at });
    expect(await readShift('second')).toMatchObject({ clock_in: rollover.boundary_at });

    const body = { action: 'confirm', rolloverId: rollover.id, lat: 40.5, lng: -74 };
    expect((await answer(body)).data).toEqual({ ok: true });
    expect((await answer(body)).data).toEqual({ ok: true });
    const { data } = await service
      .from('timesheets')
      .select()
      .eq('source_shift', (await readShift('second')).id);
    expect(data).toEqual([expect.objectContaining({ check_in_lat: 40.5, check_in_long: -74 })]);
    expect((await answer({ ...body, action: 'reject' })).error.context.status).toBe(409);
  });

  test('can be rejected: the second check-in never was', async () => {
    const [rollover] = await pending();
    const body = { action: 'reject', rolloverId: rollover.id, reason: null };
    const owen = await backend.signedIn('owen@sentrova.test');
    expect((await owen.functions.invoke('confirm-shift-rollover', { body })).error.context.status).toBe(404);
    const clock_out_time = new Date(rollover.boundary_at).toISOString();
    expect((await answer(body)).data).toEqual({ ok: true, clock_out_time });
    expect(await readShift('second')).toMatchObject({ clock_in: null, status: 'Assigned' });
    expect(await pending()).toEqual([]);
  });
});

test('an early check-in needs words, and a shift that is long over is for the scheduler', async () => {
  const codeOf = async (body: object) => {
    const { error } = await grace.functions.invoke('shift-check-in', {
      body: { shift_id: 'a', ...HERE, ...body },
    });
    return (await error.context.json()).error.code;
  };
  await addShift('a', inHours(1), inHours(8));
  expect(await codeOf({ early_check_in_reason: '  ' })).toBe('early_reason_required');
  expect(await codeOf({ early_check_in_reason: { not: 'a text' } })).toBe('early_reason_required');
  const longAgo = { shift_start_date: inHours(-14), shift_end_date: inHours(-5) };
  await service.from('shifts').update(longAgo).eq('bubble_id', 'a').throwOnError();
  expect(await codeOf({})).toBe('too_late');
  // A phone that had no network says later when the provider checked in.
  const sentLater = { location_source: 'offline_queued', client_event_time: inHours(-14) };
  // The office has entered hours for that time since, so the late check-in is refused.
  const entered = { contractor: GRACE, time_start: inHours(-14), time_end: inHours(-5) };
  const { data: hours } = await service.from('timesheets').insert(entered).select().single().throwOnError();
  expect(await codeOf(sentLater)).toBe('too_late');
  await service.from('timesheets').update({ status: 'Rejected' }).eq('id', hours.id).throwOnError();
  const { data } = await grace.functions.invoke('shift-check-in', {
    body: { shift_id: 'a', ...HERE, ...sentLater },
  });
  expect(data).toMatchObject({ ok: true });
});

test('who is still clocked in is reminded once, and closes the shift at the time they give', async () => {
  await addShift('a', inHours(-9), inHours(-1), { clock_in: inHours(-9) });
  const watch = async () => (await service.functions.invoke('shift-watch')).data;
  expect(await watch()).toMatchObject({ nudged: 1 });
  expect(await watch()).toMatchObject({ nudged: 0 });

  const close = (hours: number) =>
    grace.rpc('shift_nudge_close', { p_shift_bubble_id: 'a', p_clock_out_time: inHours(hours) });
  expect((await close(-10)).error?.message).toMatch('after check-in');
  expect((await close(1)).error?.message).toMatch('in the future');
  const offTime = inHours(-0.5);
  await grace.rpc('shift_nudge_close', { p_shift_bubble_id: 'a', p_clock_out_time: offTime }).throwOnError();

  const { data: id } = await grace.rpc('resolve_or_create_shift_timesheet', { p_shift_bubble_id: 'a' });
  const enter = (explanation: string, off_time = offTime) =>
    grace.rpc('timesheet_enter_off_time', { ts_id: id, off_time, explanation });
  expect((await enter(' ')).error?.message).toMatch('reason is required');
  expect((await enter('Hand-off ran long')).error).toBeNull();
  expect((await enter('Again')).error).toBeNull();
  expect((await enter('Again', inHours(-0.4))).error?.message).toMatch('already has an end time');
  const { data: timesheet } = await grace.from('timesheets').select().eq('id', id).single();
  expect(timesheet).toMatchObject({ status: 'Pending', notes: '[Late check-out: Hand-off ran long]' });

  const owen = await backend.signedIn('owen@sentrova.test');
  const { error } = await owen.rpc('resolve_or_create_shift_timesheet', { p_shift_bubble_id: 'a' });
  expect(error?.message).toMatch('Permission denied');
});

test('whom the office keeps longer after the reminder checks out as always, and is reminded of the new end', async () => {
  await addShift('a', inHours(-9), inHours(-1), { clock_in: inHours(-9) });
  const watch = async () => (await service.functions.invoke('shift-watch')).data;
  const moveEnd = (hours: number) =>
    service
      .from('shifts')
      .update({ shift_end_date: inHours(hours) })
      .eq('bubble_id', 'a')
      .throwOnError();
  expect(await watch()).toMatchObject({ nudged: 1 });
  await moveEnd(1);
  expect(await watch()).toMatchObject({ nudged: 0 });
  await moveEnd(-1);
  expect(await watch()).toMatchObject({ nudged: 1 });
  await moveEnd(0.1);
  const { data } = await grace.functions.invoke('shift-check-out', { body: { shift_id: 'a', ...HERE } });
  expect(data).toMatchObject({ ok: true });
});

test('nobody is reminded to check out while their unit is on a call, unless that is never closed', async () => {
  await addShift('a', inHours(-9), inHours(-1), { clock_in: inHours(-9) });
  const { data: event } = await service.from('events').select('bubble_id').limit(1).single();
  const call = { id: randomUUID(), event_id: event!.bubble_id, call_type: 'HEAT' };
  await service.from('cad_incidents').insert(call).throwOnError();
  await service
    .from('cad_units')
    .insert({ bubble_id: 'out', event_id: call.event_id, crew_1: GRACE, unit_id_searchable: 'CART 9' })
    .throwOnError();
  const onCall = { status: 'On Scene', active_incident_id: call.id };
  await service.from('cad_units').update(onCall).eq('bubble_id', 'out').throwOnError();
  const watch = async () => (await service.functions.invoke('shift-watch')).data;
  expect(await watch()).toMatchObject({ nudged: 0 });
  await service
    .from('shifts')
    .update({ shift_end_date: inHours(-3.1) })
    .eq('bubble_id', 'a')
    .throwOnError();
  expect(await watch()).toMatchObject({ nudged: 1 });
  await service.from('cad_units').delete().eq('bubble_id', 'out').throwOnError();
});

test('the hours of whoever is deactivated at work wait for review, and go on if that was a mistake', async () => {
  await addShift('a', inHours(-1), inHours(7));
  await grace.functions.invoke('shift-check-in', {
    body: { shift_id: 'a', ...HERE, late_check_in_reason: 'Traffic' },
  });
  const disable = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('bubble_user_id', GRACE).throwOnError();
  const hours = async () => (await service.from('timesheets').select().single().throwOnError()).data;
  await disable(true);
  expect(await hours()).toMatchObject({ status: 'Pending', time_end: null });
  await disable(false);
  expect(await hours()).toMatchObject({ status: 'In Progress' });

  await disable(true);
  try {
    const { id } = await hours();
    const sofia = await backend.signedIn('sofia@sentrova.test');
    const time_end = new Date(Date.now() + 60_000).toISOString();
    const body = { timesheet_id: id, field_changes: { time_end } };
    expect((await sofia.functions.invoke('timesheet-review-edit', { body })).data).toMatchObject({
      ok: true,
    });
    expect(await hours()).toMatchObject({ status: 'Pending' });
    const shift = await readShift('a');
    expect(shift.status).toBe('Completed');
    expect(Date.parse(shift.clock_out)).toBe(Date.parse(time_end));
  } finally {
    await disable(false);
  }
  expect(await hours()).toMatchObject({ status: 'Pending' });
});

test('nobody who was deactivated begins another shift', async () => {
  const boundary = inHours(-0.1);
  await addShift('first', inHours(-8), boundary, { clock_in: inHours(-8) });
  await addShift('second', boundary, inHours(8));
  const { provider } = await readShift('first');
  const disable = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('bubble_user_id', provider).throwOnError();
  await disable(true);
  try {
    expect((await service.functions.invoke('shift-watch')).data).toMatchObject({ rollovers: 0 });
    // A deactivated provider couldn't check out, so the office must also enter when they finished.
    const sofia = await backend.signedIn('sofia@sentrova.test');
    const body = { shift_id: 'second', clock_in_time: boundary };
    expect((await sofia.functions.invoke('shift-admin-clock-in', { body })).error).not.toBeNull();
    expect(await readShift('second')).toMatchObject({ clock_in: null });
  } finally {
    await disable(false);
  }
});

test('leaving early shows in the hours, whichever way the shift is ended', async () => {
  const hours = async () =>
    (await grace.from('timesheets').select('flags, notes').single().throwOnError()).data;
  await addShift('a', inHours(-1), inHours(7), { clock_in: inHours(-1) });
  const offTime = inHours(-0.1);
  await grace.rpc('shift_nudge_close', { p_shift_bubble_id: 'a', p_clock_out_time: offTime }).throwOnError();
  expect(await hours()).toEqual({ flags: ['early_check_out'], notes: null });

  const { data: id } = await grace.rpc('resolve_or_create_shift_timesheet', { p_shift_bubble_id: 'a' });
  const entry = { ts_id: id, off_time: offTime, explanation: 'Sent home' };
  await grace.rpc('timesheet_enter_off_time', entry).throwOnError();
  expect(await hours()).toEqual({ flags: ['early_check_out'], notes: '[Early check-out: Sent home]' });
});

test('forgotten office work ends at a time that has been', async () => {
  const { user } = (await grace.auth.getUser()).data;
  const { data: entry } = await service
    .from('timesheets')
    .insert({ type: 'admin', status: 'In Progress', contractor: user!.id, time_start: inHours(-20) })
    .select('id')
    .single()
    .throwOnError();
  const end = (hours: number) =>
    grace.rpc('timesheet_enter_off_time', { ts_id: entry.id, off_time: inHours(hours), explanation: null });
  expect((await end(0.2)).error?.message).toMatch('in the future');
  expect((await end(-15)).error).toBeNull();
  const { data } = await grace.from('timesheets').select('status').single().throwOnError();
  expect(data).toEqual({ status: 'Submitted' });
});

test('nobody gets hours for a shift that they never checked in to', async () => {
  await addShift('a', inHours(-9), inHours(-1));
  const { error } = await grace.rpc('resolve_or_create_shift_timesheet', { p_shift_bubble_id: 'a' });
  expect(error?.message).toMatch('not checked in');
});

test('a shift that was called off while it ran stays so when its check-in is undone', async () => {
  await addShift('a', inHours(-1), inHours(7), { clock_in: inHours(-1), status: 'Cancelled' });
  const { data } = await grace.functions.invoke('shift-undo-check-in', { body: { shift_id: 'a' } });
  expect(data).toMatchObject({ ok: true, shift_status: 'Cancelled' });
});

test('a check-out that got only half through isn’t undone by a scheduler who enters the check-in anew', async () => {
  await addShift('a', inHours(-9), inHours(-1));
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const clockIn = (hours: number) =>
    sofia.functions.invoke('shift-admin-clock-in', {
      body: { shift_id: 'a', clock_in_time: inHours(hours) },
    });
  await clockIn(-9);
  // The phone may fail between the two requests that end a shift and hand in its hours.
  const close = { p_shift_bubble_id: 'a', p_clock_out_time: inHours(-1) };
  await grace.rpc('shift_nudge_close', close).throwOnError();
  const closed = await readShift('a');
  expect((await (await clockIn(-8)).error.context.json()).error.message).toMatch(/edit the timesheet\.$/);
  expect(await readShift('a')).toEqual(closed);
});

test('what a provider gave at their own check-in stays when a scheduler enters another time', async () => {
  await addShift('a', inHours(-1), inHours(7));
  const position = { latitude: 40.5, longitude: -73.5 };
  const body = { shift_id: 'a', ...position, late_check_in_reason: 'The train stood still' };
  await grace.functions.invoke('shift-check-in', { body });
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const enter = async (clock_out_time: string) =>
    sofia.functions.invoke('shift-admin-clock-in', {
      body: { shift_id: 'a', clock_in_time: inHours(-1), clock_out_time },
    });
  for (const end of [-0.5, 0.05]) expect((await enter(inHours(end))).error).not.toBeNull();
  expect(await readShift('a')).toMatchObject({ clock_out: null });
  await sofia.functions.invoke('shift-undo-check-in', { body: { shift_id: 'a' } });
  const { data } = await enter(inHours(0.05));
  const { data: hours } = await service.from('timesheets').select().order('created_at').throwOnError();
  const place = { check_in_lat: 40.5, check_in_long: -73.5, check_out_lat: null };
  expect(hours).toMatchObject([
    { ...place, status: 'Discarded', notes: expect.stringContaining('The train stood still') },
    { id: data.timesheet_id, check_in_lat: null, flags: ['admin_override'] },
  ]);
});

test.each([
  ['also once the office has moved their check-in', false, inHours(-0.25)],
  ['unless that check-in is taken back', true, inHours(-2)],
])('nobody is checked out from before they came, %s', async (_, isReset, finished) => {
  await addShift('a', inHours(-1), inHours(7));
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const send = async (name: string, body: object) => {
    const { data, error } = await sofia.functions.invoke(name, { body });
    return data ?? (await error.context.json()).error.message;
  };
  const came = inHours(-0.5);
  const body = { shift_id: 'a', ...HERE, location_source: 'offline_queued', client_event_time: came };
  await grace.functions.invoke('shift-check-in', { body });
  const { data: hours } = await service.from('timesheets').select('id').single().throwOnError();
  const correct = (field_changes: object) =>
    send('timesheet-review-edit', { timesheet_id: hours.id, field_changes });
  const enter = (clock_in_time: string, clock_out_time: string) =>
    send('shift-admin-clock-in', { shift_id: 'a', clock_in_time, clock_out_time });
  for (const corrected of [inHours(-4), came, inHours(-3)]) {
    expect(await correct({ time_start: corrected })).toMatchObject({ ok: true });
    expect(await enter(inHours(-4), inHours(-2))).toContain('Reset Check-In');
    const times = { time_start: inHours(-4), time_end: inHours(-2) };
    expect(await correct(times)).toContain('checked in after that time');
  }
  if (isReset) {
    await send('shift-undo-check-in', { shift_id: 'a' });
    expect(await enter(inHours(-4), finished)).toMatchObject({ shift_status: 'Completed' });
  } else {
    expect(await correct({ time_end: finished })).toMatchObject({ ok: true });
    expect(await readShift('a')).toMatchObject({ status: 'Completed' });
  }
});

test('who runs the event corrects a check-in, other providers do not', async () => {
  await addShift('a', inHours(-1), inHours(7));
  const body = { shift_id: 'a', clock_in_time: inHours(-1) };
  const [owen, dario] = await Promise.all(
    ['owen', 'dario'].map((who) => backend.signedIn(`${who}@sentrova.test`)),
  );
  for (const name of ['shift-admin-clock-in', 'shift-undo-check-in']) {
    expect((await owen!.functions.invoke(name, { body })).error?.context.status).toBe(403);
    expect((await dario!.functions.invoke(name, { body })).data).toMatchObject({ ok: true });
  }
});

test('a scheduler enters hours once, and never more than a week', async () => {
  await addShift('a', inHours(-9), inHours(-1));
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const enter = async (clock_in_time: string, clock_out_time: string | null) => {
    const body = { shift_id: 'a', clock_in_time, clock_out_time, idempotency_key: 'hours' };
    const { data, error } = await sofia.functions.invoke('shift-admin-clock-in', { body });
    return data ?? (await error.context.json()).error.code;
  };
  const hours = [inHours(-9), inHours(-1)] as const;
  expect(await enter(inHours(-9000), hours[1])).toBe('invalid_times');
  expect(await enter(inHours(-9000), null)).toBe('invalid_times');
  const first = await enter(...hours);
  expect(first).toMatchObject({ ok: true, shift_status: 'Completed' });
  expect(await enter(...hours)).toEqual({ ...first, dedup: true });
});

test("a position goes only to the unit of the signed-in person's running shift", async () => {
  const { data: units } = await service
    .from('cad_units')
    .insert([
      { bubble_id: 'mine' },
      { bubble_id: 'slot', crew_1: GRACE },
      { bubble_id: 'other', crew_1: OWEN },
    ])
    .select('id')
    .order('bubble_id')
    .throwOnError();
  const report = async (unit: number, person = GRACE) => {
    const id = units![unit]!.id;
    const gps = { last_gps_update: inHours(0) };
    const { data } = await grace
      .from('cad_units')
      .update({ current_latitude: 40.5, ...gps })
      .eq('id', id)
      .select();
    const place = { unit_id: id, bubble_user_id: person, ...HERE };
    const crew = await grace
      .from('cad_unit_crew_locations')
      .upsert({ ...place, ...gps }, { onConflict: 'unit_id,bubble_user_id' });
    const history = await grace.from('cad_location_history').insert({ ...place, recorded_at: inHours(0) });
    return [data!.length === 1, !crew.error, !history.error];
  };
  const [MINE, OTHER, SLOT] = [0, 1, 2];

  expect(await report(MINE)).toEqual([false, false, false]);
  await addShift('a', inHours(-1), inHours(7), { assigned_unit: 'mine', clock_in: inHours(-1) });
  expect(await report(MINE)).toEqual([true, true, true]);
  expect(await report(MINE)).toEqual([true, true, true]);
  expect(await report(SLOT)).toEqual([false, false, false]);
  expect(await report(OTHER)).toEqual([false, false, false]);
  expect(await report(MINE, OWEN)).toEqual([true, false, false]);

  const { error } = await grace.from('cad_units').update({ status: 'Available' }).eq('id', units![MINE]!.id);
  expect(error?.message).toBe('A crew reports only its position');

  await service.from('shifts').update({ assigned_unit: null }).eq('bubble_id', 'a').throwOnError();
  expect(await report(SLOT)).toEqual([true, true, true]);
});
