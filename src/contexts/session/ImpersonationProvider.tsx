import { CommonActions } from '@react-navigation/native';
import { createContext, useContext, useEffect, useRef, useState, type ReactNode } from 'react';

import { impersonateUser } from '@/api/impersonation';
import type { AuthUser } from '@/api/session/authUser';
import { fetchUserProfile } from '@/api/userProfile';
import type { LegacyUserId } from '@/lib/ids';
import { explainError, messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { showAlert } from '@/services/alert';
import { navigationRef } from '@/services/navigation';
import { getOwnClient, whoAsks } from '@/services/supabaseData';
import { viewAs } from '@/services/viewedPerson';

import { patchUserRef, useAuth } from './AuthProvider';

export interface ImpersonationContextValue {
  isImpersonating: boolean;
  impersonatedUserName: string | null;
  impersonatedUserLevel: number | null;
  /** Rises each time an impersonation ends: what is drawn by its key starts anew. */
  sessionVersion: number;
  /** Takes a legacy user id. Says itself what goes wrong. */
  startImpersonation(legacyUserId: LegacyUserId): Promise<void>;
  stopImpersonation(): Promise<void>;
}

interface Impersonation {
  name: string;
  level: number;
  administrator: AuthUser;
}

const ImpersonationContext = createContext<ImpersonationContextValue | null>(null);

/** Time for the tabs to be drawn anew before one of them is opened. */
const REBUILD_MS = 50;
/** On a dead connection nobody confirms the end of a channel. */
const CLOSING_LIMIT_MS = 2_000;

/** Lets an administrator see the app as somebody else does. Nothing can be changed meanwhile. */
export function ImpersonationProvider({ children }: { children: ReactNode }) {
  const { user, getFreshChatToken, retryChatExchange, refreshProfile } = useAuth();
  const [impersonation, setImpersonation] = useState<Impersonation | null>(null);
  const [sessionVersion, setSessionVersion] = useState(0);
  const isStopping = useRef(false);
  if (impersonation && !user) setImpersonation(null);
  const hasEnded = impersonation === null;
  useEffect(() => {
    if (hasEnded) viewAs(null);
  }, [hasEnded]);

  async function startImpersonation(legacyUserId: LegacyUserId): Promise<void> {
    if (impersonation) {
      showAlert('Already Impersonating', 'Exit the current session before starting a new one.');
      return;
    }
    if (!user?.token || !user.chatToken) {
      showAlert('Error', 'You must be logged in with chat enabled to impersonate.');
      return;
    }
    const asker = whoAsks();
    try {
      const ask = async () => impersonateUser(await getFreshChatToken(), legacyUserId);
      const grant = await ask();
      const name = (await readName(legacyUserId)) || grant.displayName;
      await closeChannels();
      // Whoever signs in next would see the app as that person.
      if (whoAsks() !== asker) return;
      if (!patchUserRef.current) throw new Error('Auth patch unavailable');
      viewAs(grant.chatToken, async () => (await ask()).chatToken);
      patchUserRef.current({
        userId: legacyUserId,
        firstName: name,
        chatToken: grant.chatToken,
        chatUserId: grant.chatUserId,
      });
      setImpersonation({ name, level: grant.userLevel, administrator: user });
      void refreshProfile();
      console.log(`[Impersonation] Started: viewing as ${name} (${legacyUserId})`);
    } catch (error) {
      if (whoAsks() !== asker) return;
      console.error('[Impersonation] Failed:', messageOf(error));
      showAlert('Impersonation Failed', explainError(error, 'Failed to start impersonation.'));
    }
  }

  async function stopImpersonation(): Promise<void> {
    if (!impersonation || !patchUserRef.current || isStopping.current) return;
    const { userId, firstName, chatToken, chatUserId } = impersonation.administrator;
    isStopping.current = true;
    await closeChannels();
    isStopping.current = false;
    viewAs(null);
    patchUserRef.current({ userId, firstName, chatToken, chatUserId });
    setImpersonation(null);
    setSessionVersion((version) => version + 1);
    setTimeout(openDashboard, REBUILD_MS);
    console.log('[Impersonation] Stopped — restored admin session');
    // The saved token may have been replaced since.
    await Promise.all([retryChatExchange(), refreshProfile()]);
  }

  return (
    <ImpersonationContext.Provider
      value={{
        isImpersonating: impersonation !== null,
        impersonatedUserName: impersonation?.name ?? null,
        impersonatedUserLevel: impersonation?.level ?? null,
        sessionVersion,
        startImpersonation,
        stopImpersonation,
      }}
    >
      {children}
    </ImpersonationContext.Provider>
  );
}

export function useImpersonation(): ImpersonationContextValue {
  const value = useContext(ImpersonationContext);
  if (!value) throw new Error('useImpersonation must be used within ImpersonationProvider');
  return value;
}

/** Whether anything may be changed now: see `mayChange`. */
export const useMayChange = () => !useContext(ImpersonationContext)?.isImpersonating;

/**
 * What was followed for one person ends before the next one's begins. Each channel is closed for itself: to remove all
 * at once would also end the connection, and with it the channels that have been opened meanwhile.
 */
async function closeChannels(): Promise<void> {
  const client = getOwnClient();
  const closing = Promise.all(client.getChannels().map((channel) => client.removeChannel(channel)));
  await withTimeLimit(closing, CLOSING_LIMIT_MS, 'closing the channels').catch(() => {});
}

/** The server's name does when this one can't be read. */
async function readName(legacyUserId: LegacyUserId): Promise<string> {
  try {
    const { fullName, firstName, lastName } = await fetchUserProfile(legacyUserId);
    return fullName || `${firstName} ${lastName}`.trim();
  } catch {
    return '';
  }
}

function openDashboard(): void {
  if (!navigationRef.isReady()) return;
  const routes = [{ name: 'Main', state: { routes: [{ name: 'DashboardTab' }] } }];
  navigationRef.dispatch(CommonActions.reset({ index: 0, routes }));
}
