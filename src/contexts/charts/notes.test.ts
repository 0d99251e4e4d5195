/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { waitFor } from '@testing-library/react-native';

import { saveChartText } from '@/api/charts/chart';
import { showAlert } from '@/services/alert';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA } from '@/testing/people';

import { isUnsent } from '../data/writtenTexts';
import { addToNote, closeNote, noteKey, notes, openNote, sendNote, writeNote } from './notes';

// notes.ts gets this mock too, so an alert about two versions is recorded as a call that the tests
// can check or rule out.
jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));

const service = backend.serviceClient();
let maya: string;
let chartId: string;
let key: string;
/**
 * Ends the following that `notes.follow` began. The sign-out test calls it in the middle, to stand
 * for the writer leaving.
 */
let leave: () => void;

beforeAll(async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  maya = await signIn('maya@sentrova.test');
});
beforeEach(async () => {
  jest.mocked(showAlert).mockClear();
  const { data } = await service
    .from('charts')
    .select('id, patient_record')
    .contains('patient_care_team', [MAYA])
    .eq('chart_status', 'in_progress')
    .limit(1)
    .single()
    .throwOnError();
  chartId = data!.id;
  key = noteKey(chartId, 'intake_notes');
  // The stored text is set before `follow` starts, so each test begins from the same two
  // sentences, whatever the one before it has left in the chart.
  await rewrite('Fell. Calm.');
  leave = notes.follow(maya);
});
afterEach(async () => {
  leave();
  // Harmless where a test has closed the note itself: `closeNote` counts an unknown key as one
  // open editor, which leaves 0.
  closeNote(key);
  await AsyncStorage.clear();
  await backend.liftFaults();
});

/** Changes the stored text, as a colleague would. */
async function rewrite(intake_notes: string) {
  // This goes straight to the table and not through `saveChartText`, so the note on the phone
  // learns of it only when it next reads or sends.
  await service.from('charts').update({ intake_notes }).eq('id', chartId).throwOnError();
}
async function stored() {
  const { data } = await service
    .from('charts')
    .select('intake_notes')
    .eq('id', chartId)
    .single()
    .throwOnError();
  return data!.intake_notes;
}

test('colleagues who write in the same text lose nothing, and are told of two versions', async () => {
  // 'Fell.' is deliberately older than the stored 'Fell. Calm.', as a text on screen may be while
  // `openNote` loads the server's.
  openNote(chartId, 'intake_notes', 'Fell.');
  await sendNote(key);
  writeNote(key, 'Fell. Calm. Walks.');
  // The two edits touch different sentences: the phone adds 'Walks.' and the colleague turns
  // 'Fell.' into 'Fell hard.'. Both can be kept without asking anybody.
  await rewrite('Fell hard. Calm.');
  expect(await sendNote(key)).toBe(true);
  expect(await stored()).toBe('Fell hard. Calm. Walks.');
  expect(showAlert).not.toHaveBeenCalled();

  // Now both change the same sentence, 'Fell hard.'. Neither version may be dropped, so the text
  // holds both, the phone's first, and the alert names the column with a space for its underscore.
  writeNote(key, 'Fell softly. Calm. Walks.');
  await rewrite('Fell twice. Calm. Walks.');
  await sendNote(key);
  expect(await stored()).toMatch(/Fell softly\.\s+Fell twice\.\s+Calm\. Walks\./);
  expect(showAlert).toHaveBeenCalledWith(
    'Please read this note again',
    expect.stringContaining('intake notes'),
  );
  closeNote(key);
});

/** Sends the text, which arrives, but the answer gets lost. */
async function sendInVain() {
  // Taken before the spy is set, since calling `global.fetch` inside the mock would call the mock
  // again.
  const answered = global.fetch;
  const lost = jest.spyOn(global, 'fetch').mockImplementation(async (...request) => {
    // The request is awaited before the error is thrown, so the server has dealt with it by the
    // time the phone sees a failure.
    await answered(...request);
    throw new TypeError('Network request failed');
  });
  expect(await sendNote(key)).toBe(false);
  lost.mockRestore();
}

