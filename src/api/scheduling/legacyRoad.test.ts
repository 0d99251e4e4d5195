/*
 * Runs the scheduling functions against a simulated legacy back end, with `fetch` replaced and a
 * legacy token set. Each request is recorded in `sent` and looked up in `answers`, so a test first
 * fills `answers`, then calls the function, then checks both the result and what went over the
 * wire. Both are emptied before each test.
 */
import { setUserToken } from '@/services/signIn/legacyAccess';

import { fetchAdminShifts } from './shifts/adminShifts';
import { createEvent } from './events/eventWrites';
import { createShift, updateShift } from './shifts/shiftWrites';

/** The requests that were sent, and what the legacy back end answers to each. */
let sent: unknown[][];
/**
 * Keyed by method and decoded path without the query, such as `GET Event/e`. A request without an
 * entry gets a 404, so leaving one out is how a test makes a call fail.
 */
let answers: Record<string, unknown>;
beforeEach(() => {
  sent = [];
  answers = {};
  setUserToken('legacy');
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (address, { method = 'GET', body } = {}) => {
    const path = decodeURIComponent(String(address)).split('/obj/')[1]!;
    const request = `${method} ${path.split('?')[0]}`;
    sent.push([request, ...(body ? [JSON.parse(String(body))] : [])]);
    const answer = answers[request];
    return new Response(JSON.stringify(answer ?? {}), { status: answer ? 200 : 404 });
  });
});
afterEach(() => jest.restoreAllMocks());

const TIMES = { startDate: '2031-03-01T14:00:00Z', endDate: '2031-03-01T22:00:00Z' };
const EMT = { shiftType: 'EMT', ...TIMES };

test('an address that is missing is a failure, and a second try makes no second event', async () => {
  const event = { eventName: 'Fair', ...TIMES };
  await expect(createEvent('local_event_1', event, [EMT, EMT])).rejects.toThrow('refused this (404)');
  answers['POST Event'] = { id: 'e' };
  // The event now exists but its shifts are still refused. The third call below uses the same
  // local id and sends no `POST Event`, so the id `e` from this try must have been kept.
  await expect(createEvent('local_event_1', event, [EMT, EMT])).rejects.toThrow('refused this (404)');
  Object.assign(answers, {
    'POST 🔸shift': { response: { id: 's' } },
    'GET Event/e': { response: { 'Shift List': ['old'] } },
    'PATCH Event/e': {},
  });
  sent = [];
  expect(await createEvent('local_event_1', event, [EMT, EMT])).toEqual({
    eventId: 'e',
    shiftIds: ['s', 's'],
  });
  expect(sent.map(([request]) => request)).toEqual([
    'POST 🔸shift',
    'POST 🔸shift',
    'GET Event/e',
    'PATCH Event/e',
  ]);
  // Both new shifts were given the id `s`, and the list holds it once, after the member that was
  // there before.
  expect(sent.at(-1)![1]).toEqual({ 'Shift List': ['old', 's'] });
});

test('only what is given is sent, and none as an empty text', async () => {
  // An empty object still counts as an answer with status 200, so the creation below fails for
  // want of an id and not because of a refusal.
  Object.assign(answers, { 'PATCH 🔸shift/a': {}, 'POST 🔸shift': {} });
  await updateShift('a', { providerId: null, stateVisibility: null, endDate: TIMES.endDate });
  expect(sent).toEqual([
    ['PATCH 🔸shift/a', { Provider: '', State_Visibility: [], 'Shift EndDate': Date.parse(TIMES.endDate) }],
  ]);
  await expect(createShift('local_shift_1', { eventId: 'e', ...EMT })).rejects.toThrow('stored nothing');
});

test('lists shifts with the names that can be read', async () => {
  const shift = {
    _id: 'a',
    Event: 'e',
    Provider: 'p',
    Type: 'EMT',
    Status: 'Assigned',
    'Shift StartDate': 0,
  };
  // `GET Event/e` has no entry and is refused, which must cost only the event's name and not the
  // whole list.
  Object.assign(answers, {
    'GET 🔸shift': { response: { results: [shift] } },
    'GET user/p': { response: { 'First Name': 'Maya' } },
  });
  expect(await fetchAdminShifts({ eventId: 'e' })).toEqual([
    expect.objectContaining({
      shiftId: 'a',
      eventName: 'Unknown Event',
      providerName: 'Maya',
      startDate: '1970-01-01T00:00:00.000Z',
      isOpen: false,
    }),
  ]);
});
