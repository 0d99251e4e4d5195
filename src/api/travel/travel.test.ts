/** @jest-environment ./src/testing/withBackend.ts */
import { getBolPdfSignedUrl, getMyBols, markOfItems, signBol } from '@/api/loads';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import { findAirport, searchAirports } from './airports';
import { getMyAssignedPickups } from './pickups';
import {
  fetchMyTravel,
  isUpcomingTravel,
  submitTravelPreferences,
  travelEndMs,
  type FlightPreferences,
} from './travel';
import { fetchMyTravelProfile, logTravelProfileView, saveMyTravelProfile } from './travelProfile';
import { formatEarliest, formatSegmentTime, formatWindowRange, prefsSummary, shortStatus } from './words';

const mailOf = (name: string) => `${name}@sentrova.test`;
const CHICAGO = 'America/Chicago';

test('whoever has landed keeps the trip with its door code; nobody else gets the code', async () => {
  const ruben = await signIn(mailOf('ruben'));
  const [trip, ...others] = await fetchMyTravel(ruben);
  expect(others).toEqual([]);
  expect(trip).toMatchObject({
    projectName: 'Late Show Season 9',
    eventTz: 'America/New_York',
    lodging: { accessCode: '4471#', spotLabel: 'Room 2' },
    pickups: [{ driverName: 'Dario Petrov', driverPhone: '+12125550104' }],
    rental: { company: 'Harborline Cars' },
    rideshare: null,
  });
  // The flight has already arrived, and the trip was returned all the same. This is what makes the
  // checks above cover somebody who has landed.
  expect(Date.parse(trip!.segments[0]!.arrive_at!)).toBeLessThan(Date.now());

  await signIn(mailOf('maya'));
  // Maya asks with Ruben's id. The answer depends on who is signed in, not on the id that is
  // passed.
  expect(await fetchMyTravel(ruben)).toEqual([]);
  // The tables are also read directly, because the rows must be withheld by the back end and not
  // just left out by fetchMyTravel. Withheld rows come back as an empty list, not as an error.
  for (const table of ['travel_lodgings', 'travel_lodging_assignments', 'travel_pickups'] as const) {
    expect((await getDataClient().from(table).select()).data).toEqual([]);
  }

  // Once the trip is over, Ruben no longer sees the door code of his lodging.
  const service = backend.serviceClient();
  const past = { window_end: '2020-01-04' };
  await service.from('travel_requests').update(past).eq('user_id', ruben).throwOnError();
  // The arrival of a return flight counts before the end of the window, so the flights have to go
  // too for the trip to be over.
  await service.from('travel_flight_segments').delete().eq('travel_request_id', trip!.id).throwOnError();
  await signIn(mailOf('ruben'));
  expect(await fetchMyTravel(ruben)).toEqual([]);
  expect((await getDataClient().from('travel_lodgings').select()).data).toEqual([]);
});

/**
 * Builds a flight of which only the direction and the arrival matter to these cases.
 */
const leg = (direction: string | null, arrive_at: string | null) => ({
  direction,
  leg_order: 1,
  airline: null,
  flight_number: null,
  from_airport_code: null,
  from_airport_tz: null,
  to_airport_code: null,
  to_airport_tz: null,
  depart_at: null,
  arrive_at,
});
/**
 * Its direction is null, so a flight without a direction has to pass for one that isn't the way
 * back.
 */
const outbound = leg(null, '2026-06-05T12:00:00Z');

// A timed way back decides the end, even if the window closes later. Without one, the window does:
// the plain day 2026-06-08 lasts until its midnight in Chicago, which is 05:00 UTC on June 9. A
// window end with a time of day is taken as that very moment. The arrival of the way there counts
// only if nothing else is known.
test.each([
  ['nothing', [], null, null],
  ['only the way there', [outbound], null, '2026-06-05T12:00:00Z'],
  ['the way there and the days', [outbound], '2026-06-08', '2026-06-09T05:00:00Z'],
  ['the way back', [outbound, leg('return', '2026-06-07T12:00:00Z')], '2026-06-08', '2026-06-07T12:00:00Z'],
  ['a way back without a time', [outbound, leg('return', null)], '2026-06-08', '2026-06-09T05:00:00Z'],
  ['a moment', [], '2026-06-08T10:00:00Z', '2026-06-08T10:00:00Z'],
])('a trip of which %s is known ends then', (_what, segments, window_end, end) => {
  const trip = { segments, window_end, eventTz: CHICAGO };
  const at = end === null ? null : Date.parse(end);
  expect(travelEndMs(trip)).toBe(at);
  // The plane may be late.
  const lastKept = (at ?? Date.now()) + 6 * 3_600_000;
  // The trip is kept for six hours after its end, and the last millisecond of them still counts. A
  // trip without a known end is tried at six hours from now, and has to stay too.
  expect(isUpcomingTravel(trip, lastKept)).toBe(true);
  // One millisecond later the trip is over. A trip without a known end has no such moment, so it
  // is left out here.
  if (at !== null) expect(isUpcomingTravel(trip, lastKept + 1)).toBe(false);
});

