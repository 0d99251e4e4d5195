import { createContext, useContext, useEffect, useState, type ReactNode } from 'react';

import type { AuthUser } from '@/api/session/authUser';
import { useStore } from '@/lib/state/store';

import { createSession, type SessionState, type SessionStore } from './session';

export type AuthContextValue = SessionState & SessionStore['operations'];

const AuthContext = createContext<AuthContextValue | null>(null);

/** Puts other ids and tokens into the signed-in user, for an administrator who looks at the app as somebody else. */
export const patchUserRef: { current: ((changes: Partial<AuthUser>) => void) | null } = { current: null };

export function AuthProvider({ children }: { children: ReactNode }) {
  const [session] = useState(createSession);
  const state = useStore(session);

  useEffect(() => {
    patchUserRef.current = session.patchUser;
    return session.start();
  }, [session]);

  return <AuthContext.Provider value={{ ...state, ...session.operations }}>{children}</AuthContext.Provider>;
}

export function useAuth(): AuthContextValue {
  const value = useContext(AuthContext);
  if (!value) throw new Error('useAuth must be used within AuthProvider');
  return value;
}
