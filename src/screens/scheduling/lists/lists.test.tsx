/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen } from '@testing-library/react-native';

import { forgetReads } from '@/services/data/reads';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { changeShift, readShift, setShifts } from '@/testing/shifts';
import { MAYA } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

/**
 * An account with access to scheduling, unlike the one that is turned away in the test of the
 * home.
 */
const SOFIA = 'sofia@sentrova.test';
/**
 * Inserts rows directly, without going through a screen.
 */
const service = backend.serviceClient();

// Runs after failed tests too, so a fault that a test didn't get to lift can't reach the next one.
afterEach(async () => {
  await backend.liftFaults();
  await forgetReads();
});

/** Two drafts at the arena, of which one has begun, and one of an event without a venue. */
async function setDrafts() {
  const draft = { status: 'Unpublished' };
  // Only 'a' has `at: -1`, which makes it the shift that has begun. 'c' has no event and so ends
  // up in a second group.
  await setShifts(
    { bubble_id: 'a', event: 'game', at: -1, ...draft, type: 'Paramedic' },
    { bubble_id: 'b', event: 'game', ...draft, type: 'RN', provider: MAYA },
    { bubble_id: 'c', ...draft, type: 'Scribe' },
  );
}

// The venue goes in first, as the event refers to it. Both rows serve all tests here, while the
// shifts are set by each test.
beforeAll(async () => {
  // Without throwOnError, a failed insert would only be noted in the result, and the tests would
  // run without the venue.
  await service.from('venues').insert({ bubble_id: 'arena', name: 'NJ / Arena' }).throwOnError();
  await service
    .from('events')
    .insert({ bubble_id: 'game', event_name: 'Final Game', venue: 'arena' })
    .throwOnError();
});

test("a venue's drafts are published together, and whoever was faster is told of", async () => {
  await setDrafts();
  await openScreen(SOFIA, 'UnpublishedShifts');
  await screen.findByText('3 unpublished shifts across 2 venues');
  const publish = await screen.findByRole('button', { name: 'Publish all at NJ / Arena' });
  // Two presses with nothing awaited between them: the second must find a question already open
  // and not ask again.
  fireEvent.press(publish);
  fireEvent.press(publish);
  await screen.findByText(
    /^Publish 2 unpublished shifts at NJ \/ Arena\? 1 of 2 has begun, so it isn't offered/,
  );
  // The first attempt fails as a whole, so both drafts are still there for the second.
  await backend.fault({ kind: 'refuse', path: '/shift-publish' });
  await press('Publish');
  await screen.findByText('Publish failed');
  await press('OK');
  await backend.liftFaults();

  await press('Publish all at NJ / Arena');
  await screen.findByText('Publish all shifts');
  // Changed while the question is open. The request still names 'b', which is no longer a draft by
  // then and is skipped, so 1 of 2 is reported and only 'a' is opened.
  await changeShift('b', { status: 'Assigned' });
  await press('Publish');
  await screen.findByText(/^1 of 2 shifts at NJ \/ Arena skipped/);
  await press('OK');
  await screen.findByText('1 unpublished shift across 1 venue');
  expect(await readShift('a')).toMatchObject({ status: 'Open' });
  // This draft belongs to the other group, so publishing the arena must leave it alone.
  expect(await readShift('c')).toMatchObject({ status: 'Unpublished' });
});

test('a folded venue stays folded', async () => {
  await setDrafts();
  await openScreen(SOFIA, 'UnpublishedShifts');
  await screen.findByText('Paramedic');
  // The arena's header is found by its count, since the other venue has just one draft.
  fireEvent.press(screen.getByText('2 drafts'));
  expect(screen.queryByText('Paramedic')).toBeNull();
  // A change at the other venue brings new data to the list. Waiting for "Lead" makes sure that it
  // has arrived before the fold is checked again.
  await changeShift('c', { type: 'Lead' });
  await screen.findByText('Lead');
  expect(screen.queryByText('Paramedic')).toBeNull();
});

test('drafts that did not load are not "none"', async () => {
  // With no shifts at all, the two states are easy to confuse: the refused read must show the
  // error, and only the successful one may say that there are none.
  await setShifts();
  await backend.fault({ kind: 'refuse', path: '/rpc/scheduling_shifts', times: null });
  await openScreen(SOFIA, 'UnpublishedShifts');
  await screen.findByText("This didn't load");
  expect(screen.queryByText('No unpublished shifts')).toBeNull();
  await backend.liftFaults();
  await press('Try again');
  await screen.findByText('No unpublished shifts');
});

test('the home is for schedulers, and leads to the drafts', async () => {
  await setShifts();
  await openScreen('maya@sentrova.test', 'Scheduling');
  await screen.findByText(/permission to access Scheduling/);
  expect(screen.queryByText('Unpublished by Venue')).toBeNull();

  await openScreen(SOFIA, 'Scheduling');
  await screen.findByText('Unpublished by Venue');
  // For a moment after it opens, the screen ignores taps, since they may belong to a double tap.
  await act(() => new Promise((resolve) => setTimeout(resolve, 400)));
  await press(/Unpublished by Venue/);
  await screen.findByText('No unpublished shifts');
});

test('an open shift is found and leads to its page; a new one can be added', async () => {
  await setShifts({ bubble_id: 'd', event: 'game', status: 'Open', type: 'Paramedic' });
  await openScreen(SOFIA, 'OpenShifts');
  await screen.findByText('1 open shift');
  await press(/Final Game/);
  // This text shows that the page of the shift is open, which has no provider.
  await screen.findByText('No one assigned');
  await press('Back');
  await press('Add Shift');
  // Seen right after the tap, with nothing filled in, so it stands for the opened form and not for
  // a saved shift.
  await screen.findByText('Saved as Unpublished');
});
