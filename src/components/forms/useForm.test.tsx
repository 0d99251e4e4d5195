/*
 * Runs `useForm` in a hook renderer and checks what reaches `send`, what the form shows and when
 * the user is asked. Rerendering with another record plays a change by somebody else, the answer
 * of `readAgain` plays what the server holds, and the implementation given to `showAlert` plays
 * the user by pressing a button. Drafts go through the real `drafts` service and outlive an
 * unmounted hook, so tests that keep one use a draft key of their own. The mocks for alerts, focus
 * and network are shared by the tests, so their state has to be put back or reset between them.
 */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import * as network from 'expo-network';

import { showAlert } from '@/services/alert';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { draftFiles, drafts } from '@/services/unsent/drafts';
import { addToForm } from '@/services/pictures/lostMedia';
import * as supabaseData from '@/services/supabaseData';

import { useForm } from './useForm';

// Leaving and discarding go ahead at once here, without a question. A test that calls `close` thus
// takes the path of a user who agreed to throw the changes away.
jest.mock('./useLeaveGuard', () => ({
  useLeaveGuard: () => (go: () => void) => go(),
  askToDiscard: (_question: object, discard: () => void) => discard(),
}));
/**
 * Jest lifts `jest.mock` above the imports and lets its factory refer only to outer variables
 * whose names begin with `mock`. The value is read at each render, so changing it takes effect
 * with the next render, not at once. While it is false, an editor lies over the form, and
 * `useForm` stops updating what the user has `seen`. A test that sets it to false must set it
 * back, since nothing else does.
 */
const mockFocus = { isHere: true };
jest.mock('@react-navigation/native', () => ({
  useNavigation: () => ({ isFocused: () => true }),
  useIsFocused: () => mockFocus.isHere,
}));
jest.mock('@/services/alert');

const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

interface Venue {
  name: string;
  gate: string;
}

/**
 * It resolves to undefined, which counts as saved: only an answer of `false` or a thrown error
 * keeps the changes in the form.
 */
const send = jest.fn(async (_changes: Partial<Venue>) => {});
const open = (record: Venue | undefined) =>
  renderHook(({ venue }: { venue: Venue | undefined }) => useForm(venue, send), {
    initialProps: { venue: record },
  });

beforeEach(() => {
  // This empties the recorded calls but keeps implementations, so `showAlert` goes on pressing the
  // button that an earlier test chose. Tests that expect no question, or give their own answer,
  // therefore reset it or set it anew.
  jest.clearAllMocks();
  setNetwork(true);
});

test('saves nothing before the record is read, and then only what was changed', async () => {
  const { result, rerender } = open(undefined);
  // Without a record, `change` returns early and the edit is dropped. It isn't applied once the
  // record comes, which is why the same edit is made again after the rerender.
  act(() => result.current.set('gate', 'B'));
  expect(await act(() => result.current.save())).toBe(false);

  rerender({ venue: { name: 'Arena', gate: 'A' } });
  act(() => result.current.set('gate', 'B'));
  expect(result.current.values).toEqual({ name: 'Arena', gate: 'B' });
  expect(await act(() => result.current.save())).toBe(true);
  expect(send).toHaveBeenCalledTimes(1);
  expect(send.mock.calls[0]![0]).toEqual({ gate: 'B' });

  // The saved values show until the record has been read again. From then on, the record's own do.
  expect(result.current).toMatchObject({ values: { name: 'Arena', gate: 'B' }, hasChanges: false });
  // The first record equals what was saved, but differs from the one that was saved over, so
  // `saved` is dropped. The second goes back to gate A, the very value that was saved over. A must
  // show then, which fails if `saved` is merely hidden for a while instead of cleared.
  for (const gate of ['B', 'A']) {
    rerender({ venue: { name: 'Arena', gate } });
    expect(result.current.values!.gate).toBe(gate);
  }
});

