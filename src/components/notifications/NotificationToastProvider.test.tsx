/*
 * Tests toasts through the rendered provider, together with the quick reply, the silencing by open
 * conversations and the summary of missed messages. Pushes are handed straight to the listener
 * that the provider registers with the mocked push service, while fetching, sending and routing
 * are mocks whose calls are checked. Time stands still until `pass` moves it. The user and the
 * lock are variables of this module, and a change to them takes effect with the next render.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { AppState, Text, type AppStateStatus } from 'react-native';

import { fetchMissedMessages } from '@/api/notifications/appNotifications';
import { openTarget, routeNotification } from '@/api/notifications/routing';
import type { NotificationPayload, PushMessage } from '@/lib/notifications/notificationPayload';
import { addNotificationReceivedListener } from '@/services/push/devicePush';
import { presentationOf } from '@/services/push/foregroundPresentation';
import { bannersToDraw } from '@/services/push/pushEvents';
import { renderInApp } from '@/testing/render';

import { NotificationToastProvider } from './NotificationToastProvider';
import { useSilencedToasts } from './useSilencedToasts';

// The mock never calls a listener by itself; `receive` does that. The provider calls `remove` when
// it unmounts, so the result needs that method.
jest.mock('@/services/push/devicePush', () => ({
  addNotificationReceivedListener: jest.fn(() => ({ remove() {} })),
}));
jest.mock('@/api/notifications/appNotifications', () => ({
  fetchMissedMessages: jest.fn(),
}));
jest.mock('@/api/notifications/routing', () => ({
  openTarget: jest.fn(),
  routeNotification: jest.fn(),
}));
// Jest moves these calls above the imports and lets their factories use outer variables only if
// the names begin with “mock”. The variables are read when the hook runs, so each test can change
// them.
jest.mock('@/contexts/session/AuthProvider', () => ({ useAuth: () => ({ user: mockUser }) }));
jest.mock('@/contexts/session/SessionLockProvider', () => ({
  useSessionLock: () => ({ isLocked: mockIsLocked }),
}));
// The rest of the navigation library stays real. Focus is fixed, so that each screen rendered here
// counts as the one in front.
jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual('@react-navigation/native'),
  useIsFocused: () => true,
}));

/**
 * Both values are needed for a toast to offer a reply, and both are passed on to sendMessage.
 */
const ME = { chatToken: 'token', chatUserId: 'me' };
let mockUser: typeof ME | null = ME;
let mockIsLocked = false;
const sendMessage = jest.fn();

// The user is put back because one test signs out. The test that locks the app unlocks it itself.
beforeEach(() => {
  jest.useFakeTimers();
  mockUser = ME;
});
afterEach(() => jest.useRealTimers());

/** Stands in for the screen of an open conversation. */
function Reading({ thread }: { thread: string }) {
  useSilencedToasts(thread);
  return null;
}

/**
 * Without a thread no conversation is open. Rerendering with another argument keeps the provider
 * and its toast, so a test can open or leave a conversation while a toast stands.
 */
const provider = (thread?: string) => (
  <NotificationToastProvider sendMessage={sendMessage}>
    <Text>Home</Text>
    {thread && <Reading thread={thread} />}
  </NotificationToastProvider>
);

/**
 * Takes the listener that was registered last, so the provider must have been rendered before.
 * Title and body are empty, which shows that the toast's text comes from the data.
 */
function receive(data: NotificationPayload) {
  const [listener] = jest.mocked(addNotificationReceivedListener).mock.lastCall!;
  act(() => listener({ title: '', body: '', data }));
}

const message = (threadId: string, messageText: string, senderName = 'Owen Reid') => ({
  type: 'chat_message',
  threadId,
  threadName: 'ops',
  senderName,
  messageText,
});
/**
 * Timers that go off change React state, hence the act around them.
 */
const pass = (milliseconds: number) => act(() => jest.advanceTimersByTime(milliseconds));

