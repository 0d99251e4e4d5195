import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { dictate, dictations } from '@/contexts/charts/dictations';
import { addToNote } from '@/contexts/charts/notes';
import type { AccountId } from '@/lib/ids';
import { dropAlerts, waitingAlerts } from '@/services/alertQueue';
import { dropLocalFile } from '@/services/device/localFile';
import { draftFiles } from '@/services/unsent/drafts';
import { invokeEdgeFunction } from '@/services/supabaseData';

import { useDictation } from './useDictation';

jest.mock('@/services/supabaseData', () => ({ invokeEdgeFunction: jest.fn() }));
jest.mock('@/contexts/charts/notes', () => ({ addToNote: jest.fn(), noteKey: () => 'note' }));
jest.mock('@/services/device/localFile', () => ({
  openLocalFile: async () => ({ readBase64: async () => 'c291bmQ=' }),
  dropLocalFile: jest.fn(),
}));
jest.mock('@/services/device/microphone', () => ({
  mayRecord: async () => true,
  recordSound: async () => ({ stop: async () => 'file:///said.m4a' }),
}));

const kept = new Map<string, string>();
const server = jest.mocked(invokeEdgeFunction);

beforeEach(async () => {
  kept.clear();
  await AsyncStorage.clear();
  jest.spyOn(console, 'warn').mockImplementation();
  jest.spyOn(draftFiles, 'keep').mockImplementation(async (name, uri) => void kept.set(name, uri));
  jest.spyOn(draftFiles, 'find').mockImplementation(async (name) => kept.get(name) ?? null);
  jest.spyOn(draftFiles, 'forget').mockImplementation(async (name) => void kept.delete(name));
  server.mockReset().mockResolvedValue({ data: { cleaned: 'Calm.' }, error: null });
  jest.mocked(addToNote).mockReset();
  dropAlerts();
});
afterEach(() => jest.restoreAllMocks());

async function say(meanwhile = () => {}) {
  const { result, unmount } = await renderHook(() => useDictation('kim', 'treatment_notes'));
  await act(async () => result.current.start());
  await waitFor(() => expect(result.current.phase).toBe('recording'));
  const now = Date.now();
  const clock = jest.spyOn(Date, 'now').mockReturnValue(now + 1_000);
  meanwhile();
  await act(async () => result.current.stop());
  clock.mockRestore();
  await waitFor(() => expect(result.current.phase).toBe('ready'));
  await unmount();
}

test.each([
  ['no answer', () => server.mockRejectedValueOnce(new TypeError('Network request failed'))],
  ['an error', () => server.mockResolvedValueOnce({ data: { error: 'Too busy.' }, error: null })],
])('what was dictated is kept after %s, until it is written', async (_, fail) => {
  const leave = dictations.follow('maya');
  fail();
  await say();
  expect(dropLocalFile).toHaveBeenCalledWith('file:///said.m4a');
  expect(waitingAlerts()).toMatchObject([{ title: 'Transcription Error' }]);
  expect(kept.size).toBe(1);

  const again = waitingAlerts()[0]!.buttons.find(({ text }) => text === 'Try again');
  await act(async () => again!.onPress!());
  await waitFor(() => expect(kept.size).toBe(0));
  expect(jest.mocked(addToNote).mock.calls).toEqual([['kim', 'treatment_notes', 'Calm.']]);
  expect(await AsyncStorage.getAllKeys()).toEqual([]);
  leave();
});

test.each([
  ['without an answer', () => server.mockRejectedValueOnce(new TypeError('Network request failed'))],
  ['while it is added', (go: () => void) => jest.mocked(addToNote).mockImplementationOnce(async () => go())],
])(
  'signed out %s, whoever has said it finds it, and the next person neither sees nor sends it',
  async (_, begin) => {
    const leave = dictations.follow('maya');
    begin(leave);
    await say();
    leave();
    dropAlerts();
    expect(kept.size).toBe(1);

    const leaveNext = dictations.follow('grace');
    await act(async () => dictations.sendAll());
    expect(server).toHaveBeenCalledTimes(1);
    expect(waitingAlerts()).toEqual([]);
    leaveNext();

    const leaveAgain = dictations.follow('maya');
    await waitFor(() => expect(kept.size).toBe(0));
    expect(server).toHaveBeenCalledTimes(2);
    expect(addToNote).toHaveBeenLastCalledWith('kim', 'treatment_notes', 'Calm.');
    leaveAgain();
  },
);