test('a field that somebody else has changed meanwhile is overwritten only when asked', async () => {
  const { result, rerender } = open({ name: 'Arena', gate: 'A' });
  // The first change fixes `before.gate` at A, and the later `set` leaves it so because the field
  // is already begun. If it were taken anew, it would be C, equal to the record, and the
  // colleague's C would be overwritten unasked.
  act(() => result.current.set('gate', 'Behind'));
  rerender({ venue: { name: 'Arena', gate: 'C' } });
  // A user who is just typing may not have seen the other person's change.
  act(() => result.current.set('gate', 'B'));
  // The first button of the question refuses, and the second, pressed further down, overwrites.
  // After a refusal `recordNow` gives null, so nothing is sent and the typed B stays for another
  // try.
  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![0]!.onPress!());
  expect(await act(() => result.current.save())).toBe(false);
  expect(send).not.toHaveBeenCalled();
  expect(result.current.values!.gate).toBe('B');

  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![1]!.onPress!());
  expect(await act(() => result.current.save())).toBe(true);
  expect(send.mock.calls[0]![0]).toEqual({ gate: 'B' });
});

test('what was saved while an editor lies over the form is nobody else’s change', async () => {
  const { result, rerender } = open({ name: 'Arena', gate: 'A' });
  act(() => result.current.set('gate', 'B'));
  mockFocus.isHere = false;
  // With the focus elsewhere, the effect doesn't update `seen`, so the save itself has to set it
  // to the saved values. Otherwise the next edit would begin from A, find B in the record and ask
  // the user about their own change.
  expect(await act(() => result.current.save())).toBe(true);
  rerender({ venue: { name: 'Arena', gate: 'B' } });
  act(() => result.current.set('gate', 'By the pier'));
  mockFocus.isHere = true;
  expect(await act(() => result.current.save())).toBe(true);
  expect(showAlert).not.toHaveBeenCalled();
});

test('what is typed in an editor and taken back there leaves what a colleague has entered meanwhile', () => {
  const { result, rerender } = open({ name: 'Arena', gate: 'A' });
  mockFocus.isHere = false;
  rerender({ venue: { name: 'Arena', gate: 'C' } });
  // The user still sees A, though the record says C by now. Typing "A, left" begins a change, and
  // going back to A equals what was seen, so the field is taken out of the changes. Compared with
  // the record alone, A would count as a change and undo the colleague's C.
  for (const gate of ['A, left', 'A']) act(() => result.current.set('gate', gate));
  mockFocus.isHere = true;
  expect(result.current).toMatchObject({ hasChanges: false, values: { gate: 'C' } });
});

test('where nobody tells of the change, it is looked up before saving, and the question says what it is', async () => {
  const readAgain = async () => ({ name: 'Pier', gate: 'C' });
  // The record is a new object at each render. That works because records are compared by content:
  // if identity counted, each render would find news, set state and render again without end.
  const { result } = renderHook(() =>
    useForm({ name: 'Arena', gate: 'A' }, send, { readAgain, labels: { name: 'Name', gate: 'Gate' } }),
  );
  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![0]!.onPress!());
  act(() => result.current.set('gate', 'B'));
  expect(await act(() => result.current.save())).toBe(false);
  expect(send).not.toHaveBeenCalled();
  expect(showAlert).toHaveBeenCalledWith(
    expect.anything(),
    expect.stringContaining('Gate: C'),
    expect.anything(),
  );
});

test('the question names each field that has changed, and tells no ids', async () => {
  const before = {
    homeAddress: 'Pier 1',
    linkedUserId: 'u1',
    approvedRoles: ['EMT'],
    active: true,
    due: null,
  };
  const now = {
    homeAddress: '',
    linkedUserId: 'u2',
    approvedRoles: ['EMT', 'RN'],
    active: false,
    due: '2031-07-04T15:00:00Z',
  };
  // Each value differs from the one before and from the one now. A field that equals `now` would
  // count as arrived and be missing from the question. In the text, the emptied address becomes a
  // dash, and values that can't be put into words, such as the id, are only said to be changed.
  const mine = { homeAddress: 'Pier 3', linkedUserId: 'u3', approvedRoles: [], active: null, due: 'Never' };
  const { result } = renderHook(() => useForm<object>(before, send, { readAgain: async () => now }));
  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![0]!.onPress!());
  act(() => result.current.change(mine));
  await act(() => result.current.save());
  expect(jest.mocked(showAlert).mock.calls[0]![1]).toContain(
    '\nHome Address: —\nLinked User: changed\nApproved Roles: EMT, RN\nActive: No\nDue: changed\n',
  );
});

