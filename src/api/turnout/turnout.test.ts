/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { hear } from '@/testing/hear';
import { inHours } from '@/testing/inHours';

import { handOverBlocks } from '../../../backend/papers/narcoticsLog';

import { activateUnitStartOfShift, eventCrews, type UnitTour } from './crews';
import { changesOf } from './equipment';
import {
  equippedOf,
  isMissingAmong,
  nextStepOf,
  searchStaff,
  staffRows,
  tourKey,
  tourOf,
  toursOfToday,
} from './roster';
import {
  eventTurnouts,
  fetchOwnEquipment,
  providerTurnout,
  returnItems,
  saveTurnout,
  turnoutLog,
  type CrewTurnout,
} from './turnouts';

/**
 * Three points joined by two straight lines. The value is handed in as a witness's signature and
 * expected back unchanged from the log, so the tests compare whole strings.
 */
const SIGNATURE = 'M 10.0 20.0 L 60.5 44.0 L 90.0 12.0';
/**
 * Maps each first name to the id that the turnout functions take. Two people with the same first
 * name would leave just the later one here, and a misspelt name gives undefined in spite of the
 * "!".
 */
const people: Record<string, string> = {};
let eventId: string;

// Runs once for all the tests, and what one test writes is still there for the next. The kit that
// Hana gets at the end of the first test, for example, is named in a "Modified" entry several
// tests later. Moving a test or running it alone can therefore change its result.
beforeAll(async () => {
  const service = backend.serviceClient();
  const { data } = await service.from('users').select('first_name, bubble_user_id').throwOnError();
  for (const { first_name, bubble_user_id } of data) people[first_name] = bubble_user_id;
  // The event is the one that FIELD 7 belongs to. With no such unit, or with two, single() fails
  // and the setup stops here, before any test could run without an event id.
  const { data: unit } = await service
    .from('cad_units')
    .select('event_id')
    .eq('unit_id_searchable', 'FIELD 7')
    .single()
    .throwOnError();
  eventId = unit.event_id;
});

/**
 * Each call draws a new request id. A test that wants to send the same request again must keep the
 * returned object and pass it twice. Without a witness the field is undefined, and saveTurnout and
 * returnItems then leave both witness parameters out of the call.
 */
const request = (witness?: string, signature = SIGNATURE) => ({
  requestId: crypto.randomUUID(),
  eventId,
  witness: witness ? { id: people[witness]!, signature } : undefined,
});
const held = (name: string) => providerTurnout(eventId, people[name]!).load();
/**
 * The log comes newest first, so this gives the latest entries, and expected lists read backwards
 * in time.
 */
const log = async (count: number) =>
  (await turnoutLog(eventId).load()).slice(0, count).map(({ action, details }) => [action, details]);

