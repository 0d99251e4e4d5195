/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { generateFlagdown } from '@/api/crew/flagdown';
import { fetchIncidentLogs } from '@/api/crew/incident';
import { randomUuid } from '@/lib/randomUuid';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { MAYA, OWEN } from '@/testing/people';

import { setShowCallNumber } from './callNumber';
import { createCrewTerminal, type CrewMember } from './crewTerminal';

/**
 * Every test works on this one event and this one unit row, so the state in which a test leaves
 * the unit is the state in which the next one starts.
 */
const EVENT = 'fair';
const UNIT = 'maya-unit';
const service = backend.serviceClient();
/**
 * The member names no unit. The link is in the rows that beforeAll inserts: the shift maya has
 * UNIT as its assigned_unit, and the unit has maya as its crew_1.
 */
const member: CrewMember = {
  userId: MAYA,
  initials: 'MA',
  shiftId: 'maya',
  checkedInAt: inHours(-2),
  eventId: EVENT,
  unitId: null,
  facilityId: null,
  role: 'EMT',
};

/** Changes the unit as a dispatcher would, and passes the new row to the terminals as the live connection does. */
async function dispatch(changes: object, ...terminals: Terminal[]) {
  // Without a terminal in the arguments only the database row changes, and a terminal learns of it
  // by its next read. The returned row can be passed on late, as news that is out of date.
  const units = service.from('cad_units');
  const { data } = await units.update(changes).eq('bubble_id', UNIT).select().single().throwOnError();
  await Promise.all(terminals.map((terminal) => terminal.takeUnitRow(data)));
  return data;
}

/** Lets the server carry out the crew's steps, but holds its answers back. Each is then passed on, or replaced, by a call. */
function holdAnswers() {
  // The real fetch is kept before the spy takes its place, or the mock would call itself without
  // end. Requests to other paths pass straight through, so dispatch still works while a step is
  // held.
  const send = global.fetch;
  const held: ((instead?: Response) => void)[] = [];
  jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (!String(input).includes('/update_unit_status_mdt')) return answer;
    // The default parameter makes held[0]() and held[0](undefined) pass on the real answer, while
    // held[0](response) puts that response in its place.
    return new Promise((pass) => held.push((instead = answer) => pass(instead)));
  });
  return held;
}

type Terminal = ReturnType<typeof createCrewTerminal>;

/**
 * Waits for the unit alone, so a test that needs the call waits for it itself. A second terminal
 * in the same test acts as a restarted app: only what the phone has stored carries over.
 */
async function openTerminal(changes?: Partial<CrewMember>): Promise<Terminal> {
  const terminal = createCrewTerminal();
  terminal.follow({ ...member, ...changes });
  await waitFor(() => expect(terminal.current().unit).not.toBeNull());
  return terminal;
}

async function newCall(): Promise<string> {
  const id = randomUuid();
  await service.from('cad_incidents').insert({ id, event_id: EVENT, call_type: 'HEAT' }).throwOnError();
  return id;
}

beforeAll(async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await service.from('events').insert({ bubble_id: EVENT, event_name: 'Fair', use_cad: true }).throwOnError();
  const shift = {
    bubble_id: 'maya',
    provider: MAYA,
    event: EVENT,
    status: 'In Progress',
    assigned_unit: UNIT,
  };
  const times = { shift_start_date: inHours(-2), shift_end_date: inHours(6), clock_in: inHours(-2) };
  await service
    .from('shifts')
    .insert({ ...shift, ...times })
    .throwOnError();
  const unit = { bubble_id: UNIT, event_id: EVENT, unit_id_searchable: 'CART 9', status: 'Available' };
  await service
    .from('cad_units')
    .insert({ ...unit, crew_1: 'maya' })
    .throwOnError();
  await signIn('maya@sentrova.test');
});

// Gives global.fetch back after holdAnswers. Otherwise the steps of later tests would be held,
// too, with nobody to let their answers through.
afterEach(() => jest.restoreAllMocks());