test('so is one that was changed elsewhere after the app had ended', async () => {
  const openKept = (record: Venue) => renderHook(() => useForm(record, send, { draftKey: 'venue' }));
  const first = openKept({ name: 'Arena', gate: 'A' });
  act(() => first.result.current.set('gate', 'B'));
  await waitFor(async () => expect(await drafts.read('venue')).toContain('"B"'));
  first.unmount();

  // The draft carries `before` as A along with the typed B. Taken up over a record that says C, it
  // still begins from A, so saving asks. Without the stored A, the form would take C as its start
  // and overwrite it silently.
  const { result } = openKept({ name: 'Arena', gate: 'C' });
  await waitFor(() => expect(result.current.values!.gate).toBe('B'));
  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![0]!.onPress!());
  expect(await act(() => result.current.save())).toBe(false);
  expect(send).not.toHaveBeenCalled();
});

test('of what has arrived though its answer got lost nothing stays on the phone', async () => {
  await drafts.keep('arrived', JSON.stringify({ changes: { gate: 'B' }, before: { gate: 'A' } }));
  // The draft's B equals the record's B, and its `before` of A doesn't, so no field is unsaved.
  // `takeUp` then returns false, and the draft is expected to go.
  renderHook(() => useForm({ name: 'Arena', gate: 'B' }, send, { draftKey: 'arrived' }));
  await waitFor(async () => expect(await drafts.read('arrived')).toBeNull());
});

test('nor does it once the record tells so only after the draft was taken up', async () => {
  const draft = { changes: { gate: 'B' }, before: { gate: 'A' } };
  await drafts.keep('told later', JSON.stringify(draft));
  const { result, rerender } = renderHook(
    ({ gate }: { gate: string }) => useForm({ name: 'Arena', gate }, send, { draftKey: 'told later' }),
    { initialProps: { gate: 'A' } },
  );
  await waitFor(() => expect(result.current.changes).toEqual({ gate: 'B' }));
  // While the record said A, the draft's B was unsaved and was taken up. Now that the record says
  // B, nothing in the edit is left to save, and the form empties it during the render. This
  // happens only for changes that may still arrive, not for ones just typed.
  rerender({ gate: 'B' });
  expect(result.current.hasChanges).toBe(false);
  await waitFor(async () => expect(await drafts.read('told later')).toBeNull());
});

test('of a draft from an older app those fields are taken up that are still there', async () => {
  // Fields are looked up by the names in the record, not by those in the draft. `hall` isn't in
  // the record, so it is left out instead of being sent as an unknown field.
  const left = { changes: { hall: '2', gate: 'B' }, before: { hall: '1', gate: 'A' } };
  await drafts.keep('older', JSON.stringify(left));
  const { result } = renderHook(() => useForm({ name: 'Arena', gate: 'A' }, send, { draftKey: 'older' }));
  await waitFor(() => expect(result.current.changes).toEqual({ gate: 'B' }));
});

test('a photo that was taken when the phone closed the app is in the form, and leaves the phone once it is sent', async () => {
  const picture = { uri: 'file:///gate.jpg', name: 'gate.jpg', mimeType: 'image/jpeg' };
  jest.spyOn(draftFiles, 'keep').mockResolvedValue();
  jest.spyOn(draftFiles, 'find').mockResolvedValue(picture.uri);
  const forget = jest.spyOn(draftFiles, 'forget').mockResolvedValue();
  const form = { where: '', draftKey: 'pictured', isOverRecord: true, id: 'gate' };
  await addToForm({ ...form, field: 'photo', entered: { name: 'Pier' } }, picture);
  // Each send puts its own resolver here, so `arrive` settles the latest one. The first call below
  // ends the send of the form that was left, the second that of the reopened form.
  let arrive = () => {};
  const sendSlowly = () => new Promise<void>((done) => (arrive = done));
  const open = () =>
    renderHook(() =>
      useForm({ name: 'Arena', photo: null as object | null }, sendSlowly, { draftKey: 'pictured' }),
    );
  const left = open();
  const isThere = ({ result }: typeof left) =>
    waitFor(() => expect(result.current.values).toMatchObject({ name: 'Pier', photo: picture }));
  await isThere(left);
  // `void` keeps `act` from waiting for the save, which can't end before `arrive` is called.
  // Awaiting it here would hang the test.
  await act(async () => void left.result.current.save());
  left.unmount();
  const again = open();
  await isThere(again);
  act(() => again.result.current.set('name', 'Pier 2'));
  await act(async () => arrive());
  // The first send has arrived, but the reopened form still has a change and shows the picture.
  // The file may go only after that form has been sent too.
  expect(forget).not.toHaveBeenCalled();

  await act(async () => void again.result.current.save());
  await act(async () => arrive());
  expect(forget.mock.calls).toEqual([['gate']]);
});

