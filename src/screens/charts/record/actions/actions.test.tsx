/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import * as network from 'expo-network';

import { addToNote } from '@/contexts/charts/notes';
import { photos } from '@/contexts/charts/photos';
import { randomUuid } from '@/lib/randomUuid';
import { isStrayTouch } from '@/services/device/quickTaps';
import { draftFiles } from '@/services/unsent/drafts';
import { takeMedia } from '@/services/pictures/pickMedia';
import { serverNow } from '@/services/serverClock';
import { backend } from '@/testing/backend';
import { chartIdOf } from '@/testing/charts';
import { openScreen } from '@/testing/openScreen';
import { GRACE } from '@/testing/people';
import { press } from '@/testing/press';

/**
 * Read whenever an upload runs, so a test can change it halfway. The `mock` prefix is required:
 * Jest moves `jest.mock` calls above the imports and lets their factories refer to outer variables
 * that are named this way.
 */
let mockHasNetwork = true;
jest.mock('@/services/pictures/pickMedia');
jest.mock('@/services/pictures/preparePicture', () => ({
  // Hands the picked object on unchanged, because the uris in these tests don't lead to real
  // pictures.
  preparePicture: async (picture: object) => picture,
}));
/** Without a network, an upload fails with Android's error message. */
jest.mock('expo-file-system', () => ({
  File: class {
    /**
     * The file counts as present, although nothing was written to disk.
     */
    exists = true;
    async upload(url: string, { headers }: { headers: Record<string, string> }) {
      if (!mockHasNetwork) throw new Error('Unable to resolve host "sentrova.test"');
      // The upload goes out through `fetch` with a short text in place of the picture, and its
      // status and body are returned in the shape of an upload's result.
      const response = await fetch(url, { method: 'POST', headers, body: 'A wound' });
      return { status: response.status, body: await response.text() };
    }
  },
}));

/**
 * The import has the type of the real module, which doesn't know `setNetwork`. The cast gives it
 * the type of the mock.
 */
const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

/**
 * Switches both sides together: the flag that makes uploads fail, and the network state of the
 * mocked module. `act` lets React finish its updates before the test goes on.
 */
function setNetworkTo(hasNetwork: boolean): void {
  mockHasNetwork = hasNetwork;
  act(() => setNetwork(hasNetwork));
}

/**
 * Waits for the button to appear, since the alerts that it answers open only after some
 * asynchronous work.
 */
const answer = async (name: string | RegExp) => fireEvent.press(await screen.findByRole('button', { name }));

/**
 * Opens the chart on its actions tab and returns its id for queries. It resolves once a row can be
 * seen, so a test can press one right away.
 */
async function openActions(patient: string): Promise<string> {
  const chartId = await chartIdOf(backend, patient);
  await openScreen('owen@sentrova.test', 'ChartDetail', { chartId, initialTab: 'actions' });
  await screen.findByText('Attach File');
  return chartId;
}

// Some tests end with a fault still set, which would otherwise reach into the next test.
afterEach(() => backend.liftFaults());

test('a photo that didn’t arrive is sent again, and is attached once', async () => {
  const chartId = await openActions('Jordan Dale');
  const photo = { uri: 'file:///wound', name: 'wound.jpg', mimeType: 'image/jpeg' };
  jest.mocked(takeMedia).mockResolvedValue([photo]);
  // This fault is never lifted within the test, yet the second attempt has to succeed, so it must
  // stop just the first request.
  await backend.fault({ kind: 'refuse', path: 'chart_native_attachments', method: 'POST' });

  press(/^Attach File/);
  fireEvent.press(await screen.findByRole('radio', { name: 'Injury Photo' }));
  press('Take Photo / Choose File');
  await answer('Take Photo');
  await screen.findByText('Failed to attach file. Please try again.');
  await answer('Try Again');
  await screen.findByText('File added to chart.');
  await answer('OK');
  await screen.findByText('Attached Files');

  const { data } = await backend
    .serviceClient()
    .from('chart_native_attachments')
    .select()
    .eq('chart_id', chartId);
  // The whole list is compared, so a second row left by the retry would fail here.
  expect(data).toEqual([expect.objectContaining({ file_category: 'injury_photo' })]);
  // The path is built from the chart's id, the category and a number, as in
  // `charts/<id>/injury_photo_123.jpg`.
  expect(data![0].file_url).toMatch(new RegExp(`^charts/${chartId}/injury_photo_\\d+\\.jpg$`));
});