test('a call is announced once, however late somebody can see it, and again when it comes back', async () => {
  const id = await newCall();
  const terminal = await openTerminal();
  // Nothing can show the alert yet, because its listener is set only afterwards. Until then the
  // alert has to wait in the terminal.
  await dispatch({ status: 'Assigned', active_incident_id: id }, terminal);
  const seen: string[] = [];
  terminal.operations.setOnIncidentAssigned((incident) => seen.push(incident.id));
  await waitFor(() => expect(seen).toEqual([id]));

  const restarted = await openTerminal();
  restarted.operations.setOnIncidentAssigned((incident) => seen.push(incident.id));
  await restarted.operations.refresh();
  await terminal.operations.refresh();
  expect(seen).toEqual([id]);

  const cleared = jest.fn();
  terminal.operations.setOnIncidentCleared(cleared);
  await dispatch({ status: 'Available', active_incident_id: null }, terminal);
  expect(cleared).toHaveBeenCalledTimes(1);
  // The id is the same as before, but the call was withdrawn in between, which must also clear the
  // stored memory of it. Otherwise this alert would be taken for a repeat.
  await dispatch({ status: 'Assigned', active_incident_id: id }, terminal);
  await waitFor(() => expect(seen).toEqual([id, id]));

  terminal.operations.setSheetOpen(true);
  for (const status of ['En Route', 'On Scene', 'Available']) {
    expect(await terminal.operations.updateUnitStatus(status)).toMatchObject({ ok: true });
  }
  expect(terminal.current()).toMatchObject({ incident: null, isSheetOpen: false });
  const log = await fetchIncidentLogs(id);
  expect(log.slice(0, 3).map(({ action }) => action)).toEqual([
    'UNIT CART 9 ▶ AVAILABLE',
    'UNIT CART 9 ▶ ON SCENE',
    'UNIT CART 9 ▶ EN ROUTE',
  ]);
});

test('whoever hears of a call only when a colleague has set out is told once, but not who reported it', async () => {
  const id = await newCall();
  const terminal = await openTerminal();
  const seen: string[] = [];
  const show = (incident: { id: string }) => void seen.push(incident.id);
  terminal.operations.setOnIncidentAssigned(show);
  // No terminal is passed here, so this one never hears of Assigned: the first it sees of the call
  // is En Route. An alert tied to the status Assigned alone would miss it.
  await dispatch({ status: 'Assigned', active_incident_id: id });
  await dispatch({ status: 'En Route' }, terminal);
  await waitFor(() => expect(seen).toEqual([id]));
  await terminal.operations.refresh();
  const restarted = await openTerminal();
  restarted.operations.setOnIncidentAssigned(show);
  await restarted.operations.refresh();

  const own = await newCall();
  await dispatch({ status: 'Assigned', active_incident_id: own }, terminal);
  await waitFor(() => expect(seen).toEqual([id, own]));
  // This step is the crew's own and must not announce the call again. The Assigned that follows
  // has the same call id, but comes after the crew had set out, so it adds own a second time.
  expect(await terminal.operations.updateUnitStatus('En Route')).toMatchObject({ ok: true });
  await terminal.operations.refresh();
  // Dispatch sends the crew to the same call once more.
  await dispatch({ status: 'Assigned' }, terminal);
  await waitFor(() => expect(seen).toEqual([id, own, own]));

  await dispatch({ status: 'Available', active_incident_id: null }, terminal);
  const place = { eventId: EVENT, latitude: 40.5, longitude: -74 };
  // The user reports this call personally, and the unit is En Route with it without having been
  // Assigned. The terminal shows the call, but seen keeps its three entries.
  const reported = await generateFlagdown({ ...place, userId: MAYA, userInitials: 'MA', unitBubbleId: UNIT });
  await terminal.operations.refresh();
  expect(terminal.current()).toMatchObject({ unit: { status: 'En Route' }, incident: { id: reported.id } });
  await dispatch({ status: 'Available', active_incident_id: null }, terminal);
  expect(seen).toEqual([id, own, own]);
});

