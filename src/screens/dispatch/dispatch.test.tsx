/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor, within } from '@testing-library/react-native';

import type { CadUnitRow } from '@/api/dispatch/board';
import { drafts } from '@/services/unsent/drafts';
import { phoneClock } from '@/services/serverClock';
import { backend } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { pressOnceThere as press } from '@/testing/press';

const service = backend.serviceClient();
afterEach(() => jest.restoreAllMocks());

async function runningEvent(): Promise<{ eventId: string; eventName: string }> {
  const { data } = await service.from('cad_incidents').select('event_id').limit(1).single().throwOnError();
  return { eventId: data.event_id, eventName: 'Tip-Off' };
}

test("an entry of the event's log that isn't stored keeps its text, and a failed withdrawal is put back", async () => {
  await openScreen('marcus@sentrova.test', 'EventActivityLog', await runningEvent());
  const field = await screen.findByLabelText('Add event log entry...');
  fireEvent.changeText(field, 'Gate 4 is open');
  await backend.fault({ kind: 'fail', path: 'cad_event_activity_log', times: null });
  await press('Send entry');
  await press('OK');
  expect(field.props.value).toBe('Gate 4 is open');
  await backend.liftFaults();
  await press('Send entry');
  expect(await screen.findByText('Gate 4 is open')).toBeOnTheScreen();

  fireEvent.press((await screen.findAllByText('Acknowledge'))[0]!);
  await screen.findByText('Acknowledged');
  await backend.fault({ kind: 'fail', path: 'cad_event_activity_acks', times: null });
  fireEvent.press(screen.getByText('Acknowledged'));
  await press('OK');
  await backend.liftFaults();
  expect(await screen.findByText('Acknowledged')).toBeOnTheScreen();
});

test('the editor sends only what was changed, so a unit stays on its call', async () => {
  const event = await runningEvent();
  const cart = service.from('cad_units').select('bubble_id, status').eq('unit_id_searchable', 'CART 3');
  const { bubble_id: unitId, status } = (await cart.single().throwOnError()).data;
  await openScreen('marcus@sentrova.test', 'UnitDetail', { unitId, ...event });
  fireEvent.changeText(await screen.findByLabelText('Post'), 'Gate 9');
  await press('Save');
  expect(await screen.findByText('Unit updated')).toBeOnTheScreen();
  const saved = await service.from('cad_units').select('post, status').eq('bubble_id', unitId).single();
  expect(saved.data).toEqual({ post: 'Gate 9', status });
});

const type = async (label: string, text: string) =>
  fireEvent.changeText(await screen.findByLabelText(label), text);

async function beginCall(callType: string, location: string) {
  const event = await runningEvent();
  await openScreen('marcus@sentrova.test', 'DispatchLite', { ...event, initialAction: 'new_incident' });
  await type('CALL TYPE', callType);
  await type('LOCATION', location);
  return event;
}

test('the call after one whose answer got lost is another call', async () => {
  await beginCall('trauma', 'Gate 4');
  loseAnswer('cad_incidents', 3);
  await press('CREATE INCIDENT');
  await press('OK');
  jest.restoreAllMocks();
  await type('CALL TYPE', 'cardiac');
  await type('LOCATION', 'Gate 7');
  await press('CREATE INCIDENT');
  await press('Add another');
  expect(await screen.findByText('GENERATED THIS INCIDENT.')).toBeOnTheScreen();
  const calls = service.from('cad_incidents').select('call_type, location').order('created_at');
  expect((await calls.in('call_type', ['TRAUMA', 'CARDIAC'])).data).toEqual([
    { call_type: 'TRAUMA', location: 'Gate 4' },
    { call_type: 'CARDIAC', location: 'Gate 7' },
  ]);

  // The form for the next incident is empty.
  await press('Go back');
  await press('Create new incident');
  expect((await screen.findByLabelText('CALL TYPE')).props.value).toBe('');
});

test('a call that arrives late leaves its dispatcher in the form for the next one', async () => {
  const event = await beginCall('seizure', 'Gate 7');
  await backend.fault({ kind: 'slow', path: 'cad_incidents', method: 'POST', delayMs: 1_500 });
  await press('CREATE INCIDENT');
  const isOnItsWay = () => drafts.isOnItsWay(`new-incident:${event.eventId}`);
  expect(isOnItsWay()).toBe(true);
  await press('Go back');
  await press('Create new incident');
  await type('LOCATION', 'Gate 8');
  await waitFor(() => expect(isOnItsWay()).toBe(false), { timeout: 4_000 });
  expect(screen.getByLabelText('LOCATION').props.value).toBe('Gate 8');
});