test('a photo that is taken without a network holds nobody up, and follows by itself', async () => {
  const chartId = await openActions('Priya Raman');
  const photo = { uri: 'file:///wound', name: 'wound.jpg', mimeType: 'image/jpeg' };
  jest.mocked(takeMedia).mockResolvedValue([photo]);
  // There is no real file to copy, so keeping it does nothing, and finding it gives back the
  // picked uri. That is enough for the waiting photo to be sent later.
  jest.spyOn(draftFiles, 'keep').mockResolvedValue();
  jest.spyOn(draftFiles, 'find').mockResolvedValue(photo.uri);
  setNetworkTo(false);

  press(/^Attach File/);
  fireEvent.press(await screen.findByRole('radio', { name: 'Injury Photo' }));
  press('Take Photo / Choose File');
  await answer('Take Photo');
  await screen.findByText('Saved on this phone. It will be sent automatically.');
  await answer('OK');
  await screen.findByText('1 entry not sent yet');

  // Nothing is pressed from here on, so the return of the network alone has to get the photo sent.
  setNetworkTo(true);
  await screen.findByText('Attached Files');
  // The photo can show up before the notice about unsent entries goes away, so this is waited for
  // separately.
  await waitFor(() => expect(screen.queryByText('1 entry not sent yet')).toBeNull());
  const { data } = await backend
    .serviceClient()
    .from('chart_native_attachments')
    .select('file_category')
    .eq('chart_id', chartId);
  expect(data).toEqual([{ file_category: 'injury_photo' }]);
});

test('a finger presses nothing if a colleague’s photo has just pushed the rows away under it', async () => {
  const chartId = await openActions('Jordan Dale');
  const touch = () => ({ x: 200, y: 400, at: performance.now() });
  // Opening the chart moves rows as well. A fresh touch is tried until it no longer counts as
  // stray, since otherwise the final check could pass without the colleague's photo.
  await waitFor(() => expect(isStrayTouch(touch())).toBe(false));
  // The tap gets its time before the photo arrives but is judged afterwards, like a finger that
  // was already on its way down.
  const tap = touch();
  const photo = { chart_id: chartId, file_url: `charts/${chartId}/ekg.jpg`, file_category: 'ekg_strip' };
  // Inserted directly in the backend, so the open screen has to learn of it without being touched.
  await backend.serviceClient().from('chart_native_attachments').insert(photo).throwOnError();
  await screen.findByText('EKG Strip');
  expect(isStrayTouch(tap)).toBe(true);
});

test('the newest signature counts, and a consult that the server refuses isn’t shown as requested', async () => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  // `minute` is the index, so the friend signs at 12:00 and the provider at 12:01. The text
  // expected below ends in `:01` and names the provider, which proves that the later row was
  // chosen. Its hour is left open.
  const witnesses = ['friend', 'provider'].map((signer_relation, minute) => ({
    id: randomUuid(),
    chart_id: chartId,
    sig_type: 'witness',
    signer_relation,
    signature_data: 'data:image/png;base64,AA',
    signed_at: `2025-07-04T12:0${minute}:00Z`,
  }));
  await backend.serviceClient().from('chart_signatures').insert(witnesses).throwOnError();
  await openActions('Jordan Dale');
  await screen.findByText(/^Provider signed in lieu of witness: Fri, Jul 4, 2025, \d\d:01/);

  // Looks the switch up anew at each call, so that a check sees its present state and not an
  // element from before an update.
  const consult = () => screen.getByRole('switch', { name: 'Physician Consult' });
  await backend.fault({ kind: 'refuse', path: '/rest/v1/charts', method: 'PATCH' });
  fireEvent.press(consult());
  await answer('OK');
  expect(consult()).not.toBeChecked();
  // The same press as before, now without a refusal, shows that the failure didn't leave the
  // switch stuck.
  fireEvent.press(consult());
  await waitFor(() => expect(consult()).toBeChecked());
});