test.each(['while they speak', 'while it is written down'])(
  'whoever signs out %s leaves nothing for the next person',
  async (moment) => {
    let leave = dictations.follow('maya');
    function change() {
      leave();
      leave = dictations.follow('grace');
    }
    server.mockImplementation(async () => {
      change();
      return { data: { cleaned: 'Calm.' }, error: null };
    });
    await say(moment === 'while they speak' ? change : undefined);
    await act(async () => dictations.sendAll());
    expect(addToNote).not.toHaveBeenCalled();
    expect(Object.values(dictations.items.current()).filter(Boolean)).toEqual([]);
    leave();
  },
);

describe('of two dictations', () => {
  const place = { chartId: 'kim', column: 'treatment_notes' } as const;
  const sayTwo = () =>
    Promise.all(['first', 'second'].map((uri) => dictate(place, uri, 'maya' as AccountId)));

  test('the first is written first, also when it takes longer to understand', async () => {
    const leave = dictations.follow('maya');
    server.mockImplementationOnce(async () => {
      await new Promise((done) => setTimeout(done, 50));
      return { data: { cleaned: 'Gave 4 mg.' }, error: null };
    });
    await sayTwo();
    expect(jest.mocked(addToNote).mock.calls.map(([, , said]) => said)).toEqual(['Gave 4 mg.', 'Calm.']);
    leave();
  });

  test('the next person on the phone sends neither', async () => {
    let leave = dictations.follow('maya');
    server.mockImplementationOnce(async () => {
      leave();
      leave = dictations.follow('grace');
      return { data: { cleaned: 'Gave 4 mg.' }, error: null };
    });
    await sayTwo();
    expect(server).toHaveBeenCalledTimes(1);
    expect(addToNote).not.toHaveBeenCalled();
    leave();
  });
});

test('on a bad signal nobody waits long for what was dictated, and it is written all the same', async () => {
  const leave = dictations.follow('maya');
  let answer!: () => void;
  server.mockReturnValueOnce(
    new Promise((done) => (answer = () => done({ data: { cleaned: 'Calm.' }, error: null }))),
  );
  jest.useFakeTimers();
  const said = dictate({ chartId: 'kim', column: 'treatment_notes' }, 'said', 'maya' as AccountId);
  await jest.advanceTimersByTimeAsync(20_000);
  await said;
  jest.useRealTimers();
  expect(addToNote).not.toHaveBeenCalled();
  answer();
  await waitFor(() => expect(kept.size).toBe(0));
  expect(addToNote).toHaveBeenCalledTimes(1);
  leave();
});

test('what is discarded while it is tried again is not written', async () => {
  const leave = dictations.follow('maya');
  server.mockRejectedValueOnce(new TypeError('Network request failed'));
  await say();
  const discard = waitingAlerts()[0]!.buttons.find(({ text }) => text === 'Discard');
  server.mockImplementationOnce(async () => {
    discard!.onPress!();
    return { data: { cleaned: 'Calm.' }, error: null };
  });
  await act(async () => dictations.sendAll());
  await waitFor(() => expect(kept.size).toBe(0));
  expect(server).toHaveBeenCalledTimes(2);
  expect(addToNote).not.toHaveBeenCalled();
  leave();
});

test('what was said before the app began anew follows without a word about the network', async () => {
  const leave = dictations.follow('maya');
  kept.set('before', 'file:///said.m4a');
  dictations.keep('before', { chartId: 'kim', column: 'treatment_notes' });
  server.mockRejectedValueOnce(new TypeError('Network request failed'));
  expect(await dictations.send('before')).toBe('kept');
  expect(waitingAlerts()).toEqual([]);
  expect(await dictations.send('before')).toBe('sent');
  expect(addToNote).toHaveBeenCalledTimes(1);
  leave();
});
