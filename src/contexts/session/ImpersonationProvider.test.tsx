/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import type { ReactNode } from 'react';

import { searchChatUsers } from '@/api/chat/chatUsers';
import { queries } from '@/services/data/reads';
import { newRecordIds } from '@/services/unsent/newRecordIds';
import { unsentStorage } from '@/services/unsent/unsentStorage';
import { mayChange } from '@/services/viewedPerson';
import { backend } from '@/testing/backend';
import { showAlert } from '@/services/alert';
import { hushConsole } from '@/testing/hushConsole';

import { AuthProvider, useAuth } from './AuthProvider';
import { ImpersonationProvider, useImpersonation } from './ImpersonationProvider';

jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));

const alert = jest.mocked(showAlert);

beforeAll(hushConsole);
beforeEach(() => alert.mockClear());

function Providers({ children }: { children: ReactNode }) {
  return (
    <AuthProvider>
      <ImpersonationProvider>{children}</ImpersonationProvider>
    </AuthProvider>
  );
}

/** Signs in, and notes under which names the app was ever drawn without the banner that shows an impersonation. */
async function openApp(email: string) {
  const ownNames = new Set<string>();
  const { result } = renderHook(
    () => {
      const auth = useAuth();
      const impersonation = useImpersonation();
      if (auth.user && !impersonation.isImpersonating) ownNames.add(auth.user.firstName);
      return { ...auth, ...impersonation };
    },
    { wrapper: Providers },
  );
  await waitFor(() => expect(result.current.isLoading).toBe(false));
  await act(() => result.current.login(email, 'night-shift'));
  return { result, ownNames, maya: (await searchChatUsers('maya'))[0]! };
}

test('an administrator sees the app as somebody else, and comes back', async () => {
  const { result, ownNames, maya } = await openApp('ada@sentrova.test');
  const ada = result.current.user!;
  const readAs = (name: string) => queries.setQueryData(['things'], name);
  const read = () => queries.getQueryData(['things']);

  readAs('Ada');
  await act(() => result.current.startImpersonation(maya.bubbleUserId));
  expect(read()).toBeUndefined();
  expect(result.current).toMatchObject({
    isImpersonating: true,
    impersonatedUserName: 'Maya Torres',
    impersonatedUserLevel: 2,
    sessionVersion: 0,
    user: {
      ...ada,
      userId: maya.bubbleUserId,
      chatUserId: maya.id,
      firstName: 'Maya Torres',
      chatToken: expect.not.stringContaining(ada.chatToken!),
    },
  });
  await waitFor(() => expect(result.current.userProfile?.fullName).toBe('Maya Torres'));

  await act(() => result.current.startImpersonation(maya.bubbleUserId));
  expect(alert.mock.lastCall![0]).toBe('Already Impersonating');

  readAs('Maya');
  // Also without a network an administrator has only their own rights again.
  await backend.fault({ kind: 'fail', path: '/rest/v1/users', status: 500 });
  await act(() => result.current.stopImpersonation());
  expect(read()).toBeUndefined();
  expect(result.current).toMatchObject({
    isImpersonating: false,
    impersonatedUserName: null,
    sessionVersion: 1,
    user: ada,
    userProfile: { fullName: 'Ada Novak' },
  });
  await act(() => result.current.stopImpersonation());
  expect(result.current.sessionVersion).toBe(1);
  expect([...ownNames]).toEqual([ada.firstName]);
});

test('what is tried while looking on never waits on the phone, and takes the place of nothing that does', async () => {
  const { result, maya } = await openApp('ada@sentrova.test');
  const notesOfMaya = () => unsentStorage<string>(maya.id, 'note');
  await newRecordIds.keep('report', { id: 'sent by Ada' });
  await act(() => result.current.startImpersonation(maya.bubbleUserId));
  notesOfMaya().keep('one', 'Typed by Ada');
  await newRecordIds.keep('report', { id: 'only tried' });
  await act(() => result.current.stopImpersonation());
  expect(await notesOfMaya().readAll()).toEqual([]);
  expect(await newRecordIds.find('report')).toMatchObject({ id: 'sent by Ada' });
});

test('signing out ends it', async () => {
  const { result, maya } = await openApp('ada@sentrova.test');
  await act(() => result.current.startImpersonation(maya.bubbleUserId));
  await act(() => result.current.logout());
  expect(result.current).toMatchObject({ isImpersonating: false, impersonatedUserName: null });
  await act(() => result.current.login('maya@sentrova.test', 'night-shift'));
  expect(result.current.isImpersonating).toBe(false);
});

test('whoever signs in before the answer is there sees the app as themselves', async () => {
  const { result, maya } = await openApp('ada@sentrova.test');
  await backend.fault({ kind: 'slow', path: 'chat_auth_impersonate' });
  let starting!: Promise<void>;
  act(() => void (starting = result.current.startImpersonation(maya.bubbleUserId)));
  await act(() => result.current.logout());
  await act(() => result.current.login('grace@sentrova.test', 'night-shift'));
  await act(() => starting);
  expect(result.current).toMatchObject({ isImpersonating: false, user: { firstName: 'Grace' } });
  expect(mayChange()).toBe(true);
});

test('a refusal changes nothing, and says why', async () => {
  const { result, maya } = await openApp('elena@sentrova.test');
  const elena = result.current.user;
  await act(() => result.current.startImpersonation(maya.bubbleUserId));
  expect(alert).toHaveBeenCalledTimes(1);
  expect(alert.mock.lastCall!.slice(0, 2)).toEqual([
    'Impersonation Failed',
    'Only administrators can view the app as somebody else.',
  ]);
  expect(result.current).toMatchObject({ isImpersonating: false, user: elena });
});