test('on a busy night a unit can still be sent to whoever has waited longest', async () => {
  const event = await runningEvent();
  const calls = Array.from({ length: 12 }, () => ({ event_id: event.eventId, call_type: 'HEAT' }));
  await service.from('cad_incidents').insert(calls).throwOnError();
  await openScreen('marcus@sentrova.test', 'DispatchLite', event);
  fireEvent.press(await screen.findByRole('tab', { name: 'Units' }));
  fireEvent.press(await screen.findByTestId('unit-BIKE 4'));
  // While the dispatcher chooses, no call moves to where another one was.
  await screen.findByText('#3 SYNCOPE');
  const offered = () => screen.getAllByText(/^#\d+ [A-Z]+$/).map(({ props }) => props.children as string);
  const before = offered();
  const allergy = { event_id: event.eventId, incident_num: 5 };
  await service.from('cad_incidents').update({ status: 'Completed' }).match(allergy).throwOnError();
  await service.from('cad_incidents').insert({ event_id: event.eventId, call_type: 'LATE' }).throwOnError();
  await screen.findByText(/^#\d+ LATE$/);
  expect(offered()).toEqual([...before, expect.stringMatching('LATE')]);
  await press('#3 SYNCOPE');
  expect(await screen.findByText('Assigned')).toBeOnTheScreen();
});

test('a unit that breaks down during its call leaves a patient who waits for another', async () => {
  const units = service.from('cad_units');
  const { data: cart } = await units
    .update({ status: 'On Scene' })
    .eq('unit_id_searchable', 'CART 3')
    .select('id, active_incident_id')
    .single()
    .throwOnError();
  await openScreen('marcus@sentrova.test', 'DispatchLite', await runningEvent());
  fireEvent.press(await screen.findByRole('tab', { name: 'Units' }));
  fireEvent.press(await screen.findByTestId('unit-CART 3'));
  expect(await screen.findByText('No Radio Response')).toBeOnTheScreen();
  expect(screen.queryByText('Restocking')).toBeNull();
  await press('Mechanical Issue');
  await waitFor(async () => {
    const call = service.from('cad_incidents').select('status').eq('id', cart.active_incident_id);
    expect((await call.single()).data).toEqual({ status: 'Pending' });
  });
  expect(within(screen.getByTestId('unit-CART 3')).getByText('Mechanical Issue')).toBeOnTheScreen();

  const withPatient = { status: 'Patient Contact', active_incident_id: cart.active_incident_id };
  await units.update(withPatient).eq('id', cart.id).throwOnError();
  await within(screen.getByTestId('unit-CART 3')).findByText('Patient Contact');
  fireEvent.press(screen.getByTestId('unit-CART 3'));
  await press('No Radio Response');
  expect(await screen.findByText(/^Take CART 3 off /)).toBeOnTheScreen();
  await press('Place OOS');
  await within(screen.getByTestId('unit-CART 3')).findByText('No Radio Response');
});

/**
 * Lets the server carry out changes of units, but holds its answers back. The returned function waits for the next answer, and
 * returns what passes it on.
 */
function holdAnswers() {
  const send = global.fetch;
  const held: (() => void)[] = [];
  jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    const answer = await send(input, init);
    if (init?.method !== 'PATCH' || !String(input).includes('/cad_units')) return answer;
    return new Promise((pass) => held.push(() => pass(answer)));
  });
  return async () => {
    await waitFor(() => expect(held).not.toHaveLength(0));
    const pass = held.shift()!;
    return () =>
      act(async () => {
        pass();
        await new Promise((done) => setTimeout(done, 200));
      });
  };
}

/** Opens the card of a unit, and returns its line in the list behind, and a function that reads it from the server. */
async function openUnit(callSign: string, changes: Partial<CadUnitRow>) {
  const units = () => service.from('cad_units');
  await units().update(changes).eq('unit_id_searchable', callSign).throwOnError();
  await openScreen('marcus@sentrova.test', 'DispatchLite', await runningEvent());
  fireEvent.press(await screen.findByRole('tab', { name: 'Units' }));
  fireEvent.press(await screen.findByTestId(`unit-${callSign}`));
  const stored = () => units().select().eq('unit_id_searchable', callSign).single().throwOnError();
  return { line: within(screen.getByTestId(`unit-${callSign}`)), read: async () => (await stored()).data };
}

