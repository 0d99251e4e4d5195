import AsyncStorage from '@react-native-async-storage/async-storage';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { showAlert } from '@/services/alert';
import { drafts } from '@/services/unsent/drafts';
import { renderInApp } from '@/testing/render';

import { NoteBar } from './NoteBar';

jest.mock('@/services/alert');
const mockHasArrived = jest.fn<Promise<{ data: boolean }>, []>();
jest.mock('@/services/supabaseData', () => ({
  ...jest.requireActual<object>('@/services/supabaseData'),
  getDataClient: () => ({ rpc: () => ({ throwOnError: () => mockHasArrived() }) }),
}));

const Stack = createNativeStackNavigator();
const onSend = jest.fn<Promise<void>, [string, string]>();
/** Answers the note that was sent last. */
let answer = { store: () => {}, refuse: () => {} };

beforeEach(async () => {
  onSend.mockReset().mockImplementation(
    () =>
      new Promise((resolve, reject) => {
        answer = { store: resolve, refuse: () => reject(new Error('This call is closed')) };
      }),
  );
  jest.mocked(showAlert).mockReset();
  await AsyncStorage.clear();
});

const open = () =>
  renderInApp(
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="Call">
          {() => <NoteBar placeholder="Note" sendLabel="Send" draftKey="note" onSend={onSend} />}
        </Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
const field = () => screen.getByLabelText('Note');
const type = (text: string) => fireEvent.changeText(field(), text);
const pressEnter = () => fireEvent(field(), 'submitEditing');
const sentNotes = () => onSend.mock.calls.map(([text]) => text);
const areSent = (...notes: string[]) => waitFor(() => expect(sentNotes()).toEqual(notes));

test('the field takes the next note while one is sent, and sends it once the first is stored', async () => {
  await open();
  type('Not allergi');
  act(() => {
    type('Not allergic');
    pressEnter();
    pressEnter();
  });
  await areSent('Not allergic');
  expect(field()).toHaveDisplayValue('');

  type('BP 120/8');
  await act(async () => pressEnter());
  // Whoever types by heart goes on with the note after this one.
  expect(field()).toHaveDisplayValue('BP 120/8 ');
  type('BP 120/8 0 min to gate');
  await act(async () => answer.store());
  expect(field()).toHaveDisplayValue('BP 120/8 0 min to gate');
  await waitFor(async () => expect(await drafts.read('note')).toBe('"BP 120/8 0 min to gate"'));

  fireEvent.press(screen.getByRole('button', { name: 'Send' }));
  await areSent('Not allergic', 'BP 120/8 0 min to gate');
  await act(async () => answer.store());
  const [first, second] = onSend.mock.calls;
  expect(second![1]).not.toBe(first![1]);
  await waitFor(async () => expect(await drafts.findAll('')).toEqual(new Map()));
  expect(showAlert).not.toHaveBeenCalled();
});

test('a note that is refused comes back before what was typed since', async () => {
  await open();
  type('Not allergic');
  pressEnter();
  await areSent('Not allergic');
  type('Vomited');
  await act(async () => answer.refuse());
  expect(showAlert).toHaveBeenCalledTimes(1);
  expect(field()).toHaveDisplayValue('Not allergic Vomited');
});

test('whoever leaves with the next note begun finds both, and is asked before the first is added again', async () => {
  await open();
  type('Not allergic');
  pressEnter();
  await areSent('Not allergic');
  type('Vomited');
  screen.unmount();
  await act(async () => answer.store());

  await open();
  await waitFor(() => expect(field()).toHaveDisplayValue('Not allergic Vomited'));
  mockHasArrived.mockResolvedValue({ data: true });
  pressEnter();
  await waitFor(() => expect(showAlert).toHaveBeenCalledTimes(1));
  const [title, , buttons] = jest.mocked(showAlert).mock.lastCall!;
  expect(title).toBe('Earlier entry saved');
  await act(async () => buttons!.find(({ text }) => text === 'Keep editing')!.onPress!());
  expect(field()).toHaveDisplayValue('Not allergic Vomited');
  expect(onSend).toHaveBeenCalledTimes(1);
});