test('times and days are written for where they happen', () => {
  // Chicago is five hours behind UTC in June, so 18:05 becomes 13:05.
  expect(formatSegmentTime('2026-06-05T18:05:00Z', CHICAGO)).toBe('Jun 5, 13:05');
  // An unknown zone makes no error: the time comes back as it was given.
  expect(formatSegmentTime('2026-06-05T18:05:00Z', 'Nowhere/Land')).toBe('2026-06-05T18:05:00Z');
  expect(formatSegmentTime(null, CHICAGO)).toBe('—');
  expect(formatEarliest('2026-06-05T14:00:00Z', 'America/Denver')).toBe('Jun 5, 08:00 AM');
  // Plain days are written as they are. Were they read as midnight in UTC, Chicago would show June
  // 4 and June 8.
  expect(formatWindowRange('2026-06-05', '2026-06-09', CHICAGO)).toBe('Jun 5, 2026 – Jun 9, 2026');
  // 02:00 UTC on June 10 is still 21:00 on June 9 in Chicago. A window with only one end is
  // written as a single day, without a dash.
  expect(formatWindowRange(null, '2026-06-10T02:00:00Z', CHICAGO)).toBe('Jun 9, 2026');
  expect(formatWindowRange(null, null, CHICAGO)).toBe('');
  expect([shortStatus('info_needed'), shortStatus('on_hold')]).toEqual(['Action Needed', 'On Hold']);
});

test('airports are found by code, city and name', () => {
  const codes = (text: string) => searchAirports(text).map(({ code }) => code);
  // The first two match by their city, New York, and the third by Newark. They come in the order
  // of the list.
  expect(codes('new')).toEqual(['JFK', 'LGA', 'EWR']);
  // More than eight names contain "Intl". Nashville is the eighth match, so Orlando and those
  // after it are cut off.
  expect(codes('intl')).toEqual(['BWI', 'BOS', 'ORD', 'DEN', 'LAS', 'LAX', 'MIA', 'BNA']);
  expect(codes('  ')).toEqual([]);
  expect([findAirport(' atl ')?.city, findAirport('BUF')]).toEqual(['Atlanta', null]);
});

test('what a traveller says stands in their trip alone, and answers the question for the airport', async () => {
  const grace = await signIn(mailOf('grace'));
  const [trip] = await fetchMyTravel(grace);
  // The airport is sent back just as the trip has it. It is BUF, which isn't among the airports
  // that findAirport knows, so its name and zone have to come from the trip.
  const preferences = {
    airportCode: trip!.departure_airport_code,
    airportName: trip!.departure_airport_name,
    airportTz: trip!.departure_airport_tz,
    outboundEarliestAt: '2027-06-05T14:00:00.000Z',
    returnEarliestAt: null,
    notes: null,
  };
  // Puts the trip into the state in which the question about the airport is open, so that the next
  // step has something to answer.
  await backend
    .serviceClient()
    .from('travel_requests')
    .update({ status: 'info_needed', needs_departure_confirmation: true })
    .eq('id', trip!.id)
    .throwOnError();
  await submitTravelPreferences(trip!.id, preferences);
  const [told] = await fetchMyTravel(grace);
  // One submission does both: it moves the status on from info_needed, and it closes the question
  // about the airport.
  expect(told).toMatchObject({
    status: 'acknowledged',
    departure_airport_name: 'Buffalo Niagara Intl',
    traveler_notes: null,
    needs_departure_confirmation: false,
    eventTz: CHICAGO,
  });
  // 14:00 UTC is 09:00 in Chicago, the zone of the event. By New York time it would say 10:00.
  expect(prefsSummary(told!)).toBe('From BUF · after Jun 5, 09:00');

  await signIn(mailOf('owen'));
  // Owen isn't the traveler. He is refused although the trip's id and the preferences are the same
  // that worked for Grace.
  await expect(submitTravelPreferences(trip!.id, preferences)).rejects.toMatchObject({
    message: 'This trip can no longer be changed.',
  });
});

test('traveller numbers are their owner’s and whoever books; a failed read is no empty list', async () => {
  const grace = await signIn(mailOf('grace'));
  // These aren't in alphabetical order, so the comparison below also shows that the order of entry
  // is kept.
  const numbers = [
    { airline: 'Zephyr', number: '1' },
    { airline: 'Alba', number: '2' },
  ];
  // The spaces around the number are dropped on the way, as the next line expects "987".
  await saveMyTravelProfile('  987 ', numbers);
  expect(await fetchMyTravelProfile(grace)).toEqual({ ktn: '987', frequentFlyer: numbers });
  await logTravelProfileView(grace);

  // Only the read of the frequent flyer numbers fails. The whole profile has to be rejected then,
  // because an empty list would look as if Grace had no numbers.
  await backend.fault({ kind: 'refuse', path: 'user_frequent_flyer', body: { message: 'Not now' } });
  await expect(fetchMyTravelProfile(grace)).rejects.toMatchObject({ message: 'Not now' });
  // The fault stays in force until it is lifted, and the reads below need the same table.
  await backend.liftFaults();

  await signIn(mailOf('sofia'));
  // Without the permission, Sofia gets an empty profile and no error, which looks the same as a
  // person who has entered nothing.
  expect(await fetchMyTravelProfile(grace)).toEqual({ ktn: null, frequentFlyer: [] });
  const service = backend.serviceClient();
  // Switches Sofia's permission to coordinate travel. It is switched off again below, so that
  // later tests find her as she was.
  const plans = (p_travel_coordination: boolean) =>
    service.from('users').update({ p_travel_coordination }).eq('email', mailOf('sofia')).throwOnError();
  await plans(true);
  expect(await fetchMyTravelProfile(grace)).toMatchObject({ ktn: '987' });
  // The permission opens Grace's trips as well as her numbers.
  expect(await fetchMyTravel(grace)).toHaveLength(1);
  await plans(false);

  const { data } = await service
    .from('activity_events')
    .select('summary')
    .eq('action', 'travel_profile_viewed')
    .throwOnError();
  // The profile was fetched several times, but there is one entry: reading writes none, and
  // logTravelProfileView was called once.
  expect(data).toEqual([{ summary: 'Traveler numbers of Grace Lin' }]);
});