describe('what was opened again before it had arrived', () => {
  const record: Venue = { name: 'Arena', gate: 'A' };
  const sent = jest.fn<Promise<void>, [Partial<Venue>, Venue, string]>();
  const open = (draftKey: string, isNew = false) =>
    renderHook(({ venue }: { venue: Venue }) => useForm(venue, sent, { draftKey, isNew }), {
      initialProps: { venue: record },
    });

  /** Leaves a form while it is being sent. Returns a function that lets the changes arrive. */
  async function leaveWhileSending(draftKey: string) {
    let arrive = () => {};
    // Only the first send waits for `arrive`. Later ones return undefined at once and so count as
    // saved. The reset also drops what an earlier test had queued.
    sent.mockReset().mockImplementationOnce(() => new Promise((done) => (arrive = done)));
    const left = open(draftKey);
    act(() => left.result.current.set('gate', 'B'));
    await act(async () => void left.result.current.save());
    left.unmount();
    return () => act(async () => arrive());
  }

  test.each([
    ['a new record begins anew', true, 'A'],
    ['a stored one shows what was saved, until it has been read again', false, 'B'],
  ])('%s', async (_case, isNew, gate) => {
    const key = `again ${isNew}`;
    const arrive = await leaveWhileSending(key);
    const { result, rerender } = open(key, isNew);
    await waitFor(() => expect(result.current).toMatchObject({ hasChanges: true, values: { gate: 'B' } }));
    await arrive();
    // Both forms drop the draft when it arrives. A stored record still reads A, the value the edit
    // began from, so the saved B is laid over it. A new record gets no such overlay and goes back
    // to its first values, ready for the next one.
    expect(result.current).toMatchObject({ hasChanges: false, values: { gate } });
    rerender({ venue: { name: 'Arena', gate: 'C' } });
    expect(result.current.values!.gate).toBe('C');
    expect(await drafts.read(key)).toBeNull();
  });

  test('what somebody else has saved after it shows, though its answer comes later', async () => {
    const arrive = await leaveWhileSending('overtaken');
    const { result, rerender } = open('overtaken');
    await waitFor(() => expect(result.current.values!.gate).toBe('B'));
    rerender({ venue: { name: 'Arena', gate: 'C' } });
    // The edit began from A, but the record already says C when the answer comes. `startOver` sees
    // that the record is newer and doesn't lay the saved B over it.
    await arrive();
    expect(result.current).toMatchObject({ hasChanges: false, values: { gate: 'C' } });
  });

  test('stays with all that was written since, also once it was closed', async () => {
    const arrive = await leaveWhileSending('further');
    const second = open('further');
    await waitFor(() => expect(second.result.current.values!.gate).toBe('B'));
    // The draft now holds more than what is being sent. If the arrival of gate B removed the whole
    // draft, the name typed here would be lost.
    act(() => second.result.current.set('name', 'Pier'));
    second.unmount();
    await arrive();
    const { result } = open('further');
    await waitFor(() => expect(result.current.values).toEqual({ name: 'Pier', gate: 'B' }));
  });

  test('whoever sets it back to what the record still says has that to save afterwards', async () => {
    const arrive = await leaveWhileSending('back');
    const { result } = open('back');
    await waitFor(() => expect(result.current.values!.gate).toBe('B'));
    // A equals the record, so normally the change would be taken back. As B may still arrive, the
    // field is kept in the changes; otherwise the server would end up with B although the form
    // shows A.
    act(() => result.current.set('gate', 'A'));
    await arrive();
    expect(result.current).toMatchObject({ hasChanges: true, changes: { gate: 'A' } });
  });

  test('what corrects it is sent after it, and nobody is told that somebody else has changed it', async () => {
    const arrive = await leaveWhileSending('corrected');
    const readAgain = async () => ({ ...record, gate: 'B' });
    const { result } = renderHook(() => useForm(record, sent, { draftKey: 'corrected', readAgain }));
    await waitFor(() => expect(result.current.values!.gate).toBe('B'));
    act(() => result.current.set('gate', 'A'));
    // This save waits its turn behind the one under way, so that B can't land after A. When its
    // turn comes, the record reads B, which is neither the A it began from nor the A to be sent.
    // It is found among the changes that may arrive, so there is no question.
    await act(async () => void result.current.save());
    expect(sent).toHaveBeenCalledTimes(1);
    await arrive();
    await waitFor(() => expect(sent).toHaveBeenCalledTimes(2));
    expect(sent.mock.calls[1]![0]).toEqual({ gate: 'A' });
    expect(showAlert).not.toHaveBeenCalled();
  });
});

