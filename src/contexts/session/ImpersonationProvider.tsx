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
  /** Rises each time an administrator returns to their own view. Components that have it as their `key` then start over. */
  sessionVersion: number;
  /** Tells the administrator if it fails. */
  startImpersonation(legacyUserId: LegacyUserId): Promise<void>;
  stopImpersonation(): Promise<void>;
}

interface Impersonation {
  name: string;
  level: number;
  administrator: AuthUser;
}

const ImpersonationContext = createContext<ImpersonationContextValue | null>(null);

/** Lets the tabs be drawn again before one of them is opened. */
const REBUILD_MS = 50;
/** How long to wait until the channels are closed: on a dead connection nobody confirms it. */
const CLOSING_LIMIT_MS = 2_000;

/** Lets an administrator see the app as somebody else does, but not act for them. */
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
    if (!user?.chatToken) {
      showAlert('Error', 'You must be logged in with chat enabled to impersonate.');
      return;
    }
    const asker = whoAsks();
    try {
      const ask = async () => impersonateUser(await getFreshChatToken(), legacyUserId);
      const grant = await ask();
      const name = (await readName(legacyUserId)) || grant.displayName;
      await closeChannels();
      // Somebody else has signed in meanwhile, and would see the app as that person.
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
    // The administrator's saved token may have been replaced since.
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
 * Closes all channels, so that none for one person is open when the next one's begin. Each is closed by itself: removing all
 * at once would also end the connection, and with it channels that were opened meanwhile.
 */
async function closeChannels(): Promise<void> {
  const client = getOwnClient();
  const closing = Promise.all(client.getChannels().map((channel) => client.removeChannel(channel)));
  await withTimeLimit(closing, CLOSING_LIMIT_MS, 'closing the channels').catch(() => {});
}

/** The person's name. Empty if it can't be read: the name that came with the permission then serves. */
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