test('a driver sees the runs that aren’t over', async () => {
  await signIn(mailOf('dario'));
  const runs = await getMyAssignedPickups();
  // The lists must have the same length to match, so this also proves that Dario has no third run.
  expect(runs).toMatchObject([
    { direction: 'arrival', travelerName: 'Elena Brooks', travelerPhone: '+12125550109' },
    { direction: 'departure', travelerName: 'Ruben Castle' },
  ]);
  // Seven hours ago is long enough for a run to count as over. It then leaves the list, though
  // nobody has marked it as done.
  await backend
    .serviceClient()
    .from('travel_pickups')
    .update({ pickup_time: new Date(Date.now() - 7 * 3_600_000).toISOString() })
    .eq('id', runs[0]!.pickupId)
    .throwOnError();
  expect(await getMyAssignedPickups()).toHaveLength(1);
  // Maya drives nobody. The call takes no user id, so the session alone decides whose runs are
  // returned.
  await signIn(mailOf('maya'));
  expect(await getMyAssignedPickups()).toEqual([]);
});

/**
 * Reads the row on which travelFeeds listens. There is no filter by account: single() fails unless
 * the signed-in person can see exactly one row.
 */
const readChange = async () =>
  (await getDataClient().from('travel_changes').select('changed_at').single().throwOnError()).data;

test('a driver’s list follows the number of whoever waits for them', async () => {
  await signIn(mailOf('dario'));
  const before = await readChange();
  const people = backend.serviceClient().from('users');
  // Dario's own rows don't change here, only the phone number of the traveler whom he picks up.
  // His list shows that number, so his phone has to be told to load it again.
  await people.update({ phone_e164: '+13055550199' }).eq('email', mailOf('ruben')).throwOnError();
  expect(await readChange()).not.toEqual(before);
});

/** Returns a function that gives the notices about travel since it was last called. */
function listen() {
  // Starts a second early, so that a notice written at the very moment of the call isn't missed.
  // Notices that a test causes just before calling listen can therefore be included.
  const since = new Date(Date.now() - 1_000).toISOString();
  return async () => {
    const service = backend.serviceClient();
    // The second minute sends what a phone could have sent in the first.
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
    // The notices are deleted as they are read, which is why the next call gives only newer ones.
    // The service client reads for all accounts, so the result mixes what travelers, drivers and
    // coordinators are told.
    const { data } = await service
      .from('app_notifications')
      .delete()
      .eq('category', 'travel')
      .gte('created_at', since)
      .select('title, body')
      .throwOnError();
    // A delete gives its rows in no fixed order, so they are sorted. The expected lists below must
    // be in that order too: "You're" comes before "Your", because the apostrophe sorts before
    // letters.
    return data.map(({ title, body }) => `${title}: ${body}`).toSorted();
  };
}

test('a traveler hears once that their flights have changed, and nothing of what is as before', async () => {
  const grace = await signIn(mailOf('grace'));
  const [trip] = await fetchMyTravel(grace);
  const uma = await backend.signedIn(mailOf('uma'));
  const told = listen();
  const flights = () => uma.from('travel_flight_segments');
  // The way back is two days after the way there. All flights arrive at 22:00, so the departure is
  // the only time that a test varies.
  const book = (direction: string, time: string) => {
    const day = direction === 'return' ? '2099-06-07' : '2099-06-05';
    const times = { depart_at: `${day}T${time}:00Z`, arrive_at: `${day}T22:00:00Z` };
    return { travel_request_id: trip!.id, direction, flight_number: '12', ...times };
  };
  // Inserts all given flights in one request, as a form would that saves them together.
  const add = (...legs: object[]) => flights().insert(legs).throwOnError();
  const clear = () => flights().delete().eq('travel_request_id', trip!.id).throwOnError();
  // Changes the flight in place, so its row stays the same. Deleting and adding anew is tried
  // separately below.
  const move = (direction: string, time: string) =>
    flights().update(book(direction, time)).match({ travel_request_id: trip!.id, direction }).throwOnError();
  // Fixes the title and asks for some text after it, but leaves open what that text says.
  const change = [expect.stringMatching(/^Your flights have changed: \S/)];

  await add(book('outbound', '15:00'));
  await add(book('return', '15:00'));
  // Flights that are entered for the first time are no change.
  expect(await told()).toEqual([]);

  await move('outbound', '11:00');
  await move('return', '16:00');
  // Both flights were moved, but there is one notice for the trip, not one for each flight.
  expect(await told()).toEqual(change);
  expect(await told()).toEqual([]);

  // Changes that are undone before Grace would hear of them
  for (const time of ['09:00', '11:00']) await move('outbound', time);
  // A flight that comes and goes between two rounds of notices must leave no trace in them either.
  await add(book('shuttle', '08:00'));
  await flights().delete().eq('direction', 'shuttle').throwOnError();
  // A form that writes all flights anew
  await clear();
  // The rows are new, but directions and times are those that Grace has last heard of. What counts
  // is the content of the flights, not which rows hold it.
  await add(book('outbound', '11:00'), book('return', '16:00'));
  expect(await told()).toEqual([]);
  await clear();
  // The same rewriting as above, but the way there now leaves at 10:00 instead of 11:00. That
  // alone makes the difference.
  await add(book('outbound', '10:00'), book('return', '16:00'));
  expect(await told()).toEqual(change);

  // The flights vanish together with the trip. Only the cancellation is told, and no change of
  // flights beside it.
  await clear();
  await uma.from('travel_requests').update({ status: 'cancelled' }).eq('id', trip!.id).throwOnError();
  expect(await told()).toEqual([expect.stringMatching('^Your trip is cancelled')]);
});