test.each([
  ['by a live row', 'Assigned'],
  ['by a read', 'En Route'],
])(
  'a crew on its way hears once, %s, that its call was closed, and is free in a step',
  async (how, status) => {
    const id = await newCall();
    const terminal = await openTerminal();
    const seen: string[] = [];
    const listen = ({ operations }: Terminal) => {
      operations.setOnIncidentAssigned((incident) => seen.push(`to ${incident.id}`));
      operations.setOnIncidentCleared((closed) => seen.push(`closed ${closed?.id}`));
    };
    listen(terminal);
    await dispatch({ status: 'Assigned', active_incident_id: id }, terminal);
    await dispatch({ status }, terminal);
    await waitFor(() => expect(seen).toEqual([`to ${id}`]));

    const close = service.from('cad_incidents').update({ status: 'Completed' }).eq('id', id);
    const { data: row } = await close.select().single().throwOnError();
    // With the live row, the terminal hears of the closing before the refresh, which must then not
    // announce it again. In the other case the refresh is the first to find it.
    if (how === 'by a live row') terminal.takeIncidentRow(row);
    await terminal.operations.refresh();
    const restarted = await openTerminal();
    listen(restarted);
    await restarted.operations.refresh();
    expect(seen).toEqual([`to ${id}`, `closed ${id}`]);
    // The call is closed, so the crew member may leave: no patient would be alone.
    expect(await terminal.operations.readCall()).toBeNull();

    expect(await terminal.operations.updateUnitStatus('Available')).toMatchObject({ ok: true });
    expect(terminal.current()).toMatchObject({ unit: { status: 'Available' }, incident: null });
    const { data: call } = await service.from('cad_incidents').select('status').eq('id', id).single();
    expect(call).toEqual({ status: 'Completed' });
  },
);

test('an app that starts without a network shows the call that the crew was sent to', async () => {
  const id = await newCall();
  const terminal = await openTerminal();
  await dispatch({ status: 'Assigned', active_incident_id: id }, terminal);
  await waitFor(() => expect(terminal.current().incident?.id).toBe(id));

  // The server refuses here, since the client goes on trying for half a minute after any other failure.
  await backend.fault({ kind: 'refuse', path: '/rest/', times: null });
  // openTerminal returns only once there is a unit, and no read can succeed here, so the unit must
  // come from what the terminal before has left on the phone.
  const restarted = await openTerminal();
  await restarted.operations.refresh();
  expect(restarted.current()).toMatchObject({ unit: { status: 'Assigned' }, incident: { id } });
  expect(restarted.current().failed).toBe(true);

  // Another user on the same phone must not get the stored unit. Here readCall returns undefined,
  // as nothing could be read, while the null further down means that a read found no call to stay
  // for.
  const colleague = createCrewTerminal();
  colleague.follow({ ...member, userId: '1700000000000x000000000000000002' as never });
  expect(await colleague.operations.readCall()).toBeUndefined();
  expect(colleague.current().unit).toBeNull();

  await backend.liftFaults();
  await dispatch({ status: 'Available', active_incident_id: null });
  expect(await restarted.operations.readCall()).toBeNull();
  expect(restarted.current()).toMatchObject({ unit: { status: 'Available' }, incident: null });
});

test('a call is left only by the last of the crew, or where nobody knows who else is there', async () => {
  const id = await newCall();
  const terminal = await openTerminal();
  await dispatch({ status: 'On Scene', active_incident_id: id });
  const crew = (isOwenHere: boolean) => [
    { bubble_user_id: MAYA, checked_in: true },
    { bubble_user_id: OWEN, checked_in: isOwenHere },
  ];
  const left = [];
  for (const crew_data of [null, crew(true), crew(false)]) {
    // Only the database changes, so readCall must read the crew anew. With null the crew is
    // unknown and the call is returned; with Owen checked in, Maya may leave and no id comes back;
    // without him she is the last and gets the call.
    await dispatch({ crew_data });
    left.push((await terminal.operations.readCall())?.id);
  }
  expect(left).toEqual([id, undefined, id]);
  await dispatch({ status: 'Available', active_incident_id: null }, terminal);
});

test('a step that the server refuses is taken back', async () => {
  const terminal = await openTerminal();
  // The unit is on no call here. 23514 is the Postgres code for a violated check constraint. It is
  // passed on to the caller, and the step is dropped.
  expect(await terminal.operations.updateUnitStatus('On Scene')).toMatchObject({ ok: false, code: '23514' });
  expect(terminal.current()).toMatchObject({ ownStep: null, unit: { status: 'Available' } });
});