test('a unit that is going available can be sent to a call at once', async () => {
  const { line, read } = await openUnit('CART 6', { status: 'OOS - Meal Break' });
  const openAgain = () => fireEvent.press(screen.getByTestId('unit-CART 6'));
  await backend.fault({ kind: 'slow', path: 'cad_units', method: 'PATCH', delayMs: 2_000 });
  await press('Go Available');
  openAgain();
  await press('#3 SYNCOPE');
  const tooEarly = "CART 6 is out of service (Meal Break) — it wasn't assigned.";
  expect(await screen.findByText(tooEarly)).toBeOnTheScreen();
  await press('OK');
  await line.findByText('Available');

  openAgain();
  await press('Send to Meal');
  await line.findByText('Meal Break');
  const nextAnswer = holdAnswers();
  openAgain();
  await press('Go Available');
  const passFirst = await nextAnswer();
  openAgain();
  await press('#3 SYNCOPE');
  const passSecond = await nextAnswer();
  await passSecond();
  await passFirst();
  expect(line.getByText('Assigned')).toBeOnTheScreen();
  expect(await read()).toMatchObject({ status: 'Assigned' });
});

test('once the board shows a status whose answer is late, the next one can be set', async () => {
  const { data: call } = await service
    .from('cad_incidents')
    .select('id')
    .eq('call_type', 'SYNCOPE')
    .single()
    .throwOnError();
  const { line, read } = await openUnit('CART 6', { status: 'Assigned', active_incident_id: call.id });
  const nextAnswer = holdAnswers();
  const next = () => screen.getByLabelText('On Scene');
  fireEvent.press(screen.getByLabelText('En Route'));
  expect(next()).toBeDisabled();
  const passFirst = await nextAnswer();
  await waitFor(() => expect(next()).toBeEnabled());
  fireEvent.press(next());
  const passSecond = await nextAnswer();
  await passFirst();
  await line.findByText('On Scene');

  await passSecond();
  const supine = () => screen.getByRole('checkbox', { name: 'Supine' });
  fireEvent.press(supine());
  const passMode = await nextAnswer();
  await waitFor(() => expect(supine()).toBeChecked());
  fireEvent.press(supine());
  expect(screen.getByRole('checkbox', { name: 'Seated' })).toBeDisabled();
  await passMode();
  expect(supine()).toBeEnabled();
  expect(await read()).toMatchObject({ status: 'On Scene', transport_mode: 'supine' });
});

test('a post that is corrected while it is being saved is still to be saved', async () => {
  const { read } = await openUnit('BIKE 4', { post: 'Post 2' });
  const field = () => screen.getByLabelText('Post');
  const nextAnswer = holdAnswers();
  fireEvent.changeText(field(), 'Gate 9');
  await press('Save');
  const passFirst = await nextAnswer();
  fireEvent.changeText(field(), 'Gate 9 north');
  await passFirst();
  expect(field()).toHaveDisplayValue('Gate 9 north');

  await press('Save');
  const passSecond = await nextAnswer();
  fireEvent.changeText(field(), 'Gate 9');
  await press('Close');
  fireEvent.press((await screen.findAllByRole('button', { name: 'Save' })).at(-1)!);
  const passThird = await nextAnswer();
  await passSecond();
  expect(field()).toHaveDisplayValue('Gate 9');
  await passThird();
  expect(screen.queryByLabelText('Post')).toBeNull();
  expect(await read()).toMatchObject({ post: 'Gate 9' });
});

test("positions are as old as the server's clock says", async () => {
  const fix = { last_gps_update: new Date().toISOString() };
  await service.from('cad_units').update(fix).eq('unit_id_searchable', 'MEDIC 2').throwOnError();
  await openScreen('marcus@sentrova.test', 'DispatchLite', await runningEvent());
  fireEvent.press(await screen.findByRole('tab', { name: 'Units' }));
  const unit = within(await screen.findByTestId('unit-MEDIC 2'));
  await unit.findByLabelText('Position <1m old');
  // The phone's clock counts as wrong only until the server's next answer, which shows that it is right.
  act(() => phoneClock.change({ minutesAhead: -180 }));
  expect(unit.getByLabelText(/^Position/)).toHaveAccessibleName('Position 3h old');
});

test("a unit's figures name the day on which a long shift ends", async () => {
  const end = new Date(Date.now() + 32 * 3_600_000).toISOString();
  await service
    .from('cad_units')
    .update({ shift_end: end })
    .eq('unit_id_searchable', 'BIKE 4')
    .throwOnError();
  await openScreen('marcus@sentrova.test', 'DispatchLite', await runningEvent());
  fireEvent.press(await screen.findByRole('tab', { name: 'Units' }));
  fireEvent.press(await screen.findByTestId('unit-BIKE 4'));
  expect(await screen.findByText('Shift Ends')).toBeOnTheScreen();
  expect(await screen.findByText(/^\w+ \d+ \d\d:\d\d$/)).toBeOnTheScreen();
});
