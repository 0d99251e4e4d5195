import { act, renderHook } from '@testing-library/react-native';

import type { ChatThread } from '@/api/chat/types';
import { createStore } from '@/lib/state/store';
import { showUnreadOnIcon } from '@/services/push/devicePush';

import { ChatProvider, useChat } from './ChatProvider';

const MAYA = { chatToken: 'token', chatUserId: 'maya' };
const mockSession = createStore({ user: MAYA as typeof MAYA | null, isImpersonating: false });
const mockState = createStore({
  unreadTotal: 0,
  threads: [] as ChatThread[],
  threadsLoading: true,
  threadsOldSince: null as Date | null,
  couldNotLoadThreads: false,
});
const mockNotices = createStore({ unread: null as { count: number } | null });
let mockReturn = () => {};
let mockStands = false;
const mockFollow = jest.fn();
const mockUseOutbox = jest.fn();

jest.mock('./chats', () => ({ createChats: () => ({ ...mockState, follow: mockFollow, operations: {} }) }));
jest.mock('./useOutbox', () => ({ useOutbox: (userId: string | null) => mockUseOutbox(userId) }));
jest.mock('../session/AuthProvider', () => {
  const { useStore } = jest.requireActual('@/lib/state/store');
  return { useAuth: () => ({ isLoading: false, user: useStore(mockSession).user }) };
});
jest.mock('../session/ImpersonationProvider', () => {
  const { useStore } = jest.requireActual('@/lib/state/store');
  return { useMayChange: () => !useStore(mockSession).isImpersonating };
});
jest.mock('../shell/useUnreadNotifications', () => {
  const { useStore } = jest.requireActual('@/lib/state/store');
  return { useUnreadCount: () => useStore(mockNotices).unread, setUnreadCount: jest.fn() };
});
jest.mock('@/services/appReturn', () => ({
  watchAppReturn: (onReturn: () => void) => {
    mockReturn = onReturn;
    return () => {};
  },
}));
jest.mock('@/services/data/live', () => ({ stillStands: async () => mockStands }));
jest.mock('@/services/push/devicePush', () => ({ showUnreadOnIcon: jest.fn(async () => {}) }));

test('the icon tells what is unread, once the server has told all of it, and nothing after the sign-out', () => {
  const { result, unmount } = renderHook(useChat, { wrapper: ChatProvider });
  // Without a network, the phone only knows what was unread the last time.
  const readThen = { threads: [{ unreadCount: 0 }] as ChatThread[], threadsOldSince: new Date() };
  act(() => mockState.change({ threadsLoading: false, ...readThen }));
  act(() => mockNotices.change({ unread: { count: 0 } }));
  act(() => mockNotices.change({ unread: null }));
  // Two of the unread messages are in an archived conversation.
  const threads = [{ unreadCount: 2 }, { unreadCount: 2, isArchived: true }] as ChatThread[];
  act(() => mockState.change({ threads, threadsOldSince: null, unreadTotal: 4 }));
  expect(showUnreadOnIcon).not.toHaveBeenCalled();
  act(() => mockNotices.change({ unread: { count: 3 } }));
  expect(showUnreadOnIcon).toHaveBeenLastCalledWith(5);
  expect(result.current.unreadTotal).toBe(2);
  expect(result.current.appNotificationUnread).toBe(3);
  expect(mockUseOutbox).toHaveBeenLastCalledWith('maya');

  // While an administrator sees the app as somebody else, the icon keeps the administrator's own number, until the server
  // has counted theirs again.
  jest.mocked(showUnreadOnIcon).mockClear();
  const owen = { ...MAYA, chatUserId: 'owen' };
  act(() => mockSession.change({ user: owen, isImpersonating: true }));
  expect(mockFollow).toHaveBeenLastCalledWith('owen', false);
  expect(mockUseOutbox).toHaveBeenLastCalledWith(null);
  act(() => mockState.change({ threads: [], unreadTotal: 0 }));
  act(() => mockNotices.change({ unread: { count: 0 } }));
  act(() => mockSession.change({ user: MAYA, isImpersonating: false }));
  act(() => mockNotices.change({ unread: { count: 3 } }));
  expect(showUnreadOnIcon).not.toHaveBeenCalled();
  act(() => mockState.change({ threads, unreadTotal: 4 }));
  expect(jest.mocked(showUnreadOnIcon).mock.calls).toEqual([[5]]);
  act(() => mockSession.change({ user: owen, isImpersonating: true }));

  act(() => mockSession.change({ user: null, isImpersonating: false }));
  expect(mockFollow).toHaveBeenLastCalledWith(null, true);
  expect(showUnreadOnIcon).toHaveBeenLastCalledWith(0);

  act(() => mockSession.change({ user: MAYA, isImpersonating: false }));
  jest.mocked(showUnreadOnIcon).mockClear();
  unmount();
  expect(mockFollow).toHaveBeenLastCalledWith(null);
  expect(showUnreadOnIcon).not.toHaveBeenCalled();
});

test('on the return to the app, the icon waits until the server has told all of it anew', async () => {
  mockState.change({ threads: [], unreadTotal: 0 });
  mockNotices.change({ unread: { count: 0 } });
  const { unmount } = renderHook(useChat, { wrapper: ChatProvider });
  expect(showUnreadOnIcon).toHaveBeenLastCalledWith(0);
  jest.mocked(showUnreadOnIcon).mockClear();
  // Pushes have changed the icon's number while the app was in the background.
  act(() => mockReturn());
  act(() => mockState.change({ threads: [] }));
  expect(showUnreadOnIcon).not.toHaveBeenCalled();
  act(() => mockNotices.change({ unread: { count: 2 } }));
  expect(jest.mocked(showUnreadOnIcon).mock.calls).toEqual([[2]]);

  // The user has read newer notices on another phone: the count is as before, but this phone's icon still shows more.
  act(() => mockReturn());
  act(() => mockState.change({ threads: [] }));
  act(() => mockNotices.change({ unread: { count: 2 } }));
  expect(showUnreadOnIcon).toHaveBeenCalledTimes(2);

  // If the live connection has stood all the time, the server doesn't send everything again.
  mockStands = true;
  await act(async () => mockReturn());
  expect(showUnreadOnIcon).toHaveBeenCalledTimes(3);
  act(() => mockNotices.change({ unread: { count: 1 } }));
  expect(showUnreadOnIcon).toHaveBeenLastCalledWith(1);
  unmount();
});

test('it must be there', () => {
  jest.spyOn(console, 'error').mockImplementation();
  expect(() => renderHook(useChat)).toThrow('useChat must be used within ChatProvider');
});
