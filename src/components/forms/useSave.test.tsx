import AsyncStorage from '@react-native-async-storage/async-storage';
import { createNavigationContainerRef, NavigationContainer, useNavigation } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import * as network from 'expo-network';
import { useEffect, useState } from 'react';
import { Button, Text, TextInput } from 'react-native';

import { showAlert } from '@/services/alert';
import { drafts, writeAs } from '@/services/unsent/drafts';
import { renderInApp } from '@/testing/render';

import { useSave } from './useSave';

jest.mock('@/services/alert');
/** The server's answer to whether a record has arrived, after the answer to the record itself got lost. */
const mockHasArrived = jest.fn<Promise<{ data: boolean }>, []>();
jest.mock('@/services/supabaseData', () => ({
  ...jest.requireActual<object>('@/services/supabaseData'),
  getDataClient: () => ({ rpc: () => ({ throwOnError: () => mockHasArrived() }) }),
}));

const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

const alerts = jest.mocked(showAlert);
const send = jest.fn<Promise<unknown>, [string, string]>();
const navigation = createNavigationContainerRef<{ List: undefined; Note: undefined; Elsewhere: undefined }>();
const Stack = createNativeStackNavigator();

/** What the server answers, when the test says so. */
function answerLater() {
  let answer = { give: (_?: unknown) => {}, lose: () => {}, refuse: () => {} };
  send.mockImplementationOnce(
    () =>
      new Promise((resolve, reject) => {
        answer = {
          give: resolve,
          lose: () => reject(new TypeError('Network request failed')),
          refuse: () => reject(new Error('This chart is completed')),
        };
      }),
  );
  return () => answer;
}

/** Whether the form keeps a draft. */
let isKept = true;
let mustWait = false;
let isHandedOver = false;
let isNew = false;
/** Whether the form can be filled with its draft. */
let isRefillable = true;
/** Whether the form says itself what has changed. */
let saysChanges = false;
/** Adds to the note, as an editor that lies over the form does. */
let handBack = (_addition: string) => {};
/** Called when the form closes in the way of one that lies over the screens. */
const onClose = jest.fn();

function NoteForm() {
  const { goBack } = useNavigation();
  const [note, setNote] = useState('');
  useEffect(() => {
    handBack = (addition) => setNote((before) => before + addition);
  }, []);
  const { save, isSending, close } = useSave((id) => send(id, note), {
    entry: isRefillable ? [note, setNote] : [note],
    hasChanges: saysChanges ? note !== '' : undefined,
    draftKey: isKept ? 'note' : undefined,
    mustWait,
    isHandedOver,
    isNew,
    failureTitle: 'Note not saved',
    then: goBack,
  });
  return (
    <>
      <TextInput accessibilityLabel="Note" value={note} onChangeText={setNote} />
      <Button title="Save" onPress={() => void save()} />
      <Button title="Close" onPress={() => close(onClose)} />
      {isSending && <Text>Sending</Text>}
    </>
  );
}