test('who is on the way hears what becomes of a run, and who plans it that its driver has left', async () => {
  const service = backend.serviceClient();
  const change = (who: string, changes: object) =>
    service.from('users').update(changes).eq('email', mailOf(who)).throwOnError();
  // Shifts name their provider by this legacy id, while trips and rides use the account's id.
  const legacyIdOf = async (who: string) => {
    const people = service.from('users').select('bubble_user_id').eq('email', mailOf(who));
    return (await people.single().throwOnError()).data.bubble_user_id as string;
  };
  const uma = await backend.signedIn(mailOf('uma'));
  const { data: run } = await uma
    .from('travel_pickups')
    .select('id, travel_request_id')
    .eq('location', '212 Signal Street')
    .single()
    .throwOnError();
  // From here on, told has to be called after each step whose notices are of no interest, or they
  // would turn up in the next expectation.
  const told = listen();

  const plan = (changes: object) =>
    uma.from('travel_pickups').update(changes).eq('id', run!.id).throwOnError();
  const trip = uma.from('travel_requests');
  const days = { window_start: '2099-06-02', window_end: '2099-06-05' };
  await trip.update(days).eq('id', run!.travel_request_id).throwOnError();
  // The zone is left empty on purpose. The back end fills in New York, as Dario's list shows
  // below, and 18:00 UTC is therefore told as 14:00.
  const moved = { pickup_time: '2099-06-05T18:00:00Z', pickup_tz: null, location: 'Gate 2' };
  await plan(moved);
  const summary = 'Ruben Castle · Jun 5, 14:00 · Gate 2';
  // Each side reads about the other: the traveler gets the driver's name, and the driver the
  // traveler's.
  expect(await told()).toEqual([
    'Your airport ride has changed: Dario Petrov · Jun 5, 14:00 · Gate 2',
    `Your airport run has changed: ${summary}`,
  ]);
  const dario = await signIn(mailOf('dario'));
  expect(await getMyAssignedPickups()).toContainEqual(
    expect.objectContaining({ pickupTz: 'America/New_York' }),
  );
  // A driver without an account has just a name. Ruben is told that name, and Dario that the run
  // is no longer his.
  await plan({ driver_user_id: null, driver_name: 'Harbor Cabs' });
  expect(await told()).toEqual([
    `You're no longer driving this airport run: ${summary}`,
    'Your airport ride has a new driver: Harbor Cabs · Jun 5, 14:00 · Gate 2',
  ]);
  // No driver name is given, so the one in the notice has to come from Dario's account.
  await plan({ driver_user_id: dario, driver_name: null });
  expect(await told()).toEqual(['Your airport ride has a new driver: Dario Petrov · Jun 5, 14:00 · Gate 2']);

  // The run is entered for the wrong year, and put right once people have heard of it.
  for (const pickup_time of ['2020-06-05T18:00:00Z', moved.pickup_time]) {
    await plan({ pickup_time });
    // Traveler and driver both hear of it each time, also when the run moves to a time that is
    // long past.
    expect(await told()).toHaveLength(2);
  }

  // A change that is undone before people would hear of it isn't told.
  const owen = await signIn(mailOf('owen'));
  // The run ends at Gate 2, where it was, so the three moves in between are not told.
  for (const location of ['Gate 3', 'Gate 4', 'Gate 2']) await plan({ location });
  for (const driver_user_id of [owen, dario]) await plan({ driver_user_id });
  // Dario drives as before, which leaves Owen as the one who has lost the run. The places through
  // which the run went aren't mentioned.
  expect(await told()).toEqual([`You're no longer driving this airport run: ${summary}`]);
  await signIn(mailOf('dario'));

  // The inner joins keep only events of a project that has this trip, and thereby make the filter
  // on the trip's id work on events.
  const ofTrip = 'bubble_id, project_id, start_date, end_date, projects!inner(travel_requests!inner(id))';
  const { data: event } = await service
    .from('events')
    .select(ofTrip)
    .eq('projects.travel_requests.id', run!.travel_request_id)
    .single()
    .throwOnError();
  const sofia = await backend.signedIn(mailOf('sofia'));
  // Days are counted from the dates that were read above, not from the current ones. So 1, 2, 0
  // moves the event twice and then puts it back exactly.
  const moveEvent = (days: number) => {
    const later = (time: string) => new Date(Date.parse(time) + days * 86_400_000).toISOString();
    const patch = { start_date: later(event.start_date), end_date: later(event.end_date) };
    const body = { event_bubble_id: event.bubble_id, patch };
    return sofia.functions.invoke('event-settings-update', { body });
  };
  for (const days of [1, 2, 0]) await moveEvent(days);
  expect(await told()).toEqual([]);
  // Ruben's trip is for a later event of the project, and nobody travels to the days that the taping has for a while.
  for (const days of [30, 0]) {
    // Each round passes through two days later before it reaches its real goal. One notice per
    // round is expected, so the stop in between isn't told.
    for (const step of [2, days]) await moveEvent(step);
    expect(await told()).toEqual(['Late Show Taping has moved: Travel is planned for it.']);
  }

  // Elena travels to the taping, and is taken off her only shift there.
  const elena = await legacyIdOf('elena');
  // The shift begins when the event ends and lasts an hour.
  const shift = {
    bubble_id: 'taping',
    event: event.bubble_id,
    type: 'Physician',
    status: 'Assigned',
    provider: elena,
    shift_start_date: event.end_date,
    shift_end_date: new Date(Date.parse(event.end_date) + 3_600_000).toISOString(),
  };
  const { data: taping } = await service.from('shifts').insert(shift).select('id').single().throwOnError();
  // Goes through the same call for giving and taking a shift. Null opens the shift again, so
  // provider and status always change together.
  const assign = (provider: string | null) =>
    sofia
      .rpc('rpc_shift_update_with_audit', {
        p_id: taping.id,
        p_changes: { provider, status: provider ? 'Assigned' : 'Open' },
      })
      .throwOnError();
  // Elena is taken off and put back before a round of notices, which cancels out.
  for (const provider of [null, elena]) await assign(provider);
  expect(await told()).toEqual([]);
  await assign(null);
  expect(await told()).toEqual([
    expect.stringMatching(/^Elena Brooks is no longer scheduled for Late Show Taping: Late Show Season 9/),
  ]);
  // The same happens while Elena is deactivated.
  await assign(elena);
  // Throws away what the new assignment may have caused, so that only the removal is looked at.
  await told();
  await change('elena', { disabled: true });
  await assign(null);
  // Elena is active again before the notices are made. The removal that happened in the meantime
  // must not get lost through that.
  await change('elena', { disabled: false });
  expect(await told()).toEqual([expect.stringMatching('^Elena Brooks is no longer scheduled for')]);

  // One change of status reaches two people, each with their own words: the driver about the run,
  // the traveler about the trip.
  await trip.update({ status: 'cancelled' }).eq('id', run!.travel_request_id).throwOnError();
  expect(await told()).toEqual([
    `Your airport run is cancelled: ${summary}`,
    'Your trip is cancelled: Late Show Season 9 · Jun 2 – Jun 5',
  ]);
  await trip.update({ status: 'booked' }).eq('id', run!.travel_request_id).throwOnError();
  expect(await told()).toEqual([
    `Your airport run is on again: ${summary}`,
    'Your trip is on again: Late Show Season 9 · Jun 2 – Jun 5',
  ]);

  // Marcus drives two people to the taping.
  const drives = async (who: string, ...times: string[]) => {
    const { data } = await service
      .from('travel_requests')
      .insert({ user_id: await signIn(mailOf(who)), project_id: event.project_id })
      .select('id')
      .single()
      .throwOnError();
    // Signing in is used here just to get Marcus's id, but it also makes him the signed-in user.
    // That is why Dario signs in again further down.
    const ride = { travel_request_id: data.id, driver_user_id: await signIn(mailOf('marcus')) };
    const rides = times.map((pickup_time) => ({ ...ride, pickup_time }));
    await service.from('travel_pickups').insert(rides).throwOnError();
  };
  await drives('maya', '2099-07-02T12:00:00Z');
  // Elena has the first and the third ride, and Maya the one between them.
  await drives('elena', '2099-07-01T12:00:00Z', '2099-07-03T12:00:00Z');
  const marcus = await legacyIdOf('marcus');
  for (const provider of [marcus, null, marcus]) await assign(provider);
  expect(await told()).toEqual([]);
  await assign(null);
  // Elena is named because her ride is the earliest. "1 more" counts people, not rides: there are
  // two further rides, but Maya is the only other traveler.
  expect(await told()).toEqual([
    'Marcus Hale is no longer scheduled for Late Show Taping: Drives Elena Brooks and 1 more',
  ]);
  // Marcus also travels to the taping himself.
  const flies = { user_id: await signIn(mailOf('marcus')), project_id: event.project_id };
  await service.from('travel_requests').insert(flies).throwOnError();
  await assign(marcus);
  await told();
  await assign(null);
  // His own trip is added after the people he drives, in the same notice.
  expect(await told()).toEqual([
    'Marcus Hale is no longer scheduled for Late Show Taping: Drives Elena Brooks and 1 more · Late Show Season 9',
  ]);
  await signIn(mailOf('dario'));

  // Nobody drives for a traveler who was deactivated, until that is taken back.
  const ofRuben = async () => (await getMyAssignedPickups()).filter((ride) => ride.pickupId === run!.id);
  await change('ruben', { disabled: true });
  // The run is gone from Dario's list although nobody has edited the run itself.
  expect(await ofRuben()).toEqual([]);
  expect(await told()).toEqual([
    "Ruben Castle won't be traveling: Late Show Season 9 · Jun 2 – Jun 5",
    `Your airport run is cancelled: ${summary}`,
  ]);
  // Undoing the deactivation restores the run with its driver, and the notices mirror those from
  // before.
  await change('ruben', { disabled: false });
  expect(await ofRuben()).toHaveLength(1);
  expect(await told()).toEqual([
    'Ruben Castle will be traveling after all: Late Show Season 9 · Jun 2 – Jun 5',
    `Your airport run is on again: ${summary}`,
  ]);
  // Ruben is deactivated by mistake, which is undone before anybody has heard of it.
  for (const disabled of [true, false]) await change('ruben', { disabled });
  expect(await told()).toEqual([]);

  await change('dario', { disabled: true });
  // Dario has other runs, whose notices arrive in the same round. So this looks for one notice
  // instead of comparing the whole list.
  expect(await told()).toContain(`Dario Petrov won't be driving: ${summary}`);
  const { data: left } = await uma.from('travel_pickups').select('driver_user_id').eq('id', run!.id).single();
  // The run really loses its driver, unlike a run whose traveler is deactivated. That Dario gets
  // it back below must therefore be remembered elsewhere.
  expect(left).toEqual({ driver_user_id: null });
  await change('dario', { disabled: false });
  expect(await ofRuben()).toHaveLength(1);
  expect(await told()).toEqual(
    expect.arrayContaining([
      `Dario Petrov will be driving after all: ${summary}`,
      `You're driving this airport run after all: ${summary}`,
    ]),
  );

  // Drivers who come back get no ride that was planned anew meanwhile.
  await change('dario', { disabled: true });
  // The run goes to Owen and then to nobody. It ends without a driver, just as it was when Dario
  // left, but somebody has decided about it since, and that decision stands.
  for (const driver_user_id of [owen, null]) await plan({ driver_user_id });
  await told();
  await change('dario', { disabled: false });
  expect(await ofRuben()).toEqual([]);
  expect(await told()).toEqual([]);
  // Gives the run back by hand, because the following steps start from a run that Dario drives.
  await plan({ driver_user_id: dario });

  // Traveler and driver both leave, and only the traveler comes back.
  await change('ruben', { disabled: true });
  await change('dario', { disabled: true });
  await told();
  await change('ruben', { disabled: false });
  // The trip is on again, but its driver is still away. Whoever plans it has to hear that, as
  // nobody would otherwise come.
  expect(await told()).toContain(`This airport run needs a driver: ${summary}`);
  await change('dario', { disabled: false });
  await told();

  // The driver leaves while the trip is off, and the run is moved before they are back.
  await trip.update({ status: 'cancelled' }).eq('id', run!.travel_request_id).throwOnError();
  await change('dario', { disabled: true });
  await told();
  await trip.update({ status: 'booked' }).eq('id', run!.travel_request_id).throwOnError();
  // Dario left while the trip was cancelled, when his absence mattered to nobody. It has to come
  // up once the trip is booked again.
  expect(await told()).toContain(`This airport run needs a driver: ${summary}`);
  await plan({ location: 'Gate 3' });
  // There is no driver at this point, so the notice starts with the time instead of a name.
  expect(await told()).toEqual(['Your airport ride has changed: Jun 5, 14:00 · Gate 3']);
  await change('dario', { disabled: false });
  // Moving the run to another gate doesn't count as planning its driver anew. Dario gets it back,
  // at the new place.
  expect(await ofRuben()).toMatchObject([{ location: 'Gate 3' }]);
  // Puts the place back, since the summary that is expected below names Gate 2.
  await plan({ location: 'Gate 2' });
  await told();

  // The row is gone when the notices are made, yet both still name the people, the time and the
  // place.
  await uma.from('travel_pickups').delete().eq('id', run!.id).throwOnError();
  expect(await told()).toEqual([
    `You're no longer driving this airport run: ${summary}`,
    'Your airport ride is cancelled: Dario Petrov · Jun 5, 14:00 · Gate 2',
  ]);

  // This run has no time, so its summary goes straight from the traveler to the place.
  const next = { travel_request_id: run!.travel_request_id, driver_user_id: dario, location: 'Gate 3' };
  await uma.from('travel_pickups').insert(next).throwOnError();
  // Deleting the trip takes its runs along. The driver has to hear of that as if the run itself
  // had been cancelled.
  await trip.delete().eq('id', next.travel_request_id).throwOnError();
  expect(await told()).toContain('Your airport run is cancelled: Ruben Castle · Gate 3');
});