test('a kit goes out and comes back, each time before a witness, and a repeated request counts once', async () => {
  await signIn('marcus@sentrova.test');
  const kit = request('Owen');
  const changes = { radioNumber: 'CH-14', aed: true, narcoticsKit: true };
  await saveTurnout(people.Hana!, changes, kit);
  // The same object goes out again, so its id is the same and the call resolves without effect.
  // With a fresh id it would be refused, as the second kit below is.
  await saveTurnout(people.Hana!, changes, kit);
  expect(await log(2)).toEqual([
    ['narcotics_signed_in', 'Narcotics kit signed in — witness: Owen Reid'],
    ['issued', 'Issued to Hana Wells: Radio CH-14, AED, Narcotics Kit'],
  ]);
  // No unit was passed to saveTurnout. It is filled in on the backend's side when the equipment
  // goes out.
  expect(await held('Hana')).toMatchObject({ narcoticsKit: true, unitIdSearchable: 'FIELD 7' });

  // A kit only goes back before a witness. A second kit is refused, since nobody could tell the two apart.
  await expect(saveTurnout(people.Hana!, { narcoticsKit: false }, request())).rejects.toThrow('"Return"');
  await expect(saveTurnout(people.Hana!, { narcoticsKit: true }, request('Maya'))).rejects.toThrow('already');
  const { id } = (await held('Hana'))!;
  // The AED needs no witness, but it is named together with the kit. The refusal must hold for
  // both, which the next expectation checks: no item may come back alone.
  await expect(returnItems(id, ['aed', 'narcotics_kit'], request())).rejects.toThrow('witness');
  expect(await held('Hana')).toMatchObject({ aed: true, narcoticsKit: true });

  const back = request('Maya');
  await returnItems(id, ['aed', 'narcotics_kit'], back);
  await returnItems(id, ['aed', 'narcotics_kit'], back);
  // The third entry is still the kit going out. Had the repeated return been logged too, that
  // entry would have been pushed further down.
  expect(await log(3)).toEqual([
    ['narcotics_signed_out', 'Narcotics Kit returned for Hana Wells'],
    ['returned', 'AED returned for Hana Wells'],
    ['narcotics_signed_in', 'Narcotics kit signed in — witness: Owen Reid'],
  ]);
  expect(await held('Hana')).toMatchObject({ status: 'active', radioNumber: 'CH-14' });
  // The radio is the last thing Hana has, so this return also turns the status to "returned".
  // Before it, the AED and the kit were back and the turnout stayed active.
  await returnItems(id, ['radio_number'], request());
  expect(await held('Hana')).toMatchObject({ status: 'returned', radioNumber: null });
  await expect(returnItems(id, ['radio_number'], request())).rejects.toThrow('already');

  // The next kit goes out before its own witness, and the paper keeps every signature.
  await saveTurnout(people.Hana!, { narcoticsKit: true }, request('Grace', 'M 1.0 1.0 L 2.0 2.0'));
  // Signatures are not among the columns that turnoutLog selects, so the table is read directly.
  // The pattern matches kits going out and coming back, but not "issued" or "returned", and the
  // order here is oldest first.
  const { data } = await backend
    .serviceClient()
    .from('crew_turnout_logs')
    .select('witness_name, witness_signature')
    .like('action', 'narcotics%')
    .order('logged_at')
    .throwOnError();
  expect(data).toEqual([
    { witness_name: 'Owen Reid', witness_signature: SIGNATURE },
    { witness_name: 'Maya Torres', witness_signature: SIGNATURE },
    { witness_name: 'Grace Lin', witness_signature: 'M 1.0 1.0 L 2.0 2.0' },
  ]);
});

// Each row holds the words for the title, the witness, the signature and a part of the expected
// message. The first four rows have a valid signature, so the person must be the reason for the
// refusal. The last three have Owen, who is accepted in other tests, so it must be the signature.
test.each([
  ['who hands it out', 'Marcus', SIGNATURE, 'different person'],
  ['who gets it', 'Milo', SIGNATURE, 'different person'],
  ['somebody deactivated', 'Nico', SIGNATURE, 'active staff'],
  ['a client', 'Vera', SIGNATURE, 'active staff'],
  ['who hasn’t signed', 'Owen', '', 'signature'],
  ['what isn’t drawn', 'Owen', 'M <script>', 'signature'],
  ['what no paper could draw', 'Owen', 'M ML..--', 'signature'],
])('%s is no witness', async (_who, witness, signature, message) => {
  await signIn('marcus@sentrova.test');
  const kit = request(witness, signature);
  await expect(saveTurnout(people.Milo!, { narcoticsKit: true }, kit)).rejects.toThrow(message);
  // Milo has had nothing up to this point, so null shows that a refused request doesn't even leave
  // an empty turnout behind.
  expect(await held('Milo')).toBeNull();
});

test('whoever goes home can learn what they still have, and nobody else does', async () => {
  await signIn('owen@sentrova.test');
  expect(await fetchOwnEquipment(eventId)).toBe('Radio CH-12, Medical Bag, AED');
  // Owen only has this event's equipment at the next one if he has come straight from here.
  expect(await fetchOwnEquipment('elsewhere')).toBeNull();
  const shift = { bubble_id: 'before', event: eventId, provider: people.Owen, status: 'Completed' };
  const worked = { clock_in: inHours(-5), clock_out: inHours(-1) };
  await backend
    .serviceClient()
    .from('shifts')
    .insert({ ...shift, ...worked })
    .throwOnError();
  // The same question was answered with null before the shift was added. The completed shift at
  // this event is the sole difference.
  expect(await fetchOwnEquipment('elsewhere')).toBe('Radio CH-12, Medical Bag, AED');
  await signIn('maya@sentrova.test');
  // The function takes no person, just the event. Whose equipment it names follows from who is
  // signed in.
  expect(await fetchOwnEquipment(eventId)).toBeNull();
});