test('messages of one thread fold into one toast, which opens the first and goes by itself', async () => {
  await renderInApp(provider());
  receive(message('a', 'One'));
  pass(4000);
  receive(message('a', 'Two', 'Grace Lin'));
  expect(screen.getByText('2 new messages')).toBeOnTheScreen();
  expect(screen.getByText('Latest: Grace Lin — Two')).toBeOnTheScreen();
  // The second message started the time anew: the toast still stands 8900 ms after the first one,
  // though 5000 ms without news would have ended it.
  pass(4900);
  fireEvent.press(screen.getByText('2 new messages'));
  expect(openTarget).toHaveBeenCalledWith({
    screen: 'Conversation',
    params: { threadId: 'a', threadName: 'ops', threadType: 'channel' },
  });
  expect(screen.queryByText('2 new messages')).toBeNull();

  receive(message('a', 'Three'));
  // A message of another thread replaces the toast instead of raising its count.
  receive(message('b', 'Four'));
  expect(screen.getByText('Four')).toBeOnTheScreen();
  expect(screen.queryByText(/new messages/)).toBeNull();
  pass(5000);
  expect(screen.queryByText('Four')).toBeNull();
});

test('a message is answered from its toast; what fails to go stays written', async () => {
  await renderInApp(provider());
  receive(message('a', 'Ready?'));
  expect(screen.queryByLabelText('Reply')).toBeNull();
  fireEvent.press(screen.getByRole('button', { name: 'Show more' }));
  // An expanded toast doesn't go by itself, not even after a minute.
  pass(60_000);

  // The first attempt fails and the second succeeds.
  sendMessage.mockRejectedValueOnce(new Error('offline')).mockResolvedValueOnce({});
  fireEvent.changeText(screen.getByLabelText('Reply'), ' Yes ');
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Send' })));
  // The refused reply is back as it was typed, spaces included, while the call checked below has
  // the trimmed text.
  expect(screen.getByLabelText('Reply')).toHaveDisplayValue(' Yes ');
  await act(async () => fireEvent(screen.getByLabelText('Reply'), 'submitEditing'));
  expect(sendMessage).toHaveBeenLastCalledWith('token', 'me', 'a', 'Yes');
  expect(screen.getByText('Sent ✓')).toBeOnTheScreen();
  // As long as “Sent ✓” is shown before the toast closes.
  pass(1200);
  expect(screen.queryByText('Ready?')).toBeNull();
});

test('while a reply is sent its field takes the next one, and the toast stays until that has gone, too', async () => {
  await renderInApp(provider());
  receive(message('a', 'Ready?'));
  fireEvent.press(screen.getByRole('button', { name: 'Show more' }));
  const field = () => screen.getByLabelText('Reply');
  const pressEnter = () => act(async () => fireEvent(field(), 'submitEditing'));
  // Holds the two ends of the latest sending, so that the test decides when it finishes and how.
  let answer = { store: () => {}, refuse: () => {} };
  // The reset also forgets the calls of earlier tests, which matters because the full list of sent
  // texts is compared at the end.
  sendMessage
    .mockReset()
    .mockImplementation(
      () =>
        new Promise<void>(
          (resolve, reject) => (answer = { store: resolve, refuse: () => reject(new Error()) }),
        ),
    );

  fireEvent.changeText(field(), 'Yes');
  await pressEnter();
  expect(field()).toHaveDisplayValue('');
  fireEvent.changeText(field(), 'Behind');
  // This Enter comes while “Yes” is still on its way, so it sends nothing. After the refusal, the
  // returned text is put before what was typed meanwhile.
  await pressEnter();
  await act(async () => answer.refuse());
  expect(field()).toHaveDisplayValue('Yes Behind');

  await pressEnter();
  fireEvent.changeText(field(), 'Stage two');
  // “Yes Behind” is stored while “Stage two” is being written, so the toast has to outlast the
  // next minute.
  await act(async () => answer.store());
  pass(60_000);
  expect(field()).toHaveDisplayValue('Stage two');

  await pressEnter();
  // A slow sending must not cost the toast either, though the field is empty by now.
  pass(60_000);
  await act(async () => answer.store());
  expect(sendMessage.mock.calls.map(([, , , text]) => text)).toEqual(['Yes', 'Yes Behind', 'Stage two']);
  pass(1200);
  expect(screen.queryByText('Ready?')).toBeNull();
});