test('who may no longer see a record finds what they typed once they may, unless they threw it away', async () => {
  const venue: Venue = { name: 'Arena', gate: 'A' };
  const open = (initialProps: { venue: Venue | null }) =>
    renderHook(({ venue }: typeof initialProps) => useForm(venue, send, { draftKey: 'unseen venue' }), {
      initialProps,
    });
  const first = open({ venue });
  act(() => first.result.current.set('gate', 'B'));
  first.rerender({ venue: null });
  await waitFor(async () => expect(await drafts.read('unseen venue')).toContain('"B"'));
  first.unmount();
  // Without a record and without changes there is nothing to show, so the form passes no draft key
  // on. Opening and leaving it neither takes up the draft nor removes it.
  open({ venue: null }).unmount();

  const { result, rerender } = open({ venue });
  await waitFor(() => expect(result.current.values!.gate).toBe('B'));
  rerender({ venue: null });
  act(() => result.current.close(() => {}));
  await waitFor(async () => expect(await drafts.read('unseen venue')).toBeNull());
});

test('what was typed still shows once somebody has deleted the record, and can’t be saved', async () => {
  const { result, rerender } = renderHook(({ venue }: { venue: Venue | null }) => useForm(venue, send), {
    initialProps: { venue: { name: 'Arena', gate: 'A' } as Venue | null },
  });
  act(() => result.current.set('gate', 'B'));
  rerender({ venue: null });
  expect(result.current).toMatchObject({
    values: { name: 'Arena', gate: 'B' },
    isGone: true,
    canSave: false,
  });
  expect(await act(() => result.current.save())).toBe(false);
  expect(send).not.toHaveBeenCalled();

  // Back at the value last read, there are no changes left. The form then stops showing the last
  // known record, and there is nothing unsaved to warn about.
  act(() => result.current.set('gate', 'A'));
  expect(result.current).toMatchObject({ values: undefined, isGone: false });
});

test.each([
  ['B', 'B'],
  // The server writes a time in another format than the phone.
  ['2026-07-04T02:30:45.120Z', '2026-07-04T02:30:45.12+00:00'],
])(
  '%s was stored as %s although the answer got lost: that is nobody else’s change',
  async (typed, stored) => {
    const { result, rerender } = open({ name: 'Arena', gate: 'A' });
    act(() => result.current.set('gate', typed));
    rerender({ venue: { name: 'Arena', gate: stored } });
    expect(await act(() => result.current.save())).toBe(true);
    expect(showAlert).not.toHaveBeenCalled();
  },
);

test('a correction makes no record, and after a lost answer nobody has to be asked for one before it goes out', async () => {
  jest.mocked(showAlert).mockReset();
  const server = jest.spyOn(supabaseData, 'getDataClient');
  const { result } = open({ name: 'Arena', gate: 'A' });
  setNetwork(false);
  // The rejection is queued for one call, so B fails without an answer and C goes through. The
  // second save must not ask the server first whether B got in, as it would for a new record.
  send.mockRejectedValueOnce(new TypeError('Network request failed'));
  for (const gate of ['B', 'C']) {
    act(() => result.current.set('gate', gate));
    await act(() => result.current.save());
  }
  expect(send).toHaveBeenCalledTimes(2);
  expect(server).not.toHaveBeenCalled();
});