test('two who change somebody’s equipment at once don’t undo each other', async () => {
  await signIn('marcus@sentrova.test');
  // Loaded once and used for both changes below, as if two people had opened the form at the same
  // moment. Loading it again before the second change would defeat the test.
  const before = await held('Owen');
  expect(before).toMatchObject({ radioNumber: 'CH-12', medicalBag: true, wheelchair: false });
  await saveTurnout(people.Owen!, changesOf({ radioNumber: 'CH-20', medicalBag: true }, before), request());
  await signIn('dario@sentrova.test');
  // Dario's form knows nothing of CH-20, since its starting point still says CH-12. Because he
  // entered no radio, none is sent, and Marcus's number stands. Owen had an AED already, so only
  // the wheelchair appears in the log.
  await saveTurnout(people.Owen!, changesOf({ wheelchair: true, aed: true }, before), request());
  expect(await held('Owen')).toMatchObject({ radioNumber: 'CH-20', medicalBag: true, wheelchair: true });
  const { data } = await backend
    .serviceClient()
    .from('crew_turnout_logs')
    .select('actor_name, changes')
    .eq('provider_id', people.Owen!)
    .eq('action', 'modified')
    .order('logged_at')
    .throwOnError();
  expect(data).toEqual([
    { actor_name: 'Marcus Hale', changes: { radio_number: { old: 'CH-12', new: 'CH-20' } } },
    { actor_name: 'Dario Petrov', changes: { wheelchair: { old: false, new: true } } },
  ]);
});

test('what was returned stays returned until something goes out again', async () => {
  await signIn('marcus@sentrova.test');
  // Compares with what Milo holds at the moment of each call, unlike the test above, which keeps
  // one old state on purpose.
  const save = async (entered: Parameters<typeof changesOf>[0]) =>
    saveTurnout(people.Milo!, changesOf(entered, await held('Milo')), request());
  await save({ radioNumber: 'CH-30', vehicleId: 'Cart-07' });
  await returnItems((await held('Milo'))!.id, ['radio_number'], request());
  // Nothing at all, a care level alone and a blank vehicle: none of them hands anything out, so
  // none may make a returned turnout active again.
  for (const entered of [{}, { careLevel: 'ALS' }, { vehicleId: ' ' }]) {
    await expect(save(entered)).rejects.toThrow('Milo Grant has returned everything');
  }
  // The vehicle isn't among the returnable items, so it stays on a returned turnout. The care
  // level is null because the refused save with "ALS" wrote nothing.
  expect(await held('Milo')).toMatchObject({ status: 'returned', vehicleId: 'Cart-07', careLevel: null });
  // Milo gets the same vehicle for the next tour.
  await save({ vehicleId: 'Cart-07' });
  expect(await held('Milo')).toMatchObject({ status: 'active', radioNumber: null });
});

test('the roster names today’s crews, and a unit whose crew has its equipment goes into service', async () => {
  await signIn('dario@sentrova.test');
  const { roster, tours } = await eventCrews(eventId).load();
  const field = tours.find(({ unitIdSearchable }) => unitIdSearchable === 'FIELD 7')!;
  // toMatchObject compares arrays by length too, so the crew is exactly these two, in this order.
  expect(field).toMatchObject({
    unitStatus: 'OOS - Logged Off',
    crew: [{ name: 'Milo Grant' }, { name: 'Hana Wells', role: 'EMT', clockIn: null }],
  });
  expect(roster.find(({ fullName }) => fullName === 'Hana Wells')).toMatchObject({
    assignedUnit: field.unitBubbleId,
    unitIdSearchable: 'FIELD 7',
  });
  // The next crew comes half an hour before this one leaves. Its equipment can wait.
  const relief = {
    bubble_id: 'relief',
    event: eventId,
    assigned_unit: field.unitBubbleId,
    provider: people.Grace,
    status: 'Assigned',
    shift_start_date: new Date(Date.parse(field.tourEnd!) - 30 * 60_000),
    shift_end_date: inHours(20),
  };
  await backend.serviceClient().from('shifts').insert(relief).throwOnError();
  const crews = (await eventCrews(eventId).load()).tours.filter(
    ({ unitBubbleId }) => unitBubbleId === field.unitBubbleId,
  );
  // The two shifts overlap by 30 minutes, and still Grace forms a tour of her own instead of
  // joining the crew that is leaving.
  expect(crews.map(({ crew }) => crew.map(({ name }) => name))).toEqual([
    ['Milo Grant', 'Hana Wells'],
    ['Grace Lin'],
  ]);
  const activate = () => activateUnitStartOfShift(eventId, field.unitBubbleId);
  // Sets the status directly in the table, without a return request, so the test can switch it
  // there and back.
  const ofHana = (status: string) =>
    backend
      .serviceClient()
      .from('crew_turnouts')
      .update({ status })
      .match({ event_id: eventId, provider_id: people.Hana })
      .throwOnError();
  // The unit could be activated until Hana gave her equipment back.
  await ofHana('returned');
  // The message ends after Hana. Grace has no part in it, although she is assigned to the same
  // unit, because her tour comes later.
  await expect(activate()).rejects.toThrow('No equipment yet: Hana Wells.');
  // A unit doesn't wait for somebody who can't be given equipment.
  const setLevel = (user_level: number) =>
    backend
      .serviceClient()
      .from('users')
      .update({ user_level })
      .eq('bubble_user_id', people.Hana)
      .throwOnError();
  await setLevel(1);
  const { tours: without } = await eventCrews(eventId).load();
  expect(without.find(({ unitIdSearchable }) => unitIdSearchable === 'FIELD 7')!.crew).toMatchObject([
    { name: 'Milo Grant' },
  ]);
  // Both values must be put back before activating: with the level restored Hana belongs to the
  // crew again, and the unit would wait for her if her turnout were still "returned".
  await setLevel(3);
  await ofHana('active');
  await activate();
  const again = await eventCrews(eventId).load();
  expect(again.tours.find(({ unitIdSearchable }) => unitIdSearchable === 'FIELD 7')).toMatchObject({
    unitStatus: 'Start of Shift',
  });
});