test('coordinators hear what a traveler wishes once the trip is booked', async () => {
  const elena = await signIn(mailOf('elena'));
  const service = backend.serviceClient();
  const inChicago = service.from('projects').select('id').eq('project_number', 1044).single();
  const project_id = (await inChicago.throwOnError()).data.id;
  const { data: trip } = await service
    .from('travel_requests')
    .insert({ user_id: elena, project_id, window_start: '2099-08-01', window_end: '2099-08-04' })
    .select('id')
    .single()
    .throwOnError();
  const told = listen();
  // Each call sends the full set of wishes, so whatever isn't repeated in the second argument is
  // reset to null. That is why the calls below carry the earlier values along.
  const wish = (notes: string, more: Partial<FlightPreferences> = {}) =>
    submitTravelPreferences(trip.id, {
      airportCode: 'JFK',
      airportName: null,
      airportTz: null,
      outboundEarliestAt: null,
      returnEarliestAt: null,
      notes,
      ...more,
    });
  const setStatus = async (status: string) => {
    const uma = await backend.signedIn(mailOf('uma'));
    await uma.from('travel_requests').update({ status }).eq('id', trip.id).throwOnError();
  };
  await wish('A window seat');
  await setStatus('booked');
  // The same wish was made before the booking. Sending it again afterwards brings nothing new, so
  // nobody is told.
  await wish('A window seat');
  expect(await told()).toEqual([]);
  const late = 'I work until noon. Please move my flight home';
  const news = 'Elena Brooks has new flight preferences: Prairie Wind Weekender · Aug 1 – Aug 4\n';
  await wish(late);
  // After the line with trip and days come only the notes, because the airport is the same as
  // before.
  expect(await told()).toEqual([news + late]);
  const returnEarliestAt = '2099-08-04T23:00:00Z';
  await wish(late, { returnEarliestAt });
  // The notes are sent again but not told again. 23:00 UTC is 18:00 in Chicago.
  expect(await told()).toEqual([`${news}Home after Aug 4, 18:00`]);
  // The second change comes before coordinators have heard of the first.
  await wish(late, { returnEarliestAt, airportCode: 'LGA' });
  await wish(late, { returnEarliestAt, airportCode: 'LGA', outboundEarliestAt: '2099-08-01T14:00:00Z' });
  // Both changes arrive in one notice. The time of the way home is missing from it, because
  // coordinators have already heard of that. 14:00 UTC is 09:00 in Chicago.
  expect(await told()).toEqual([`${news}From LGA · Leaves after Aug 1, 09:00`]);
});