test.each([
  ['late answer', undefined],
  ['late failure', new Response('{"message":"Failed"}', { status: 400 })],
])('a step ends with newer news, and its %s leaves the next step as it is', async (_how, late) => {
  const terminal = await openTerminal();
  const held = holdAnswers();
  const step = async (status: string) => {
    // The count is taken before the step starts. Waiting for one more held answer makes sure that
    // the server has dealt with the step before the test goes on.
    const [count, result] = [held.length, terminal.operations.updateUnitStatus(status)];
    await waitFor(() => expect(held).toHaveLength(count + 1));
    // The promise is wrapped in an object, because an async function waits for a promise that it
    // returns. Returned bare, it would block the test until the held answer is let through.
    return { result };
  };
  await dispatch({ status: 'Assigned', active_incident_id: await newCall() }, terminal);
  const older = await dispatch({ post: 'Gate 1' });
  const first = await step('En Route');
  // This row was read before the step and still says Assigned. Its post is taken over, but it must
  // not end the step.
  await terminal.takeUnitRow(older);
  expect(terminal.current()).toMatchObject({ unit: { post: 'Gate 1' }, ownStep: { status: 'En Route' } });
  // This row was written after the step, so it already says En Route. It ends the step and settles
  // its result, although held[0] hasn't been called.
  await dispatch({ current_latitude: 40.5 }, terminal);
  expect(await first.result).toMatchObject({ ok: true, unit: { status: 'En Route' } });
  expect(terminal.current()).toMatchObject({ unit: { status: 'En Route' }, ownStep: null });

  await dispatch({ post: 'Gate 2' }, terminal);
  const second = await step('On Scene');
  // The answer to the first step comes while the second is under way. Neither the real answer nor
  // the 400 may end the second step or undo the post Gate 2.
  held[0]!(late);
  await new Promise((done) => setTimeout(done, 200));
  expect(terminal.current()).toMatchObject({ unit: { post: 'Gate 2' }, ownStep: { status: 'On Scene' } });
  held[1]!();
  expect(await second.result).toMatchObject({ ok: true });
  expect(terminal.current()).toMatchObject({ unit: { status: 'On Scene' }, ownStep: null });

  // Dispatch takes the call back before the answer comes.
  const third = await step('Patient Contact');
  await dispatch({ status: 'Available', active_incident_id: null, post: null }, terminal);
  expect(terminal.current()).toMatchObject({ unit: { status: 'Available' }, incident: null, ownStep: null });
  expect(await third.result).toMatchObject({ ok: true });
  held[2]!();
});

test('a step for the call before leaves the unit on its new one, which the crew then hears of', async () => {
  const [first, second] = [await newCall(), await newCall()];
  const terminal = await openTerminal();
  const seen: string[] = [];
  terminal.operations.setOnIncidentAssigned((incident) => seen.push(incident.id));
  await dispatch({ status: 'Assigned', active_incident_id: first }, terminal);
  await dispatch({ status: 'Assigned', active_incident_id: second });
  // The terminal still shows the first call, so this step is meant for that one. The server
  // already has the unit on the second and leaves it Assigned there, yet the step counts as ok.
  expect(await terminal.operations.updateUnitStatus('En Route')).toMatchObject({ ok: true });
  expect(terminal.current()).toMatchObject({ unit: { status: 'Assigned' }, incident: { id: second } });
  await waitFor(() => expect(seen).toEqual([first, second]));

  // A colleague has already set out for the next call.
  await dispatch({ status: 'En Route', active_incident_id: first });
  expect(await terminal.operations.updateUnitStatus('En Route')).toMatchObject({ ok: true });
  expect(terminal.current()).toMatchObject({ unit: { status: 'En Route' }, incident: { id: first } });
  await dispatch({ status: 'Available', active_incident_id: null });
});

test('a new post waits for the end of the call, and is announced once', async () => {
  const terminal = await openTerminal();
  const posts: string[] = [];
  terminal.operations.setOnPostAssigned((name) => posts.push(name));
  await dispatch({ status: 'Assigned', active_incident_id: await newCall(), post: 'Post 1' }, terminal);
  await terminal.operations.refresh();
  expect(terminal.current().unit?.post).toBe('Post 1');
  expect(posts).toEqual([]);

  const places = () => service.from('incident_locations');
  const place = { event: EVENT, name: 'Post 1', lat: 1, lng: 2 };
  await places().insert(place).throwOnError();
  await terminal.operations.refresh();
  await waitFor(() => expect(terminal.current().postLocation).toMatchObject({ lat: 1 }));
  // The place changes under the same name, so a location that was looked up once must not be kept
  // for good: the next refresh has to bring lat 3 instead of 1.
  await places().update({ lat: 3 }).eq('name', 'Post 1').throwOnError();
  await terminal.operations.refresh();
  await waitFor(() => expect(terminal.current().postLocation).toMatchObject({ lat: 3 }));

  await dispatch({ status: 'Available', active_incident_id: null }, terminal);
  await waitFor(() => expect(posts).toEqual(['Post 1']));
  const restarted = await openTerminal();
  restarted.operations.setOnPostAssigned((name) => posts.push(name));
  await restarted.operations.refresh();
  expect(posts).toEqual(['Post 1']);
});