test('somebody without a full name is “Unknown” in both lists and in the log', async () => {
  await signIn('dario@sentrova.test');
  const name = (full_name: string | null) =>
    backend
      .serviceClient()
      .from('users')
      .update({ full_name })
      .eq('bubble_user_id', people.Hana)
      .throwOnError();
  await name(null);
  const { roster, tours } = await eventCrews(eventId).load();
  await saveTurnout(people.Hana!, { radioNumber: 'CH-1' }, request());
  await saveTurnout(people.Milo!, { narcoticsKit: true }, request('Hana'));
  await returnItems((await held('Milo'))!.id, ['narcotics_kit'], request('Hana'));
  const logged = (await log(5)).map(([, details]) => details);
  // The name is restored before the first expectation, so that one that fails doesn't leave Hana
  // nameless for the tests that follow. What is checked below was loaded while she had no name.
  await name('Hana Wells');
  expect(roster.find(({ id }) => id === people.Hana)?.fullName).toBe('Unknown');
  const crew = tours.flatMap((tour) => tour.crew);
  expect(crew.find(({ providerId }) => providerId === people.Hana)?.name).toBe('Unknown');
  // arrayContaining asks for these three in any order and lets the other entries pass.
  expect(logged).toEqual(
    expect.arrayContaining([
      'Modified for Unknown: Radio CH-1, Narcotics Kit',
      'Narcotics kit signed in — witness: Unknown',
      'Narcotics kit returned — witness: Unknown',
    ]),
  );
});

test('a radio number that is corrected after its holder has gone home stays with their unit', async () => {
  await signIn('marcus@sentrova.test');
  await saveTurnout(people.Hana!, { radioNumber: 'CH-2' }, request());
  await backend
    .serviceClient()
    .from('shifts')
    .update({ clock_in: inHours(-2), clock_out: inHours(-1) })
    .match({ event: eventId, provider: people.Hana })
    .throwOnError();
  // By now Hana's shift has ended. The correction must not work out her unit afresh and lose it,
  // but keep the one from when she was on duty.
  await saveTurnout(people.Hana!, { radioNumber: 'CH-3' }, request());
  expect(await held('Hana')).toMatchObject({ radioNumber: 'CH-3', unitIdSearchable: 'FIELD 7' });
});

test('a roster that is open learns who comes and who doesn’t, but not of every step that a unit goes', async () => {
  await signIn('dario@sentrova.test');
  const service = backend.serviceClient();
  const tonight = {
    bubble_id: 'tonight',
    event: eventId,
    provider: people.Grace,
    status: 'Assigned',
    shift_start_date: inHours(12),
    shift_end_date: inHours(20),
  };
  const setDisabled = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('bubble_user_id', people.Grace).throwOnError();
  const { follows, take } = eventCrews(eventId);
  const heard = await hear(follows!);
  await heard.after(() => service.from('shifts').insert(tonight).throwOnError());
  await heard.after(() => setDisabled(true));
  await heard.after(() => setDisabled(false));
  await heard.after(() =>
    service.from('shifts').update({ status: 'Unpublished' }).eq('bubble_id', 'tonight').throwOnError(),
  );
  heard.stop();

  const { data: row } = await service
    .from('cad_units')
    .update({ current_latitude: 40.5 })
    .eq('unit_id_searchable', 'MEDIC 2')
    .select()
    .single()
    .throwOnError();
  // The function is called directly with the updated row, without waiting for the feed. It gets no
  // old values, so it can't rely on comparing the two.
  expect(take!({ table: 'cad_units', event: 'UPDATE', row, old: {} })).toBe(true);
});