test('a driver hears of a load that is ready to be signed, but not of one that is withdrawn at once', async () => {
  const service = backend.serviceClient();
  const uma = await signIn(mailOf('uma'));
  const { data: trip } = await service
    .from('fleet_trips')
    .insert({ trip_code: 'T-9', event_name: 'Autumn Fair', driver_user_id: uma })
    .select('id')
    .single()
    .throwOnError();
  const told = listen();
  // The loads come back sorted by number, so index 0 is load 1. The first two start as drafts,
  // while the third is ready from the start.
  const { data: loads } = await service
    .from('fleet_bols')
    .insert(
      ['1', '2', '3'].map((bol_number) => ({
        trip_id: trip.id,
        bol_number,
        status: bol_number === '3' ? 'ready' : 'draft',
      })),
    )
    .select('id')
    .order('bol_number')
    .throwOnError();
  const setStatus = (index: number, status: string) =>
    service.from('fleet_bols').update({ status }).eq('id', loads[index]!.id).throwOnError();
  await setStatus(0, 'ready');
  for (const status of ['ready', 'draft']) await setStatus(1, status);
  // Load 2 is a draft again by the time of the round, so it isn't mentioned. Load 3 was inserted
  // as ready and never became so, and no notice about it is expected here.
  expect(await told()).toEqual(['You have a load to sign for: BOL #1 · Autumn Fair']);
  await setStatus(0, 'signed');
  expect(await told()).toEqual([]);
  // Uma's other loads are counted and read by position in later tests, so this trip must not stay
  // behind.
  await service.from('fleet_trips').delete().eq('id', trip.id).throwOnError();
});