async function openForm() {
  await renderInApp(
    <NavigationContainer ref={navigation}>
      <Stack.Navigator>
        <Stack.Screen name="List">{() => <Text>All notes</Text>}</Stack.Screen>
        <Stack.Screen name="Note" component={NoteForm} />
        <Stack.Screen name="Elsewhere">{() => <Text>A call</Text>}</Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
  act(() => navigation.navigate('Note'));
  return screen.findByLabelText('Note');
}

const press = (title: string) => fireEvent.press(screen.getByText(title));
const isAt = (name: string) => waitFor(() => expect(navigation.getCurrentRoute()?.name).toBe(name));
const back = () => act(() => navigation.goBack());

beforeEach(async () => {
  send.mockReset();
  alerts.mockReset();
  mockHasArrived.mockReset().mockResolvedValue({ data: false });
  await AsyncStorage.clear();
  isKept = true;
  mustWait = false;
  isHandedOver = false;
  isNew = false;
  isRefillable = true;
  saysChanges = false;
  setNetwork(true);
});

test('what can’t be sent now is left without a question, and is there afterwards', async () => {
  mustWait = true;
  fireEvent.changeText(await openForm(), 'Pale');
  back();
  await isAt('List');
  expect(alerts).not.toHaveBeenCalled();
  act(() => navigation.navigate('Note'));
  await screen.findByDisplayValue('Pale');
});

test('what was sent is sent once, and its form closes without a question', async () => {
  isKept = false;
  const answer = answerLater();
  fireEvent.changeText(await openForm(), 'Pale');
  press('Save');
  press('Save');
  await screen.findByText('Sending');
  back();
  await isAt('Note');
  await act(async () => answer().give());
  await isAt('List');
  expect(send).toHaveBeenCalledTimes(1);
  expect(alerts).not.toHaveBeenCalled();
});

test('the last letter is sent if "Save" is tapped in the same moment, and no draft of it stays', async () => {
  send.mockResolvedValue(undefined);
  const field = await openForm();
  fireEvent.changeText(field, 'Pal');
  act(() => {
    fireEvent.changeText(field, 'Pale');
    press('Save');
  });
  await isAt('List');
  expect(send.mock.calls).toEqual([[expect.any(String), 'Pale']]);
  expect(await drafts.findAll('')).toEqual(new Map());
});

const loseTo = (answer: ReturnType<typeof answerLater>) => act(async () => answer().lose());

test('what got no answer is sent once more by itself, and nobody hears of it', async () => {
  const [first, second] = [answerLater(), answerLater()];
  fireEvent.changeText(await openForm(), 'Pale');
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(1));
  await loseTo(first);
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2), { timeout: 3_000 });
  expect(send.mock.calls[1]).toEqual(send.mock.calls[0]);
  await act(async () => second().give());
  await isAt('List');
  expect(alerts).not.toHaveBeenCalled();
});

const answerWith = (name: string) =>
  act(async () => alerts.mock.lastCall![2]!.find(({ text }) => text === name)!.onPress!());
const asksWhetherAnother = () =>
  waitFor(() => expect(alerts.mock.lastCall?.[0]).toBe('Earlier entry saved'), { timeout: 3_000 });