test('whoever doesn’t run units learns nothing of it', async () => {
  await signIn('maya@sentrova.test');
  // Reading the tables gives empty lists without an error, while loading the crews and saving are
  // refused aloud.
  expect(await eventTurnouts(eventId).load()).toEqual([]);
  expect(await turnoutLog(eventId).load()).toEqual([]);
  await expect(eventCrews(eventId).load()).rejects.toThrow('not allowed');
  await expect(saveTurnout(people.Milo!, { aed: true }, request())).rejects.toThrow('not allowed');

  const paperFor = async (email?: string) => {
    const client = email ? await backend.signedIn(email) : backend.client();
    return client.functions.invoke(`narcotics-log-pdf?event_id=${encodeURIComponent(eventId)}`, {
      method: 'GET',
    });
  };
  // Nobody signed in gives 401, and somebody signed in without the right to the log gives 403.
  // invoke doesn't throw for these but returns an error whose context is the response.
  expect((await paperFor()).error.context.status).toBe(401);
  expect((await paperFor('maya@sentrova.test')).error.context.status).toBe(403);
  const { data: paper } = await paperFor('dario@sentrova.test');
  expect((await (paper as Blob).text()).slice(0, 5)).toBe('%PDF-');
});

test('the paper says who, when in the event’s time, and before whom', () => {
  const handOver = {
    action: 'narcotics_signed_out',
    logged_at: '2026-07-02T02:30:00Z',
    provider_name: 'Hana Wells',
    actor_name: 'Marcus Hale',
    witness_name: 'Maya Torres',
    witness_signature: SIGNATURE,
  } as const;
  // New York is four hours behind UTC in July, so 02:30 on July 2 becomes 22:30 on July 1: the
  // date changes along with the hour. For a kit that comes back, the actor is the one who receives
  // it.
  expect(handOverBlocks([handOver], 'America/New_York')).toEqual([
    {
      together: [
        { heading: 'Kit returned by Hana Wells' },
        {
          facts: [
            ['Time', 'Jul 1, 2026, 22:30:00 EDT'],
            ['Received by', 'Marcus Hale'],
            ['Witness', 'Maya Torres'],
          ],
        },
        { strokes: SIGNATURE, caption: 'Signature of Maya Torres' },
      ],
    },
  ]);
});

test('the paper leaves out what it can’t draw', async () => {
  await signIn('marcus@sentrova.test');
  // Possible because Milo's earlier kit was returned in the test about missing names. Somebody who
  // still has a kit is refused a second one.
  await saveTurnout(people.Milo!, { narcoticsKit: true }, request('Owen'));
  const service = backend.serviceClient();
  const marcus = await backend.signedIn('marcus@sentrova.test');
  // Renames the event, then fetches its paper and gives the size in bytes. The name stays changed
  // afterwards, so each call must state the one it needs.
  const sizeFor = async (event_name: string) => {
    await service.from('events').update({ event_name }).eq('bubble_id', eventId).throwOnError();
    const path = `narcotics-log-pdf?event_id=${encodeURIComponent(eventId)}`;
    const { data } = await marcus.functions.invoke(path, { method: 'GET' });
    return (data as Blob).size;
  };
  const size = await sizeFor('Pride Parade');
  expect(await sizeFor('Pride 🏳️‍🌈 Parade')).toBe(size);
  // saveTurnout refuses this signature, so it is written straight into the table. It replaces the
  // signature on every kit that went out to Milo, not just on the latest.
  await service
    .from('crew_turnout_logs')
    .update({ witness_signature: 'M ML..--' })
    .eq('provider_id', people.Milo!)
    .eq('action', 'narcotics_signed_in')
    .throwOnError();
  // The event has its first name again, so the signatures alone can explain why the paper is
  // smaller than at the start.
  expect(await sizeFor('Pride Parade')).toBeLessThan(size);
});