test('a post that nobody has seen when a call comes waits for its end, too', async () => {
  const terminal = await openTerminal();
  await dispatch({ status: 'Available', active_incident_id: null, post: 'Gate 4' }, terminal);
  await dispatch({ status: 'Assigned', active_incident_id: await newCall() }, terminal);
  const seen: string[] = [];
  // Maya unlocks her phone, so that alerts can show.
  terminal.operations.setOnPostAssigned((name) => seen.push(name));
  // The listener for posts is set first, so Gate 4 would come first if a waiting alert went out as
  // soon as it could. It has to be held back until the call ends.
  terminal.operations.setOnIncidentAssigned(({ callType }) => seen.push(callType!));
  await waitFor(() => expect(seen).toEqual(['HEAT']));
  await dispatch({ status: 'Available', active_incident_id: null }, terminal);
  await waitFor(() => expect(seen).toEqual(['HEAT', 'Gate 4']));
});

test('a post waits for the end of a break, whose own alert it doesn’t hide', async () => {
  const terminal = await openTerminal();
  await dispatch({ status: 'Assigned', active_incident_id: await newCall() }, terminal);
  await dispatch({ post: 'Post 2' }, terminal);
  await dispatch({ status: 'OOS - Meal Break', active_incident_id: null }, terminal);
  const seen: string[] = [];
  // Maya unlocks her phone, so that alerts can show.
  terminal.operations.setOnOosAssigned(({ reason }) => seen.push(reason));
  terminal.operations.setOnPostAssigned((name) => seen.push(name));
  await terminal.operations.refresh();
  expect(seen).toEqual(['OOS - Meal Break']);
  await dispatch({ status: 'Available' }, terminal);
  await waitFor(() => expect(seen).toEqual(['OOS - Meal Break', 'Post 2']));

  // This post hasn't been seen by anybody when the break begins.
  terminal.operations.setOnPostAssigned(null);
  // With no listener, Dock 3 has to wait. The listener returns during the break, so this checks
  // that a break also holds back an alert that was already waiting, and not only a new one.
  await dispatch({ post: 'Dock 3' }, terminal);
  await dispatch({ status: 'OOS - Meal Break' }, terminal);
  terminal.operations.setOnPostAssigned((name) => seen.push(name));
  expect(seen.slice(2)).toEqual(['OOS - Meal Break']);
  await dispatch({ status: 'Available' }, terminal);
  await waitFor(() => expect(seen.slice(2)).toEqual(['OOS - Meal Break', 'Dock 3']));

  // A crew that logs off after its break isn't sent to the new post.
  await dispatch({ status: 'OOS - Meal Break' }, terminal);
  await dispatch({ post: 'Gate 5' }, terminal);
  // Logging off ends the break, but announces neither Gate 5 nor itself, so the break stays the
  // only new entry in seen.
  await dispatch({ status: 'OOS - Logged Off' }, terminal);
  await terminal.operations.refresh();
  expect(seen.slice(4)).toEqual(['OOS - Meal Break']);
  await dispatch({ status: 'Available', post: null }, terminal);
});