test('a text whose answer was lost is stored once, also where a colleague has written before it', async () => {
  await rewrite('');
  openNote(chartId, 'intake_notes', '');
  await sendNote(key);
  writeNote(key, 'Pale.');
  await sendInVain();
  // The phone still counts 'Pale.' as unsent, but the server has it, now between two sentences of
  // a colleague. Adding it again would give it twice.
  await rewrite('Calm.\nPale.\nSplint applied.');
  expect(await sendNote(key)).toBe(true);
  expect(notes.find(key)?.text).toBe('Calm.\nPale.\nSplint applied.');
  expect(await stored()).toBe('Calm.\nPale.\nSplint applied.');
});

test('a text whose answer was lost is stored once, with what was typed after it', async () => {
  openNote(chartId, 'intake_notes', 'Fell. Calm.');
  await sendNote(key);
  // The half word gets stored without the phone knowing. Compared with 'Fell. Calm.' alone, the
  // stored 'Wal' would look like a colleague's addition beside 'Walks.'.
  writeNote(key, 'Fell. Calm. Wal');
  await sendInVain();
  expect(await stored()).toBe('Fell. Calm. Wal');
  writeNote(key, 'Fell. Calm. Walks.');
  expect(await sendNote(key)).toBe(true);
  expect(await stored()).toBe('Fell. Calm. Walks.');
});

test('what was put back after a lost answer is in the text again', async () => {
  await rewrite('Fell. No allergies.');
  openNote(chartId, 'intake_notes', 'Fell. No allergies.');
  await sendNote(key);
  writeNote(key, 'Fell.');
  await sendInVain();
  // This equals the last text the phone knows to be stored, while the server already holds
  // 'Fell.'. Taking it for unchanged and sending nothing would lose the allergies sentence.
  writeNote(key, 'Fell. No allergies.');
  expect(await sendNote(key)).toBe(true);
  expect(await stored()).toBe('Fell. No allergies.');
});

test('what a treatment has added since the text was opened stays below what is written', async () => {
  await rewrite('');
  openNote(chartId, 'intake_notes', '');
  await sendNote(key);
  await rewrite('Aspirin PO at 12:00.');
  writeNote(key, 'Feels dizzy.');
  expect(await sendNote(key)).toBe(true);
  expect(await stored()).toBe('Feels dizzy.\nAspirin PO at 12:00.');
});

test.each([
  ['', 'Gave 4 mg.', 'Gave 2 mg.'],
  ['Fell.', 'Fell. Pale.', 'Fell. Pale, and sweats.'],
  ['Fell.', 'Fell.\nPale.', 'Fell.\nCalm.'],
])('after "%s", a late "%s" changes nothing once "%s" is stored', async (before, first, then) => {
  await rewrite(before);
  openNote(chartId, 'intake_notes', before);
  await sendNote(key);
  const fetchNow = global.fetch;
  let arrive!: () => Promise<Response>;
  const onTheWay = jest.spyOn(global, 'fetch').mockImplementation(async (...request) => {
    // Only the saving call is held up. Reads pass through, so the phone can still learn what the
    // chart holds.
    if (!String(request[0]).includes('save_chart_text')) return fetchNow(...request);
    // Keeps the first save with its own arguments, to be sent later. `??=` stops a repeated try
    // from replacing it.
    arrive ??= () => fetchNow(...request);
    throw new TypeError('Network request failed');
  });
  writeNote(key, first);
  expect(await sendNote(key)).toBe(false);
  onTheWay.mockRestore();
  // The first round sends the same text again, which now arrives; the second replaces it with the
  // later one.
  for (const text of [first, then]) {
    writeNote(key, text);
    expect(await sendNote(key)).toBe(true);
  }
  // The held save reaches the server only here, after two newer ones. It was made when `before`
  // was stored, so it must not bring `first` back.
  await arrive();
  expect(await stored()).toBe(then);
});

test.each(['at once', 'after a try that never arrived'])(
  'what somebody takes out at the end stays out, though a colleague has written before it: %s',
  async (moment) => {
    await rewrite('Fell.\nGave aspirin.');
    openNote(chartId, 'intake_notes', 'Fell.\nGave aspirin.');
    await sendNote(key);
    writeNote(key, 'Fell.');
    if (moment !== 'at once') {
      await backend.fault({ kind: 'fail', path: '/rest/v1/rpc/save_chart_text', times: null });
      expect(await sendNote(key)).toBe(false);
      await backend.liftFaults();
    }
    // The colleague's 'Pale.' lands before the sentence that was taken out. The removal must still
    // hit 'Gave aspirin.' and leave the new line alone.
    await rewrite('Fell.\nPale.\nGave aspirin.');
    expect(await sendNote(key)).toBe(true);
    expect((await stored())!.trim()).toBe('Fell.\nPale.');
  },
);