test('both drivers hear that a load to be signed has changed hands', async () => {
  const [uma, owen] = [await signIn(mailOf('uma')), await signIn(mailOf('owen'))];
  const service = backend.serviceClient();
  // This also hands over a load that Uma has signed for.
  const handOver = (from: string, to: string) =>
    service.from('fleet_trips').update({ driver_user_id: to }).eq('driver_user_id', from).throwOnError();
  const told = listen();
  await handOver(uma, owen);
  // This moves all trips that Owen drives at this moment, so it restores the start only as long as
  // he has none of his own.
  await handOver(owen, uma);
  expect(await told()).toEqual([]);
  await handOver(uma, owen);
  const load = 'BOL #2026-0118 · Prairie Wind Weekender';
  // One load is named although two have moved. The one that is already signed needs nothing more
  // from either driver.
  expect(await told()).toEqual([
    `You're no longer driving this load: ${load}`,
    `You're now driving this load: ${load}`,
  ]);
  await handOver(owen, uma);
});

test('the fleet’s office hears of a load whose driver is deactivated', async () => {
  const service = backend.serviceClient();
  const disable = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('email', mailOf('uma')).throwOnError();
  // Runs the same two rounds as listen does, but leaves the notices where they are, to be read at
  // the end.
  const minutesPass = async () => {
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
  };
  const [uma, owen] = [await signIn(mailOf('uma')), await signIn(mailOf('owen'))];
  const handOver = (from: string, to: string) =>
    service.from('fleet_trips').update({ driver_user_id: to }).eq('driver_user_id', from).throwOnError();
  // Owen drives the load before anybody has heard of Uma's deactivation.
  await disable(true);
  await handOver(uma, owen);
  // The load is Owen's by now, so this round must not report it as left behind by Uma.
  await minutesPass();
  await disable(false);
  await handOver(owen, uma);

  // This time the load is still Uma's when the round comes, which is the case that has to be told.
  await disable(true);
  await minutesPass();
  await disable(false);
  // The percent signs stand for any text. There is no limit in time, so a notice from the first
  // half would be found here too and spoil the count of four.
  const told = service.from('app_notifications').select('body').like('title', 'Uma Fields % load%');
  const { data } = await told.throwOnError();
  // Dario, Marcus, Elena and Ada
  expect(data.map(({ body }) => body)).toEqual(Array(4).fill('BOL #2026-0118 · Prairie Wind Weekender'));
});