test('a further message ends the offer to reply, but never a reply that is being written', async () => {
  await renderInApp(provider());
  receive(message('a', 'Sure?'));
  fireEvent.press(screen.getByRole('button', { name: 'Show more' }));
  // The toast is expanded but nothing has been typed, so the second message folds into it and the
  // field goes.
  receive(message('a', 'Really?'));
  expect(screen.queryByLabelText('Reply')).toBeNull();
  // Lets the folded toast run out, so that the next message begins a new one.
  pass(5000);

  receive(message('a', 'Ready?'));
  fireEvent.press(screen.getByRole('button', { name: 'Show more' }));
  fireEvent.changeText(screen.getByLabelText('Reply'), 'Almost');
  // With “Almost” in the field, a message of the same thread changes just the text above it, and
  // one of another thread doesn't replace the toast.
  receive(message('a', 'Hello?'));
  receive(message('b', 'Something else'));
  pass(60_000);
  expect(screen.getByLabelText('Reply')).toHaveDisplayValue('Almost');
  expect(screen.getByText('Latest: Owen Reid — Hello?')).toBeOnTheScreen();
});

test('who opens a conversation finds its toast gone, but not with a reply that they are writing', async () => {
  const { rerender } = await renderInApp(provider());
  receive(message('a', 'Ready?'));
  // Opening a different conversation leaves the toast alone.
  rerender(provider('b'));
  expect(screen.getByText('Ready?')).toBeOnTheScreen();
  rerender(provider('a'));
  expect(screen.queryByText('Ready?')).toBeNull();

  rerender(provider());
  receive(message('a', 'Sure?'));
  fireEvent.press(screen.getByRole('button', { name: 'Show more' }));
  fireEvent.changeText(screen.getByLabelText('Reply'), 'Almost');
  // The same step that removed the toast above now spares it, because a reply has been begun.
  rerender(provider('a'));
  expect(screen.getByLabelText('Reply')).toHaveDisplayValue('Almost');
});

test('the system leaves to the toast what it shows, and is silent about what one reads', async () => {
  const loud = { shouldShowBanner: true, shouldShowList: true, shouldPlaySound: true, shouldSetBadge: true };
  // No provider is mounted yet, so nobody else would show the message and the system has to do all
  // of it.
  expect(presentationOf(message('a', ''))).toEqual(loud);
  const { rerender, unmount } = await renderInApp(provider('a'));
  // Pushes for which the app draws no toast of its own stay entirely with the system, even while
  // the provider is mounted.
  expect(presentationOf({ type: 'shift' })).toEqual(loud);
  expect(presentationOf({})).toEqual(loud);
  // Thread “b” isn't open: the toast replaces the banner and the list entry, but the sound and the
  // badge remain with the system.
  expect(presentationOf(message('b', ''))).toEqual({
    ...loud,
    shouldShowBanner: false,
    shouldShowList: false,
  });
  // Thread “a” is being read, so the sound goes as well, and just the badge is left.
  expect(presentationOf(message('a', ''))).toEqual({
    shouldShowBanner: false,
    shouldShowList: false,
    shouldPlaySound: false,
    shouldSetBadge: true,
  });

  // Neither push makes a toast, the first because its thread is open, the second because the
  // system shows it. Every toast has a button, so finding none proves it.
  receive(message('a', 'Seen already'));
  receive({ type: 'shift', messageText: 'Told by the system' });
  expect(screen.queryByRole('button')).toBeNull();
  rerender(provider());
  receive(message('a', 'New'));
  expect(screen.getByText('New')).toBeOnTheScreen();
  // With the provider gone, the system must take over again.
  unmount();
  expect(presentationOf(message('a', ''))).toEqual(loud);
});