test('whoever saves a text is not told that it failed when only its answer was lost', async () => {
  openNote(chartId, 'intake_notes', 'Fell. Calm.');
  writeNote(key, 'Fell. Calm. Walks.');
  // Unlike `sendInVain`, which fails every request, this names the saving call alone, and
  // `sendNote` is expected to report success.
  loseAnswer('rpc/save_chart_text');
  expect(await sendNote(key)).toBe(true);
  expect(await stored()).toBe('Fell. Calm. Walks.');
});

test('what was not stored at the sign-out waits for its writer only', async () => {
  openNote(chartId, 'intake_notes', 'Fell. Calm.');
  await sendNote(key);
  await backend.fault({ kind: 'fail', path: '/rest/v1/', times: null, status: 503 });
  writeNote(key, 'Fell. Calm. Pale.');
  // The writer leaves while the fault still holds. Lifted earlier, it could let the text be stored
  // before the sign-out.
  leave();
  await backend.liftFaults();

  // Another writer comes and goes at once. The waiting text must not be sent in their name.
  notes.follow('somebody else')();
  expect(await stored()).toBe('Fell. Calm.');
  leave = notes.follow(maya);
  await waitFor(async () => expect(await stored()).toBe('Fell. Calm. Pale.'));
});

test('what was dictated lands at the end, also when the editor has closed', async () => {
  await saveChartText(chartId, 'intake_notes', 'Fell.', 'Fell. Calm.');
  // `addToNote` opens the text as '' and waits for the refresh before it appends, so the addition
  // follows the server's 'Fell.' and not the older 'Fell. Calm.'. It starts the sending as it
  // closes without awaiting it, hence the `waitFor`.
  await addToNote(chartId, 'intake_notes', 'Has eaten.');
  await waitFor(async () => expect(await stored()).toBe('Fell. Has eaten.'));
});

test.each(['stays', 'leaves'])(
  'whoever opens a text while a dictation is added, and %s, loses nothing',
  async (then) => {
    await backend.fault({ kind: 'slow', path: 'rest/v1/charts', delayMs: 300, times: 2 });
    const added = addToNote(chartId, 'intake_notes', 'Has eaten.');
    // The slowed reads keep `addToNote` waiting for its refresh while this second editor opens,
    // which makes the count 2.
    openNote(chartId, 'intake_notes', 'Fell. Calm.');
    // The count falls from 2 to 1, so the note isn't forgotten while the dictation still needs it.
    if (then === 'leaves') closeNote(key);
    await added;
    await waitFor(async () => expect(await stored()).toBe('Fell. Calm. Has eaten.'));
    if (then === 'leaves') return;
    // The text shows as saved for only two seconds, so the test doesn't look for that status.
    await waitFor(() => {
      const note = notes.find(key);
      expect([note?.text, isUnsent(note)]).toEqual(['Fell. Calm. Has eaten.', false]);
    });
    // A further edit shows that the open editor builds on the dictated sentence instead of
    // competing with it.
    writeNote(key, 'Fell. Calm. Has eaten. Sleeps.');
    await sendNote(key);
    expect(await stored()).toBe('Fell. Calm. Has eaten. Sleeps.');
  },
);

test('several dictations that are sent at once stand one after the other', async () => {
  await backend.fault({ kind: 'slow', path: 'rest/v1/charts', delayMs: 300, times: 2 });
  // Both calls are waiting for a refresh before either writes. Each reads the note's text after
  // its wait, so the second appends to 'Fell. Calm. Pale.'; a text read before the wait would lose
  // the first dictation.
  await Promise.all(['Pale.', 'Sweats.'].map((said) => addToNote(chartId, 'intake_notes', said)));
  await waitFor(async () => expect(await stored()).toBe('Fell. Calm. Pale. Sweats.'));
  expect(showAlert).not.toHaveBeenCalled();
});