describe('after a try whose answer got lost', () => {
  /** Without a network there is no second try that the test would have to wait for. */
  async function sendUnanswered() {
    const answer = answerLater();
    fireEvent.changeText(await openForm(), 'Pale');
    setNetwork(false);
    press('Save');
    await waitFor(() => expect(send).toHaveBeenCalledTimes(1));
    await loseTo(answer);
    expect(alerts).toHaveBeenCalledWith('Note not saved', expect.stringContaining("Can't reach the server"));
    setNetwork(true);
    send.mockResolvedValue(undefined);
    return send.mock.calls[0]![0];
  }
  const stay = async () => {};
  async function leave() {
    back();
    await answerWith('Keep for later');
    await isAt('List');
    act(() => navigation.navigate('Note'));
    await screen.findByDisplayValue('Pale');
  }
  async function endApp() {
    await waitFor(async () => expect(await drafts.read('note')).toBe('"Pale"'));
    screen.unmount();
    await openForm();
    await screen.findByDisplayValue('Pale');
  }
  const retype = async () => {
    fireEvent.changeText(screen.getByLabelText('Note'), '');
    fireEvent.changeText(screen.getByLabelText('Note'), 'Pale');
  };

  test('whoever presses again sends the same record, and is asked nothing', async () => {
    const first = await sendUnanswered();
    press('Save');
    await isAt('List');
    expect(send.mock.calls).toEqual([
      [first, 'Pale'],
      [first, 'Pale'],
    ]);
    expect(mockHasArrived).not.toHaveBeenCalled();
    expect(await drafts.findAll('')).toEqual(new Map());

    act(() => navigation.navigate('Note'));
    fireEvent.changeText(await screen.findByDisplayValue(''), 'Pale');
    press('Save');
    await waitFor(() => expect(send).toHaveBeenCalledTimes(3));
    expect(send.mock.calls[2]![0]).not.toBe(first);
    expect(mockHasArrived).not.toHaveBeenCalled();
  });

  test.each([
    ['in the same form', stay],
    ['after leaving it', leave],
    ['after the app has ended', endApp],
  ])('the next one is another record, %s', async (_where, goOn) => {
    const first = await sendUnanswered();
    mockHasArrived.mockResolvedValue({ data: true });
    await goOn();
    fireEvent.changeText(screen.getByLabelText('Note'), 'Cold');
    press('Save');
    await asksWhetherAnother();
    expect(send).toHaveBeenCalledTimes(1);
    await answerWith('Add another');
    await isAt('List');
    expect(send.mock.calls[1]).toEqual([expect.not.stringMatching(first), 'Cold']);
    expect(await drafts.findAll('')).toEqual(new Map());
  });

  test.each([
    ['typed anew', retype],
    ['sent after leaving', leave],
    ['sent after the app has ended', endApp],
  ])('the same words may be another record when they are %s', async (_when, goOn) => {
    const first = await sendUnanswered();
    mockHasArrived.mockResolvedValue({ data: true });
    await goOn();
    press('Save');
    await asksWhetherAnother();
    await answerWith("It's the same");
    await isAt('List');
    expect(send.mock.calls[1]).toEqual([first, 'Pale']);
  });

  test('what corrects it stays in the form, and isn’t told to be recorded', async () => {
    await sendUnanswered();
    mockHasArrived.mockResolvedValue({ data: true });
    fireEvent.changeText(screen.getByLabelText('Note'), 'Pale, cold');
    press('Save');
    await asksWhetherAnother();
    expect(alerts.mock.lastCall![1]).toContain("this one wasn't");
    await answerWith('Keep editing');
    expect(screen.getByLabelText('Note').props.value).toBe('Pale, cold');
    await isAt('Note');
    expect(send).toHaveBeenCalledTimes(1);
  });

  test('what was changed right after the button was pressed isn’t what was sent', async () => {
    const answer = answerLater();
    fireEvent.changeText(await openForm(), 'Pale');
    setNetwork(false);
    press('Save');
    await screen.findByText('Sending');
    fireEvent.changeText(screen.getByLabelText('Note'), 'Cold');
    await waitFor(() => expect(send).toHaveBeenCalledTimes(1));
    await loseTo(answer);
    setNetwork(true);
    press('Save');
    await waitFor(() => expect(send).toHaveBeenCalledTimes(2));
    expect(send.mock.calls[1]).toEqual([expect.not.stringMatching(send.mock.calls[0]![0]), 'Cold']);
  });

  test('nothing is sent while nobody can tell whether it has arrived', async () => {
    await sendUnanswered();
    setNetwork(false);
    mockHasArrived.mockRejectedValue(new TypeError('Network request failed'));
    fireEvent.changeText(screen.getByLabelText('Note'), 'Cold');
    press('Save');
    await waitFor(() => expect(alerts).toHaveBeenCalledTimes(2));
    expect(alerts.mock.lastCall!.slice(0, 2)).toEqual(alerts.mock.calls[0]!.slice(0, 2));
    expect(send).toHaveBeenCalledTimes(1);
  });
});

test('whoever has no network goes on with something else, and finds what they entered later', async () => {
  setNetwork(false);
  const answer = answerLater();
  fireEvent.changeText(await openForm(), 'Pale');
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalled());
  await loseTo(answer);
  const keepForLater = () => {
    const [title, , buttons] = alerts.mock.lastCall!;
    expect(title).toBe('Discard changes?');
    act(() => buttons!.find(({ text }) => text === 'Keep for later')!.onPress!());
  };
  press('Close');
  keepForLater();
  expect(onClose).toHaveBeenCalled();
  back();
  keepForLater();
  await isAt('List');
  act(() => navigation.navigate('Note'));
  await screen.findByDisplayValue('Pale');
  // The draft also stays when the user only looked at it.
  back();
  keepForLater();
  await isAt('List');
});

async function openNextWhileSending() {
  const answer = answerLater();
  fireEvent.changeText(await openForm(), 'Pale');
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalled());
  back();
  await isAt('List');
  act(() => navigation.navigate('Note'));
  return answer;
}

