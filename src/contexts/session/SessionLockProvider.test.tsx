import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { AppState, Button, Text, TextInput, type AppStateStatus } from 'react-native';

import { SessionLockProvider, useSessionLock } from './SessionLockProvider';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

let mockSession: { isLoading: boolean; user: object | null };
jest.mock('./AuthProvider', () => ({ useAuth: () => mockSession }));

let changeAppState: (state: AppStateStatus) => void;

beforeEach(async () => {
  jest.useFakeTimers();
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_event, listener) => {
    changeAppState = listener as typeof changeAppState;
    return { remove() {} } as ReturnType<typeof AppState.addEventListener>;
  });
  await AsyncStorage.clear();
});
afterEach(() => jest.useRealTimers());

function Content() {
  const { autoLockMinutes, setAutoLockMinutes } = useSessionLock();
  return (
    <>
      <Text>Chart of bed 4</Text>
      <TextInput placeholder="Notes" />
      <Text>Locks after {autoLockMinutes}</Text>
      <Button title="30 minutes" onPress={() => void setAutoLockMinutes(30)} />
    </>
  );
}
function Cover() {
  return <Button title="Unlock" onPress={useSessionLock().unlock} />;
}
const app = () => (
  <SessionLockProvider cover={Cover}>
    <Content />
  </SessionLockProvider>
);

async function start(signedIn: boolean): Promise<void> {
  mockSession = { isLoading: true, user: null };
  render(app());
  await pass(0);
  await become(signedIn);
}

async function become(signedIn: boolean): Promise<void> {
  mockSession = { isLoading: false, user: signedIn ? {} : null };
  screen.rerender(app());
  await pass(0);
}

const pass = (time: number) => act(() => jest.advanceTimersByTimeAsync(time));
const isLocked = () => screen.queryByText('Unlock') !== null;

async function away(time: number): Promise<void> {
  act(() => changeAppState('inactive'));
  act(() => changeAppState('background'));
  jest.setSystemTime(Date.now() + time);
  act(() => changeAppState('active'));
}

test('it locks when nobody has touched it for the chosen time, and keeps what lies below', async () => {
  await AsyncStorage.setItem('sentrova_auto_lock_minutes', '1');
  await start(true);
  await pass(50 * SECOND);
  fireEvent(screen.getByText('Chart of bed 4'), 'touchStart');
  await pass(50 * SECOND);
  expect(isLocked()).toBe(false);

  await pass(20 * SECOND);
  expect(isLocked()).toBe(true);
  screen.getByText('Chart of bed 4');

  fireEvent(screen.getByText('Unlock'), 'touchStart');
  expect(isLocked()).toBe(true);
  fireEvent.press(screen.getByText('Unlock'));
  await pass(50 * SECOND);
  expect(isLocked()).toBe(false);
});

test.each([
  // A phone's keyboard sends no keys and no touches.
  ['types on the phone itself', 'change'],
  // Double taps arrive as clicks without a touch.
  ["uses Android's screen reader", 'clickCapture'],
])('who %s is there', async (_, event) => {
  await start(true);
  await pass(4 * MINUTE);
  fireEvent(screen.getByPlaceholderText('Notes'), event);
  await pass(4 * MINUTE);
  expect(isLocked()).toBe(false);
  await pass(2 * MINUTE);
  expect(isLocked()).toBe(true);
});

test('time away counts up to the limit, and the idle clock starts again at the return', async () => {
  await start(true);
  await away(5 * MINUTE - SECOND);
  await pass(4 * MINUTE);
  expect(isLocked()).toBe(false);
  await away(5 * MINUTE);
  expect(isLocked()).toBe(true);
});

test('a start locks when the last run ended signed in', async () => {
  await start(true);
  expect(isLocked()).toBe(false);
  screen.unmount();

  await start(true);
  expect(isLocked()).toBe(true);
  await become(false);
  expect(isLocked()).toBe(false);
  screen.unmount();

  await start(true);
  expect(isLocked()).toBe(false);
});

test('a start that restores no session does not lock the next sign-in', async () => {
  await start(true);
  screen.unmount();
  await start(false);
  await become(true);
  expect(isLocked()).toBe(false);
});

test.each([
  ['15', 15],
  ['7', 5],
  ['0', 5],
  ['soon', 5],
])('a stored limit of "%s" means %i minutes', async (stored, minutes) => {
  await AsyncStorage.setItem('sentrova_auto_lock_minutes', stored);
  await start(true);
  screen.getByText(`Locks after ${minutes}`);
});

test('the chosen limit outlasts a sign-out', async () => {
  await start(true);
  fireEvent.press(screen.getByText('30 minutes'));
  await become(false);
  screen.unmount();
  await start(true);
  screen.getByText('Locks after 30');
});