test('a completed chart tells what was advised, why and when it was refused, and who witnessed that', async () => {
  const service = backend.serviceClient();
  const chartId = await chartIdOf(backend, 'Marcus Feld');
  // The given columns come last and replace the defaults, so passing another `sig_type` turns the
  // patient's signature into one of a witness.
  const sign = (signature: object) =>
    service
      .from('chart_signatures')
      .insert({ chart_id: chartId, sig_type: 'patient', signed_at: '2025-07-05T12:05:00Z', ...signature })
      .throwOnError();
  await sign({ refused_to_sign: true, refused_to_sign_reason: 'Hand in a cast' });
  await sign({
    sig_type: 'witness',
    signature_data: 'M',
    signer_name: 'Rosa Diaz',
    signer_relation: 'Sister',
  });
  const refusal = {
    disposition: 'Refused Care',
    disposition_at: '2025-07-05T12:00:00Z',
    disposition_care_suggested: 'CT of the head',
    disposition_refusal_reason: 'Wants to go home',
    // Left over from an earlier disposition, when the patient had walked off.
    disposition_narrative: 'Left by the east gate.',
    chart_status: 'completed',
    chart_completed_at: '2025-07-06T12:00:00Z',
  };
  const write = (columns: object) => service.from('charts').update(columns).eq('id', chartId).throwOnError();
  await write(refusal);

  await openActions('Marcus Feld');
  // The chart closes on July 6 but was refused on July 5, so a mix-up of the two times would be
  // noticed.
  const told = [
    /^Closed Sun, Jul 6, 2025, /,
    /^Sat, Jul 5, 2025, /,
    'CT of the head',
    'Wants to go home',
    /^Patient refused to sign: Sat, Jul 5, 2025, .* · Hand in a cast$/,
    /^Signature on file: Sat, Jul 5, 2025, .* · Rosa Diaz · Sister$/,
  ];
  for (const text of told) await screen.findByText(text);
  // The narrative is stored but doesn't belong to a refusal, so the summary must leave it out.
  expect(screen.queryByText('Left by the east gate.')).toBeNull();

  // The chart is already open and completed, and just its disposition changes. The screen has to
  // follow, first with the transport's summary and then with that of a release.
  await write({ disposition: 'Transported to Hospital' });
  await screen.findByText(/^Transported: Sat, Jul 5, 2025, /);
  await write({ disposition: 'Treated & Released' });
  await screen.findByText(/^Sat, Jul 5, 2025, /);
});