describe('what the roster shows', () => {
  const NOON = new Date(2026, 6, 1, 12);
  // Hours outside 0 to 23 roll over into the neighbouring day: -4 is 20:00 on June 30, and 28 is
  // 04:00 on July 2. The times are local, as are the day's limits in toursOfToday.
  const hour = (hours: number) => new Date(2026, 6, 1, hours).toISOString();
  const person = (name: string) => ({ providerId: name, name, role: 'EMT', clockIn: null });
  // All tours share the unit "u", so tourOf can tell them apart only by their start and by whether
  // they have a crew.
  const tour = (start: number, end: number, ...crew: string[]): UnitTour => ({
    unitBubbleId: 'u',
    unitIdSearchable: 'CART 1',
    unitType: null,
    unitStatus: 'OOS - Logged Off',
    tourStart: hour(start),
    tourEnd: hour(end),
    crew: crew.map(person),
  });
  const carries = (name: string, status = 'active') =>
    ({ providerId: name, providerName: name, status }) as CrewTurnout;
  const member = (name: string) => ({
    id: name,
    fullName: name,
    role: 'EMT',
    assignedUnit: null,
    unitIdSearchable: null,
  });

  test('a tour across midnight stands on both days, and one of yesterday no longer', () => {
    // The third tour ends exactly when today begins and the fourth starts exactly when tomorrow
    // does. Both limits are exclusive, so neither counts.
    const tours = [tour(-4, 4), tour(20, 28), tour(-10, 0), tour(24, 30)];
    expect(toursOfToday(tours, NOON)).toEqual(tours.slice(0, 2));
  });

  test('a crew whose shifts were moved while it is being equipped is found again', () => {
    const tours = [tour(-10, 0, 'Al'), tour(9, 16, 'Bo', 'Cy'), tour(20, 28, 'Dee')];
    // No tour starts at 8, so the nearest one with a crew is taken. The starts -10, 9 and 20 are
    // 18, 1 and 12 hours away, which gives the second.
    expect(tourOf(tours, tourKey(tour(8, 16)))).toBe(tours[1]);
    expect(tourOf(tours, tourKey(tours[2]!))).toBe(tours[2]);
    expect(tourOf(tours, 'another::')).toBeUndefined();
  });

  test('what a unit needs next follows from what its crew carries', () => {
    const equipped = equippedOf([carries('Al'), carries('Bo', 'returned'), carries('Cy')]);
    expect(nextStepOf(tour(8, 16, 'Al', 'Bo'), equipped)).toBe('equip');
    expect(nextStepOf(tour(8, 16, 'Al', 'Cy'), equipped)).toBe('activate');
    expect(nextStepOf({ ...tour(8, 16, 'Al'), unitStatus: 'Available' }, equipped)).toBeNull();
    // The empty crew must be checked first. every() is true for an empty list, so this logged-off
    // unit would otherwise be told to activate.
    expect(nextStepOf(tour(8, 16), equipped)).toBeNull();
  });

  test('everybody stands in one place: on a card that shows, or among the staff', () => {
    const rows = staffRows({
      roster: ['Al Young', 'Bo Adams', 'Cy Xu'].map(member),
      turnouts: [carries('Al Young'), carries('Dee Moss'), carries('Bo Adams', 'returned')],
      shownTours: [tour(8, 16, 'Cy Xu')],
    });
    // Cy is on a card and drops out. Dee isn't on the roster but holds equipment, so she is
    // listed. Bo returned his and appears as a plain member. The order is by last name: Adams,
    // Moss, Young.
    expect(rows.map((row) => [row.name, 'held' in row])).toEqual([
      ['Bo Adams', false],
      ['Dee Moss', true],
      ['Al Young', true],
    ]);
    const radio = { ...carries('Bo Adams'), radioNumber: '12' };
    const missing = staffRows({ roster: [], turnouts: [radio], shownTours: [] });
    const isMissing = (staff: typeof rows, ...tours: UnitTour[]) =>
      isMissingAmong(staff, tours, NOON.getTime());
    // Without tours nothing is running, so the radio counts as missing. A tour that ended at 8 is
    // over by noon, but one until 16 is not.
    expect([isMissing(missing), isMissing(missing, tour(0, 8)), isMissing(missing, tour(8, 16))]).toEqual([
      true,
      true,
      false,
    ]);
    // Two of these rows have a turnout, but carries() sets no equipment on it, so there is nothing
    // to return.
    expect(isMissing(rows)).toBe(false);
    expect(searchStaff(rows, ' MO ').map(({ name }) => name)).toEqual(['Dee Moss']);
  });
});