test('a form that was opened again before what it shows has arrived is empty then, and the next one is another record', async () => {
  const answer = await openNextWhileSending();
  const field = await screen.findByDisplayValue('Pale');
  await act(async () => answer().give());
  await screen.findByDisplayValue('');
  await isAt('Note');
  await waitFor(async () => expect(await drafts.findAll('')).toEqual(new Map()));

  fireEvent.changeText(field, 'Cold');
  answerLater();
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  const [first, second] = send.mock.calls;
  expect(second).toEqual([expect.not.stringMatching(first![0]), 'Cold']);
  expect(alerts).not.toHaveBeenCalled();
});

test('if it was corrected meanwhile it keeps that, and asks whether it is another record', async () => {
  const answer = await openNextWhileSending();
  fireEvent.changeText(await screen.findByDisplayValue('Pale'), 'Pale, cold');
  await act(async () => answer().give());
  await screen.findByDisplayValue('Pale, cold');
  mockHasArrived.mockResolvedValue({ data: true });
  press('Save');
  await asksWhetherAnother();
  expect(send).toHaveBeenCalledTimes(1);
});

test('beside a new record on its way the next begins empty, and what fails comes back after it', async () => {
  isNew = true;
  setNetwork(false);
  const first = await openNextWhileSending();
  fireEvent.changeText(await screen.findByDisplayValue(''), 'Cold');
  await loseTo(first);
  await waitFor(() => expect(alerts).toHaveBeenCalled());
  await screen.findByDisplayValue('Cold');

  const second = answerLater();
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  await act(async () => second().give());
  await isAt('List');
  act(() => navigation.navigate('Note'));
  await screen.findByDisplayValue('Pale');
  const again = answerLater();
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(3));
  const [pale, cold, paleAgain] = send.mock.calls;
  expect(paleAgain).toEqual(pale);
  expect(cold![0]).not.toBe(pale![0]);
  await act(async () => again().give());
  await isAt('List');
  expect(await drafts.findAll('')).toEqual(new Map());
});

test('an untouched form shows again what was on its way and failed, and later what was begun beside it', async () => {
  isNew = true;
  setNetwork(false);
  let answer = await openNextWhileSending();
  await screen.findByDisplayValue('');
  await loseTo(answer);
  await screen.findByDisplayValue('Pale');

  answer = answerLater();
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  back();
  await isAt('List');
  act(() => navigation.navigate('Note'));
  fireEvent.changeText(await screen.findByDisplayValue(''), 'Cold');
  screen.unmount();
  await act(async () => answer().give());
  await openForm();
  await screen.findByDisplayValue('Cold');
});

async function returnAfterArrival() {
  const answer = await openNextWhileSending();
  await screen.findByDisplayValue('Pale');
  act(() => navigation.navigate('Elsewhere'));
  await isAt('Elsewhere');
  await act(async () => answer().give());
  back();
}

test('what arrives while another screen lies over its form is gone from that on the way back', async () => {
  await returnAfterArrival();
  await screen.findByDisplayValue('');
  await waitFor(async () => expect(await drafts.findAll('')).toEqual(new Map()));
});

test('what an editor over the form hands back then is added to what stood there', async () => {
  await returnAfterArrival();
  act(() => handBack(', cold'));
  await act(() => new Promise((done) => setTimeout(done, 1_000)));
  expect(screen.getByLabelText('Note').props.value).toBe('Pale, cold');
});

test('while it is sent once more from the form that was opened again, that keeps what it shows', async () => {
  const answer = await openNextWhileSending();
  await screen.findByDisplayValue('Pale');
  const again = answerLater();
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  expect(send.mock.calls[1]).toEqual(send.mock.calls[0]);
  await act(async () => answer().give());
  await screen.findByDisplayValue('Pale');
  await act(async () => again().give());
  await isAt('List');
  await waitFor(async () => expect(await drafts.findAll('')).toEqual(new Map()));
});

