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
  couldNotLoadThreads: false,
});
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
jest.mock('../shell/useUnreadNotifications', () => ({
  useUnreadCount: (userId: string | null) => (userId ? 3 : 0),
  setUnreadCount: jest.fn(),
}));
jest.mock('@/services/push/devicePush', () => ({ showUnreadOnIcon: jest.fn(async () => {}) }));

test('the icon tells what is unread, once that is known, and nothing after the sign-out', () => {
  const { result, unmount } = renderHook(useChat, { wrapper: ChatProvider });
  expect(showUnreadOnIcon).not.toHaveBeenCalled();
  // Two of them lie in the archive.
  const threads = [{ unreadCount: 2 }, { unreadCount: 2, isArchived: true }] as ChatThread[];
  act(() => mockState.change({ threadsLoading: false, threads, unreadTotal: 4 }));
  expect(showUnreadOnIcon).toHaveBeenLastCalledWith(5);
  expect(result.current.unreadTotal).toBe(2);
  expect(result.current.appNotificationUnread).toBe(3);
  expect(mockUseOutbox).toHaveBeenLastCalledWith('maya');

  act(() => mockSession.change({ user: { ...MAYA, chatUserId: 'owen' }, isImpersonating: true }));
  expect(mockFollow).toHaveBeenLastCalledWith('owen', false);
  expect(mockUseOutbox).toHaveBeenLastCalledWith(null);

  act(() => mockSession.change({ user: null, isImpersonating: false }));
  expect(mockFollow).toHaveBeenLastCalledWith(null, true);
  expect(showUnreadOnIcon).toHaveBeenLastCalledWith(0);

  act(() => mockSession.change({ user: MAYA, isImpersonating: false }));
  unmount();
  expect(mockFollow).toHaveBeenLastCalledWith(null);
});

test('it must be there', () => {
  jest.spyOn(console, 'error').mockImplementation();
  expect(() => renderHook(useChat)).toThrow('useChat must be used within ChatProvider');
});
