/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { randomUuid } from '@/lib/randomUuid';
import { changed } from '@/services/data/reads';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { openScreen } from '@/testing/openScreen';
import { OWEN } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

const service = backend.serviceClient();
const ACTIONS = /^(On My Way|Check In|Check Out|Return to Dashboard)/;

async function shiftAtWork() {
  const { data } = await service
    .from('shifts')
    .select('bubble_id, event')
    .eq('provider', OWEN)
    .not('clock_in', 'is', null)
    .is('clock_out', null)
    .single()
    .throwOnError();
  return { shiftId: data.bubble_id, eventBubbleId: data.event };
}

test('a link to the check-out waits until the provider has no open chart', async () => {
  const { shiftId, eventBubbleId } = await shiftAtWork();
  await openScreen('owen@sentrova.test', 'EventPage', { shiftId, autoCheckout: true });
  await screen.findByText(/^\d open charts — all charts of the event must be discharged first$/);
  expect(navigationRef.getCurrentRoute()?.name).toBe('EventPage');

  const done = { chart_status: 'completed', discharge_time: new Date().toISOString() };
  await service.from('charts').update(done).eq('reference_event', eventBubbleId).throwOnError();
  act(() => changed('charts'));
  // Owen still has a radio, so he is asked before he checks out.
  await press('Check out anyway');
  const wrapUp = { name: 'ShiftWrapUp', params: { shiftId, isLeaving: true } };
  await waitFor(() => expect(navigationRef.getCurrentRoute()).toMatchObject(wrapUp));
});

test("schedulers read other people's shifts and do nothing about them; providers don't see them", async () => {
  const { shiftId } = await shiftAtWork();
  await openScreen('sofia@sentrova.test', 'EventPage', { shiftId });
  await screen.findByText('Checked In');
  expect(screen.queryByRole('button', { name: ACTIONS })).toBeNull();
  screen.unmount();

  await openScreen('maya@sentrova.test', 'EventPage', { shiftId });
  await screen.findByText('Shift not found.');
});

test('a shift that is withdrawn leaves its open page', async () => {
  const { data } = await service
    .from('shifts')
    .select('bubble_id')
    .eq('provider', OWEN)
    .is('clock_in', null)
    .in('status', ['Assigned', 'Confirmed'])
    .gt('shift_start_date', new Date().toISOString())
    .limit(1)
    .single()
    .throwOnError();
  await openScreen('owen@sentrova.test', 'EventPage', { shiftId: data.bubble_id });
  await screen.findByText('Not Checked In');
  const sofia = await backend.signedIn('sofia@sentrova.test');
  await sofia.functions.invoke('shift-unpublish', { body: { shift_bubble_ids: [data.bubble_id] } });
  await screen.findByText('Shift not found.', {}, { timeout: 5_000 });
});

test("the event's chats open from the page", async () => {
  const { shiftId, eventBubbleId } = await shiftAtWork();
  const event = service.from('events').select('id').eq('bubble_id', eventBubbleId);
  const { data } = await event.single<{ id: string }>().throwOnError();
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const chat = { p_type: 'event', p_name: 'Gate crew', p_event_id: data.id, p_channel_type: 'all_staff' };
  await sofia.rpc('create_thread', chat).throwOnError();

  await openScreen('owen@sentrova.test', 'EventPage', { shiftId });
  await screen.findByText(/^Auto-synced · \d members$/);
  fireEvent.press(screen.getByText('Gate crew'));
  const opened = { name: 'Conversation', params: { threadName: 'Gate crew', threadType: 'event' } };
  expect(navigationRef.getCurrentRoute()).toMatchObject(opened);
});

test('an event without a shift opens for event staff only', async () => {
  const { eventBubbleId } = await shiftAtWork();
  await openScreen('dario@sentrova.test', 'EventPage', { eventBubbleId });
  await screen.findByRole('header', { name: 'Ironbridge Tip-Off Classic' });
  screen.unmount();

  await openScreen('owen@sentrova.test', 'EventPage', { eventBubbleId });
  await screen.findByText('Access restricted to Level 4+ Event Ops staff.');
});

test('whoever ran the event takes back from their page what comes after everybody has gone home', async () => {
  const { eventBubbleId } = await shiftAtWork();
  await service
    .from('shifts')
    .update({ clock_out: inHours(0) })
    .is('clock_out', null)
    .not('clock_in', 'is', null);
  const { data: marcus } = await service
    .from('users')
    .select('bubble_user_id')
    .eq('email', 'marcus@sentrova.test')
    .single()
    .throwOnError();
  const times = { shift_start_date: inHours(-9), shift_end_date: inHours(-1) };
  const worked = { clock_in: inHours(-9), clock_out: inHours(-1), status: 'Completed' };
  const shift = {
    bubble_id: 'his',
    event: eventBubbleId,
    provider: marcus.bubble_user_id,
    ...times,
    ...worked,
  };
  await service.from('shifts').insert(shift).throwOnError();

  await openScreen('marcus@sentrova.test', 'EventPage', { shiftId: 'his' });
  await press('Turnout Roster');
  fireEvent.press(await screen.findByRole('tab', { name: /^Staff/ }));
  await press('Return: Owen Reid');
  await screen.findByRole('switch', { name: 'Radio CH-12' });
  await press('All');
  await press('Return 3 Items');
  await press('OK');
  act(() => navigationRef.goBack());
  await waitFor(() => expect(screen.queryByText('Turnout Roster')).toBeNull());
  expect(screen.getByText('Event Log')).toBeOnTheScreen();
});

test('whoever handed equipment out takes back the morning after what is missing, without a shift there', async () => {
  const held = service.from('crew_turnouts').select('event_id').eq('provider_id', OWEN);
  const { event_id: event } = (await held.single().throwOnError()).data;
  await service.from('shifts').delete().eq('event', event).throwOnError();
  const marcus = await backend.signedIn('marcus@sentrova.test');
  const aed = { p_event_id: event, p_provider_id: OWEN, p_changes: { aed: true } };
  await marcus.rpc('save_crew_turnout', { p_request_id: randomUuid(), ...aed }).throwOnError();
  const over = { end_date: inHours(-1) };
  await service.from('events').update(over).eq('bubble_id', event).throwOnError();

  await openScreen('marcus@sentrova.test', 'ShiftsTab', {});
  await press(/^Equipment still out/);
  await press('Return: Owen Reid');
  await screen.findByRole('switch');
  await press('All');
  await press('Return 1 Item');
  await press('OK');
  act(() => navigationRef.goBack());
  await waitFor(() => expect(screen.queryByText('Equipment still out')).toBeNull());
});