test('what was sent without an answer is one’s own, however often it was changed since', async () => {
  jest.mocked(showAlert).mockReset();
  let stored = { name: 'Arena', gate: 'A' };
  const { result } = renderHook(() => useForm(stored, send, { readAgain: async () => stored }));
  setNetwork(false);
  for (const [gate, arrives] of [
    ['B', true],
    ['C', false],
  ] as const) {
    send.mockImplementationOnce(async (changes) => {
      // B is stored before its answer is lost, while C never gets in. At the last save the server
      // thus says B, which is neither the A first read nor the D just typed, and the form must
      // still know it as its own.
      if (arrives) stored = { ...stored, ...changes };
      throw new TypeError('Network request failed');
    });
    act(() => result.current.set('gate', gate));
    expect(await act(() => result.current.save())).toBe(false);
  }
  jest.mocked(showAlert).mockClear();
  act(() => result.current.set('gate', 'D'));
  expect(await act(() => result.current.save())).toBe(true);
  expect(showAlert).not.toHaveBeenCalled();
  expect(send.mock.lastCall![0]).toEqual({ gate: 'D' });
});

test.each([
  ['changed since', 'C', 'B'],
  ['set back to how the record still read', 'A', 'A'],
])('so it is after the form was left, where it was %s', async (how, gate, stored) => {
  jest.mocked(showAlert).mockReset();
  const draftKey = `left ${how}`;
  const open = (now: Venue) => renderHook(() => useForm(now, send, { draftKey }));
  const first = open({ name: 'Arena', gate: 'A' });
  setNetwork(false);
  send.mockRejectedValueOnce(new TypeError('Network request failed'));
  act(() => first.result.current.set('gate', 'B'));
  expect(await act(() => first.result.current.save())).toBe(false);
  act(() => first.result.current.set('gate', gate));
  first.unmount();
  const left = await drafts.read(draftKey);
  const second = open({ name: 'Arena', gate: stored });
  await waitFor(() => expect(second.result.current.changes).toEqual({ gate }));
  // What was taken up is itself noted as a change that may arrive. The draft leaves out such an
  // entry when it equals the current changes, so only the earlier B is written as `sent`, and the
  // text stays the same.
  second.unmount();
  // Opening the form and leaving it again doesn't change the draft.
  expect(await drafts.read(draftKey)).toBe(left);

  jest.mocked(showAlert).mockClear();
  // The lost B turns out to have arrived. The draft's `sent` still names it, so it isn't taken for
  // somebody else's change, and the later value is sent over it.
  const { result } = open({ name: 'Arena', gate: 'B' });
  await waitFor(() => expect(result.current.changes).toEqual({ gate }));
  expect(await act(() => result.current.save())).toBe(true);
  expect(showAlert).not.toHaveBeenCalled();
  expect(send.mock.lastCall![0]).toEqual({ gate });
  await waitFor(async () => expect(await drafts.read(draftKey)).toBeNull());
});

test('in a text that several write, what each of them wrote stays, unasked', async () => {
  const readAgain = async () => ({ name: 'Arena', gate: 'Cold pack. Grace: he is 16.' });
  const { result } = renderHook(() =>
    useForm({ name: 'Arena', gate: 'Cold pack.' }, send, { readAgain, shared: ['gate'] }),
  );
  act(() => result.current.set('gate', 'Cold pack. Splint.'));
  expect(await act(() => result.current.save())).toBe(true);
  expect(showAlert).not.toHaveBeenCalled();
  // Both additions to the common beginning have to be there, but their order is left open.
  expect(send.mock.calls[0]![0].gate).toMatch(
    /^Cold pack\.\s+(Splint\.\s+Grace: he is 16\.|Grace: he is 16\.\s+Splint\.)$/,
  );
});