test('a push rings for the latest call while reads fail, unless that was shown', async () => {
  const terminal = await openTerminal();
  const rung: string[] = [];
  // This function is kept in a module variable that outlives the test, so it is set back to null
  // at the end.
  setShowCallNumber((incidentNum) => rung.push(incidentNum));
  terminal.operations.setOnIncidentAssigned(({ incidentNum }) => rung.push(`shown ${incidentNum}`));
  const ids = [await newCall(), await newCall(), await newCall(), await newCall()];
  // hear picks from ids in the order of creation, while the numbers are sorted. The two lists
  // match by index only as long as incident_num rises with each new call.
  const calls = service.from('cad_incidents').select('incident_num').in('id', ids).order('incident_num');
  const numbers = (await calls.throwOnError()).data.map(({ incident_num }) => String(incident_num));
  const [first, second, third, fourth] = numbers as [string, string, string, string];
  // Units and shifts can't be read. The first two calls still come by the live connection.
  for (const table of ['cad_units', 'shifts'])
    await backend.fault({ kind: 'refuse', path: `/rest/v1/${table}`, times: null, delayMs: 500 });
  const unit = terminal.current().unit!;
  // Builds the row by hand, since dispatch goes through cad_units, which is refused now. It has
  // only the columns that change, and never reaches the database.
  const hear = (index: number) => {
    const changed = { status: 'Assigned', active_incident_id: ids[index], status_changed_at: inHours(0) };
    return terminal.takeUnitRow({ id: unit.id, ...changed });
  };
  // Not awaited, since the reads take half a second to fail. Both live rows arrive meanwhile, so
  // by the time the push could ring, its call has been shown.
  const early = terminal.hearOfCall(first);
  await hear(0);
  await hear(1);
  await early;
  await Promise.all([terminal.hearOfCall(first), terminal.hearOfCall(second)]);
  expect(rung).toEqual([`shown ${first}`, `shown ${second}`]);

  // The last two calls are announced by pushes only.
  await Promise.all([terminal.hearOfCall(third), terminal.hearOfCall(fourth)]);
  expect(rung.slice(2)).toEqual([fourth]);
  await backend.liftFaults();
  setShowCallNumber(null);
});

test('whoever joins a crew at its patient hears of the call by its push alone, and once', async () => {
  const id = await newCall();
  await dispatch({ status: 'On Scene', active_incident_id: id });
  const { data: call } = await service.from('cad_incidents').select().eq('id', id).single().throwOnError();
  const incidentNum = String(call.incident_num);
  const rung: string[] = [];
  setShowCallNumber((number) => rung.push(number));
  const open = async () => {
    const terminal = await openTerminal();
    terminal.operations.setOnIncidentAssigned((incident) => rung.push(incident.id));
    await terminal.operations.refresh();
    return terminal;
  };
  const terminal = await open();
  // This push was sent when Maya's colleague was sent to the call, and comes late, once the network is back.
  await terminal.hearOfCall(incidentNum);
  expect(rung).toEqual([]);
  // The same number with true as the second argument announces the call, although the unit is
  // already On Scene. It goes to the terminal's listener, so rung gets the id and not the number.
  await terminal.hearOfCall(incidentNum, true);
  await (await open()).hearOfCall(incidentNum, true);
  // Maya undoes her check-in, and checks in again.
  terminal.follow(null);
  terminal.follow({ ...member, checkedInAt: inHours(0) });
  await terminal.hearOfCall(incidentNum, true);
  expect(rung).toEqual([id]);

  // The phone doesn't know yet that its owner has come to work.
  await createCrewTerminal().hearOfCall(incidentNum, true);
  // The last terminal was never given a member to follow, so it has no unit to read and falls back
  // to the number, although the id was announced before.
  expect(rung).toEqual([id, incidentNum]);
  setShowCallNumber(null);
  await dispatch({ status: 'Available', active_incident_id: null });
});

test('a push rings while reads hang, and what was read before it is not announced after it', async () => {
  const [before, id] = [await newCall(), await newCall()];
  const terminal = await openTerminal();
  await terminal.operations.refresh();
  const rung: string[] = [];
  setShowCallNumber((incidentNum) => rung.push(incidentNum));
  terminal.operations.setOnIncidentAssigned((incident) => rung.push(incident.id));
  const { data: call } = await service.from('cad_incidents').select().eq('id', id).single().throwOnError();

  await dispatch({ status: 'Assigned', active_incident_id: before });
  // Only one read of cad_incidents is slow. The pause after the refresh has started lets that read
  // use up the fault while the unit is still on the earlier call.
  await backend.fault({ kind: 'slow', path: '/rest/v1/cad_incidents', times: 1, delayMs: 4_000 });
  const reading = terminal.operations.refresh();
  await new Promise((done) => setTimeout(done, 500));
  await dispatch({ status: 'Assigned', active_incident_id: id });
  await terminal.hearOfCall(String(call.incident_num));
  // The push doesn't wait for the hanging read, so the number rings first. The alert with the id
  // follows later, and the call in before, which the unit has left, is never announced here.
  expect(rung).toEqual([String(call.incident_num)]);
  await reading;
  await waitFor(() => expect(rung).toEqual([String(call.incident_num), id]));

  // A new call doesn't wait until the crew's own step has been sent, and is announced once.
  await backend.fault({
    kind: 'slow',
    path: '/rest/v1/rpc/update_unit_status_mdt',
    times: 1,
    delayMs: 4_000,
  });
  const step = terminal.operations.updateUnitStatus('En Route');
  const { data: earlier } = await service
    .from('cad_incidents')
    .select('incident_num')
    .eq('id', before)
    .single()
    .throwOnError();
  await dispatch({ status: 'Assigned', active_incident_id: before });
  await terminal.hearOfCall(String(earlier.incident_num));
  const next = await newCall();
  await dispatch({ status: 'Assigned', active_incident_id: next }, terminal);
  // The live row ends the step before its answer is there. That answer arrives at the next await
  // and must not put the unit back on an earlier call.
  expect(terminal.current()).toMatchObject({ ownStep: null, incident: { id: next } });
  await step;
  await terminal.operations.refresh();
  expect(terminal.current()).toMatchObject({ unit: { status: 'Assigned' }, incident: { id: next } });
  expect(rung.slice(2)).toEqual([before, next]);
  setShowCallNumber(null);
  await dispatch({ status: 'Available', active_incident_id: null });
});