test('a locked app isn’t silent about the conversation that lies open under the lock', async () => {
  const { rerender } = await renderInApp(provider('a'));
  const isLoud = () => presentationOf(message('a', '')).shouldPlaySound;
  expect(isLoud()).toBe(false);
  // The conversation is still mounted but can't be read under the lock, so its messages must be
  // heard again.
  mockIsLocked = true;
  rerender(provider('a'));
  expect(isLoud()).toBe(true);
  mockIsLocked = false;
  rerender(provider('a'));
  expect(isLoud()).toBe(false);
});

test('a call is left to the system while the app lies behind its own picture editor', () => {
  // No provider is rendered here: the answer follows the state of the app at the moment of asking.
  // The former state is put back at the end, since the tests of this file share one AppState.
  const [before, call] = [AppState.currentState, { type: 'incident_assigned' }];
  expect(presentationOf(call)).toMatchObject({ shouldShowBanner: false });
  AppState.currentState = 'background';
  expect(presentationOf(call)).toMatchObject({ shouldShowBanner: true, shouldPlaySound: true });
  AppState.currentState = before;
});

test('draws the banner that the system could not, and opens what it is about', async () => {
  await renderInApp(provider());
  const push: PushMessage = { title: 'Assigned', body: 'Tap to see', data: { type: 'shift', shiftId: 's' } };
  // A banner reaches the toast by this channel and not through the push listener.
  act(() => bannersToDraw.tell(push));
  fireEvent.press(screen.getByText('Assigned'));
  // Such a toast is routed by the data of its push, whereas a toast of a chat message goes to
  // openTarget.
  expect(routeNotification).toHaveBeenCalledWith(push.data);
});

test('sums up on the return what was written meanwhile', async () => {
  // The spy records the handlers as they are registered, so that `become` can tell each of them of
  // a new state.
  const listen = jest.spyOn(AppState, 'addEventListener');
  await renderInApp(provider());
  const become = (state: AppStateStatus) => listen.mock.calls.forEach(([, tell]) => tell(state));
  // The app hasn't been away yet, so becoming active asks for nothing.
  await act(async () => become('active'));
  expect(fetchMissedMessages).not.toHaveBeenCalled();

  jest.mocked(fetchMissedMessages).mockResolvedValue({ messages: 4, threads: 2 });
  await act(async () => become('background'));
  await act(async () => become('active'));
  expect(screen.getByText('4 new messages in 2 threads')).toBeOnTheScreen();

  // Clears the first summary away, so that the last check can't find its button.
  pass(5000);
  // With no threads to name there is nothing to sum up, whatever the number of messages.
  jest.mocked(fetchMissedMessages).mockResolvedValue({ messages: 3, threads: 0 });
  await act(async () => become('background'));
  await act(async () => become('active'));
  expect(screen.queryByRole('button')).toBeNull();
});

test('who signs out leaves nothing to read', async () => {
  const { rerender } = await renderInApp(provider());
  receive(message('a', 'For me alone'));
  fireEvent.press(screen.getByRole('button', { name: 'Show more' }));
  // Without a user the toasts are unmounted, even an expanded one that would otherwise stay.
  mockUser = null;
  rerender(provider());
  expect(screen.queryByText('For me alone')).toBeNull();
  // The presenter is still the same one, so this shows that the old toast was dismissed and not
  // just hidden.
  mockUser = { ...ME, chatUserId: 'somebody else' };
  rerender(provider());
  expect(screen.queryByRole('button')).toBeNull();
});

test('says who is to blame outside its provider', () => {
  // React logs errors thrown while rendering, and this keeps the expected one out of the test
  // output.
  jest.spyOn(console, 'error').mockImplementation();
  expect(() => render(<Reading thread="a" />)).toThrow(
    'useNotificationToast must be used within NotificationToastProvider',
  );
});