test('instructions that two change are joined, and only a sentence that both have rewritten is asked about', async () => {
  const before = { name: 'Arena', gate: 'Use channel 1. Rest.' };
  let now = { name: 'Arena', gate: 'Use channel 1. Rest. Charge it.' };
  const open = () =>
    renderHook(() =>
      useForm(before, send, { readAgain: async () => now, joined: ['gate'], labels: { gate: 'Gate' } }),
    ).result;
  const first = open();
  act(() => first.current.set('gate', 'Use channel 2. Rest.'));
  expect(await act(() => first.current.save())).toBe(true);
  expect(showAlert).not.toHaveBeenCalled();
  expect(send.mock.calls[0]![0].gate).toBe('Use channel 2. Rest. Charge it.');

  // The first sentence went from channel 1 to 2 here and to 3 elsewhere, so it is the one asked
  // about. The question quotes that sentence only, and agreeing replaces it alone: the added
  // "Charge it." stays.
  now = { name: 'Arena', gate: 'Use channel 3. Rest. Charge it.' };
  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![1]!.onPress!());
  const second = open();
  act(() => second.current.set('gate', 'Use channel 2. Rest.'));
  expect(await act(() => second.current.save())).toBe(true);
  expect(showAlert).toHaveBeenCalledTimes(1);
  expect(jest.mocked(showAlert).mock.calls[0]![1]).toContain('Gate: Use channel 3.\n');
  expect(send.mock.calls[1]![0].gate).toBe('Use channel 2. Rest. Charge it.');
});

test('what others have set meanwhile isn’t sent back as it was', async () => {
  const readAgain = async () => ({ name: 'Arena', gate: 'C' });
  const { result } = renderHook(() => useForm({ name: 'Arena', gate: 'A' }, send, { readAgain }));
  act(() => result.current.set('name', 'Pier'));
  expect(await act(() => result.current.save())).toBe(true);
  // Only the edited name is among the changes. The full values are built on the record just read,
  // so they hold C and not the A that the form was opened with.
  expect(send).toHaveBeenCalledWith({ name: 'Pier' }, { name: 'Pier', gate: 'C' }, expect.any(String));
});

test('whoever is overtaken while it is sent is asked, and only once about the same', async () => {
  let stored = { name: 'Arena', gate: 'A' };
  const { result } = renderHook(() =>
    useForm({ name: 'Arena', gate: 'A' }, send, { readAgain: async () => stored }),
  );
  act(() => result.current.set('gate', 'B'));
  const overtakeWith = (now: Venue) =>
    send.mockImplementationOnce(async () => {
      stored = now;
      throw new ChangedMeanwhile();
    });

  overtakeWith({ name: 'Arena', gate: 'C' });
  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![0]!.onPress!());
  expect(await act(() => result.current.save())).toBe(false);
  expect(send).toHaveBeenCalledTimes(1);
  expect(result.current).toMatchObject({ values: { gate: 'B' }, hasChanges: true });

  jest.mocked(showAlert).mockClear();
  jest.mocked(showAlert).mockImplementation((_title, _message, buttons) => buttons![1]!.onPress!());
  // The save first asks about gate C and gets a yes. The send then fails because the name has
  // changed, but the gate is still the C already agreed to, so the form sends again without a
  // second question.
  overtakeWith({ name: 'Pier', gate: 'C' });
  expect(await act(() => result.current.save())).toBe(true);
  expect(showAlert).toHaveBeenCalledTimes(1);
  expect(send).toHaveBeenLastCalledWith({ gate: 'B' }, { name: 'Pier', gate: 'B' }, expect.any(String));
});

test('what has to be asked is asked again when somebody else was faster', async () => {
  // It agrees once and refuses from then on. The failed send leads back through `confirm`, whose
  // refusal ends the save before a second send, with the change kept.
  const confirm = jest.fn(async () => false).mockResolvedValueOnce(true);
  const { result } = renderHook(() => useForm({ name: 'Arena', gate: 'A' }, send, { confirm }));
  act(() => result.current.set('gate', 'B'));
  send.mockRejectedValueOnce(new ChangedMeanwhile());
  expect(await act(() => result.current.save())).toBe(false);
  expect(send).toHaveBeenCalledTimes(1);
  expect(result.current.hasChanges).toBe(true);
});