test('beside what was handed over the next one begins anew, and what is refused is a draft again', async () => {
  isHandedOver = true;
  const answer = await openNextWhileSending();
  fireEvent.changeText(await screen.findByDisplayValue(''), 'Cold');
  await waitFor(async () => expect(await drafts.read('note')).toBe('"Cold"'));
  await act(async () => answer().give());
  expect(await drafts.read('note')).toBe('"Cold"');

  send.mockRejectedValueOnce({ code: 'P0001', message: 'This chart is completed' });
  press('Save');
  await waitFor(() => expect(alerts).toHaveBeenCalled());
  const [first, second] = send.mock.calls.map(([id]) => id);
  expect(second).not.toBe(first);
  await waitFor(async () => expect(await drafts.read('note')).toBe('"Cold"'));

  // Now the server can't be asked whether the record has arrived.
  mockHasArrived.mockRejectedValue(new TypeError('Network request failed'));
  setNetwork(false);
  press('Save');
  await isAt('List');
  expect(send).toHaveBeenCalledTimes(3);
});

test('the next one stays when what was handed over arrives, also with the same words, and isn’t asked about', async () => {
  isHandedOver = true;
  mockHasArrived.mockResolvedValue({ data: true });
  const answer = await openNextWhileSending();
  fireEvent.changeText(await screen.findByDisplayValue(''), 'Pale');
  await waitFor(async () => expect(await drafts.read('note')).toBe('"Pale"'));
  await act(async () => answer().give());
  expect(await drafts.read('note')).toBe('"Pale"');
  expect(screen.getByLabelText('Note').props.value).toBe('Pale');

  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalledTimes(2));
  expect(send.mock.calls[1]![0]).not.toBe(send.mock.calls[0]![0]);
  expect(alerts).not.toHaveBeenCalled();
});

test('the next one isn’t asked about either where a form keeps no draft', async () => {
  isRefillable = false;
  mockHasArrived.mockResolvedValue({ data: true });
  fireEvent.changeText(await openForm(), 'Pale');
  press('Save');
  await isAt('List');
  act(() => navigation.navigate('Note'));
  fireEvent.changeText(await screen.findByDisplayValue(''), 'Cold');
  press('Save');
  await isAt('List');
  expect(send).toHaveBeenCalledTimes(2);
  expect(alerts).not.toHaveBeenCalled();
});

test.each([
  ['arrives, it is no draft any more', false, null],
  ['is refused, only its writer finds it again', true, '"Pale"'],
])('when what was on its way over a sign-out %s', async (_, isRefused, left) => {
  isHandedOver = isRefused;
  writeAs('maya');
  const answer = answerLater();
  fireEvent.changeText(await openForm(), 'Pale');
  await waitFor(async () => expect(await drafts.read('note')).toBe('"Pale"'));
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalled());
  await screen.unmount();
  writeAs('grace');
  await act(async () => (isRefused ? answer().refuse() : answer().give()));
  expect(await drafts.read('note')).toBeNull();
  writeAs('maya');
  expect(await drafts.read('note')).toBe(left);
});

test.each([
  ['finds the form closed when they come back', false],
  ['so where the form says itself what has changed', true],
])('whoever went elsewhere meanwhile stays there, and %s', async (_case, saysItself) => {
  saysChanges = saysItself;
  const answer = answerLater();
  fireEvent.changeText(await openForm(), 'Pale');
  press('Save');
  await waitFor(() => expect(send).toHaveBeenCalled());
  act(() => navigation.navigate('Elsewhere'));
  await act(async () => answer().give());
  await isAt('Elsewhere');
  back();
  await isAt('List');
  expect(alerts).not.toHaveBeenCalled();
});

test('asks before an entry is thrown away, and nothing is left of it then', async () => {
  fireEvent.changeText(await openForm(), 'Pale');
  back();
  await waitFor(() => expect(alerts).toHaveBeenCalled());
  await isAt('Note');
  act(() => alerts.mock.calls[0]![2]!.find(({ text }) => text === 'Discard')!.onPress!());
  await isAt('List');
  expect(await drafts.findAll('')).toEqual(new Map());
});