test('whoever puts off getting ready is asked again only when they or the unit start anew', async () => {
  const terminal = await openTerminal();
  await dispatch({ status: 'Start of Shift' }, terminal);
  await waitFor(() => expect(terminal.current().showReadyUp).toBe(true));
  terminal.operations.dismissReadyUp();
  await terminal.operations.refresh();
  const restarted = await openTerminal();
  await restarted.operations.refresh();
  expect([terminal.current().showReadyUp, restarted.current().showReadyUp]).toEqual([false, false]);
  // Only checkedInAt differs from the restarted terminal, which still knew of the dismissal, and
  // that is enough to ask again.
  const checkedInAgain = await openTerminal({ checkedInAt: inHours(0) });
  await waitFor(() => expect(checkedInAgain.current().showReadyUp).toBe(true));

  const outOfService = jest.fn();
  terminal.operations.setOnOosAssigned(outOfService);
  await dispatch({ status: 'OOS - Meal Break' }, terminal);
  expect(outOfService).toHaveBeenCalledWith(expect.objectContaining({ reason: 'OOS - Meal Break' }));
  // Leaving Start of Shift and coming back to it undoes the dismissal, too, without a new
  // check-in.
  await dispatch({ status: 'Start of Shift' }, terminal);
  await waitFor(() => expect(terminal.current().showReadyUp).toBe(true));
});

test('a call stays open through the next shift at the same place, but not at another', async () => {
  const id = await newCall();
  const terminal = await openTerminal();
  await dispatch({ status: 'Assigned', active_incident_id: id }, terminal);
  terminal.operations.setSheetOpen(true);
  const next = { ...member, shiftId: 'maya-next', checkedInAt: inHours(0) };
  const row = { bubble_id: next.shiftId, provider: MAYA, event: EVENT, assigned_unit: UNIT };
  await service.from('shifts').insert(row).throwOnError();
  const seen: unknown[] = [];
  const stop = terminal.subscribe(() => seen.push(terminal.current().isSheetOpen));
  terminal.follow(next);
  await terminal.operations.refresh();
  stop();
  // Each state on the way counts, not just the last: a single false would mean that the sheet
  // closed and opened again. An empty list would fail, too.
  expect(new Set(seen)).toEqual(new Set([true]));
  expect(terminal.current()).toMatchObject({ unit: { status: 'Assigned' }, incident: { id } });

  terminal.follow({ ...next, shiftId: 'maya-elsewhere', unitId: 'another-unit' });
  // Checked without waiting, so the old unit, call and sheet have to be gone as soon as follow
  // returns.
  expect(terminal.current()).toMatchObject({ unit: null, incident: null, isSheetOpen: false });
});

test('news that only tell where the unit is leave all as it is', async () => {
  const terminal = await openTerminal();
  await dispatch({ crew_data: [{ bubble_user_id: OWEN, checked_in: true }] }, terminal);
  const { unit } = terminal.current();
  expect(unit?.crewData).toHaveLength(1);
  await dispatch({ current_latitude: 40.5 }, terminal);
  // toBe asks for the very same object, not an equal one. A new object for each position would
  // look like a change to whoever compares units by identity, as React hooks do with their
  // dependencies.
  expect(terminal.current().unit).toBe(unit);
});