test('the first signature of a load stands, and only its driver gets the papers', async () => {
  await signIn(mailOf('uma'));
  const [ready, signed] = await getMyBols();
  expect(ready).toMatchObject({
    status: 'ready',
    vehicleName: 'Supply Truck',
    originText: 'Depot North\n18 Foundry Lane\nHarrison, NJ 07029',
    items: [{ description: 'Treatment cots' }, { is_hazmat: true }, { description: 'Trauma bags' }],
  });
  expect(signed).toMatchObject({ status: 'signed', destinationText: 'Old Orchard Raceway, gate 2' });
  // The address is fetched without the data client, so it has to work by itself, without the
  // driver's session.
  const paper = await getBolPdfSignedUrl(ready!.pdfStoragePath!);
  expect((await fetch(paper)).headers.get('content-type')).toBe('application/pdf');

  // A cylinder of gas was added after the driver had read the list.
  const read = markOfItems(ready!.items);
  // The fraction, the curly quotes and the umlaut are there to test the mark: a list that contains
  // them must still give one that signBol accepts below.
  const added = { bol_id: ready!.id, quantity: 2.5, description: 'Propan “süß”', is_hazmat: true };
  const before = await readChange();
  await backend.serviceClient().from('fleet_bol_items').insert(added).throwOnError();
  // A new item must also reach the phone through the change feed, so that the driver sees the
  // longer list.
  expect(await readChange()).not.toEqual(before);
  // The mark stands for the list that the driver has read. Since that list is no longer the
  // current one, the signature is refused.
  await expect(signBol(ready!.id, 'M1,1 L2,2', read)).rejects.toThrow("This load's list has changed");
  const mark = markOfItems((await getMyBols()).find(({ id }) => id === ready!.id)!.items);
  expect(await signBol(ready!.id, 'M1,1 L2,2', mark)).toBe(true);
  // The load is signed again, as after a lost answer or from another phone that still offers it.
  expect(await signBol(ready!.id, 'M1,1 L2,2', mark)).toBe(true);
  // A different signature for a signed load gives false instead of an error, and the first one
  // stays. The identical signature above gives true, so that sending it twice does no harm.
  expect(await signBol(ready!.id, 'M9,9 L2,2', mark)).toBe(false);
  const drafts = backend.serviceClient().from('fleet_bols').select('id').eq('status', 'draft').single();
  // A draft can't be signed at all. The mark belongs to another load, but the answer is about the
  // status.
  await expect(signBol((await drafts).data!.id, 'M1,1', mark)).rejects.toMatchObject({
    message: "This load isn't ready to be signed.",
  });

  await signIn(mailOf('maya'));
  expect(await getMyBols()).toEqual([]);
  const papers = getDataClient().storage.from('trip-documents');
  // Knowing the path isn't enough: the storage itself gives Maya no file.
  expect((await papers.download(ready!.pdfStoragePath!)).data).toBeNull();
  await expect(signBol(ready!.id, 'M1,1', mark)).rejects.toThrow('no longer the driver');
});

test('what a driver has signed for stays as it was, unless the whole load goes', async () => {
  const service = backend.serviceClient();
  const items = () => service.from('fleet_bol_items');
  const { data: trip } = await service.from('fleet_trips').select('id').limit(1).single().throwOnError();
  const { data: bol } = await service
    .from('fleet_bols')
    .insert({ trip_id: trip.id, bol_number: '7', status: 'ready' })
    .select('id')
    .single()
    .throwOnError();
  const oxygen = { bol_id: bol.id, quantity: 6, description: 'Oxygen cylinders' };
  // The list can still be filled while the load is merely ready. It closes with the signature
  // below.
  await items().insert(oxygen).throwOnError();
  const signed = { status: 'signed', signature_data: 'M1,1 L2,2' };
  await service.from('fleet_bols').update(signed).eq('id', bol.id).throwOnError();

  const ofLoad = { bol_id: bol.id };
  // An item can be saved as it is: a form may save all that it shows.
  await items().update(oxygen).match(ofLoad).throwOnError();
  // A request is sent only when it is awaited, so the three run one after the other inside the
  // loop, and each has to fail by itself.
  for (const change of [
    items().update({ quantity: 4 }).match(ofLoad),
    items().delete().match(ofLoad),
    items().insert({ ...ofLoad, description: 'Propane' }),
  ]) {
    // Without throwOnError, a refusal comes back as a value, and its message can be read here.
    expect((await change).error?.message).toContain('has signed for this list');
  }
  // Deleting the load removes its items too, although deleting those items directly was refused a
  // moment ago.
  await service.from('fleet_bols').delete().eq('id', bol.id).throwOnError();
  expect((await items().select().match(ofLoad)).data).toEqual([]);
});

test('a driver’s phone learns of a load that is no longer theirs', async () => {
  await signIn(mailOf('uma'));
  const loads = await getMyBols();
  const papers = backend.serviceClient().from('fleet_bols');
  // The load may have been signed by now. Making it ready first gives the withdrawal below a fixed
  // starting point.
  await papers.update({ status: 'ready' }).eq('id', loads[0]!.id).throwOnError();
  // Read after that step, so that the difference found below can come only from the withdrawal.
  const before = await readChange();
  await papers.update({ status: 'draft' }).eq('id', loads[0]!.id).throwOnError();
  expect(await getMyBols()).toHaveLength(loads.length - 1);
  // Uma can no longer see the load, so a feed on the loads themselves might tell her nothing. The
  // change has to show in her own row.
  expect(await readChange()).not.toEqual(before);
});