test('a physician who is checked in hears of a consult at once, and can open the chart', async () => {
  const service = backend.serviceClient();
  const chartId = await chartIdOf(backend, 'Priya Raman');
  const { data: chart } = await service.from('charts').select('reference_event').eq('id', chartId).single();
  // Gives each physician's shift another type, so that the first consult finds nobody to notify.
  await service.from('shifts').update({ type: 'Lead' }).eq('type', 'Physician').throwOnError();
  const grace = await backend.signedIn('grace@sentrova.test');
  const account = (await grace.auth.getUser()).data.user!.id;
  const phone = { user_id: account, expo_push_token: 'phone-of-grace', platform: 'android' };
  await grace.from('device_tokens').insert(phone).throwOnError();
  const rung: unknown[] = [];
  // Waits until the channel is subscribed, because a broadcast that is sent before then wouldn't
  // be received.
  await new Promise<void>((resolve) =>
    grace
      .channel('push:phone-of-grace')
      .on('broadcast', { event: 'push' }, ({ payload }) => rung.push(payload))
      .subscribe((status) => status === 'SUBSCRIBED' && resolve()),
  );
  // Asks with the physician's own session. Rows that the database's policies hide come back as an
  // empty list and not as an error, so the length tells whether the chart can be opened.
  const canOpen = async () => (await grace.from('charts').select('id').eq('id', chartId)).data!.length > 0;
  expect(await canOpen()).toBe(false);

  await openActions('Priya Raman');
  const flip = () => fireEvent.press(screen.getByRole('switch', { name: 'Physician Consult' }));
  flip();
  await screen.findByText(/^No physician was checked in, so nobody was notified\./);
  // The consult has to be off before the shift is added, so that the next press makes a new
  // request, which can then find the physician.
  flip();
  await screen.findByText('Request a physician consult');
  const shift = { bubble_id: 'doctor', type: 'Physician', status: 'In Progress', provider: GRACE };
  await service
    .from('shifts')
    .insert({ ...shift, event: chart!.reference_event, clock_in: serverNow() })
    .throwOnError();
  flip();
  await screen.findByText('Notified: Grace Lin');
  // The push comes over a channel of its own and may arrive after the text on the screen.
  await waitFor(() => expect(rung).toHaveLength(1));
  const { data: listed } = await grace
    .from('app_notifications')
    .select('title, body, data')
    .eq('data->>chartId', chartId);
  // The notification listed in the app has to match the one that was pushed, so the expectation
  // below holds for both.
  expect(listed).toEqual(rung);
  expect(rung).toEqual([
    {
      title: 'Physician consult',
      body: expect.stringMatching(/^Owen \w+ needs a physician( at .+)?\.$/) as string,
      data: { type: 'chart_review', chartId },
    },
  ]);
  // The same query found nothing at the start, so access must have been gained in between.
  expect(await canOpen()).toBe(true);
});

test('a deletion is only asked for once what was entered before has arrived', async () => {
  const chartId = await openActions('Jordan Dale');
  // With `times: null` the saving of chart text goes on failing until the fault is lifted, which
  // keeps the note on the phone.
  await backend.fault({ kind: 'fail', path: '/rest/v1/rpc/save_chart_text', times: null });
  await addToNote(chartId, 'treatment_notes', 'Wrong wristband.', '\n');
  press('Delete Chart');
  await answer('Request Deletion');
  await screen.findByText(/^Still on this phone only: treatment notes\./);
  await answer('OK');
  // The second request can now get the note through first. The final check wants the pending
  // deletion and the note in the same row, so a deletion that left the note behind would fail.
  await backend.liftFaults();
  press('Delete Chart');
  await answer('Request Deletion');
  await screen.findByText('A supervisor has been notified to approve this deletion.');
  const { data } = await backend.serviceClient().from('charts').select().eq('id', chartId).single();
  expect(data).toMatchObject({
    deletion_status: 'pending',
    treatment_notes: expect.stringContaining('Wrong wristband.'),
  });
});

test('a photo on its way holds up a deletion, but not once the chart is completed and takes it no more', async () => {
  const chartId = await openActions('Priya Raman');
  // The photo's file is reported as found, so that the refused insert is what holds the photo back
  // and not a missing file.
  jest.spyOn(draftFiles, 'find').mockResolvedValue('file:///wound');
  const attached = { category: 'injury_photo', name: 'wound.jpg', mimeType: 'image/jpeg' };
  await backend.fault({ kind: 'fail', path: 'chart_native_attachments', method: 'POST', times: null });
  // Puts the photo straight among those waiting to be sent, without going through the sheet.
  photos.keep('late', { id: randomUuid(), chartId, takenAt: Date.now(), file: 'late', attached });
  press('Delete Chart');
  await answer('Request Deletion');
  await screen.findByText(/^Still on this phone only: a photo\./, {}, { timeout: 10_000 });
  await answer('OK');

  const completed = { chart_status: 'completed' };
  // The fault is still in force, so completing the chart is what makes the difference for the
  // second request.
  await backend.serviceClient().from('charts').update(completed).eq('id', chartId).throwOnError();
  await screen.findByText('Chart completed');
  press('Delete Chart');
  await answer('Request Deletion');
  await screen.findByText('A supervisor has been notified to approve this deletion.');
  // The deletion was asked for although the photo hadn't been sent, and the photo is still kept on
  // the phone.
  expect(photos.find('late')).toBeDefined();
});
