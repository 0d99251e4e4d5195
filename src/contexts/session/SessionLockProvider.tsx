import { createContext, useContext, useEffect, useState, type ComponentType, type ReactNode } from 'react';
import { View, type ViewProps } from 'react-native';

import { useStore } from '@/lib/state/store';

import { useAuth } from './AuthProvider';
import { createSessionLock, LOCK_OPTIONS } from './sessionLock';

export interface SessionLockContextValue {
  isLocked: boolean;
  autoLockMinutes: number;
  lockOptions: readonly number[];
  setAutoLockMinutes(minutes: number): Promise<void>;
  unlock(): void;
  recordActivity(): void;
}

const SessionLockContext = createContext<SessionLockContextValue | null>(null);

interface SessionLockProviderProps {
  /** Hides everything else while the app is locked. */
  cover: ComponentType;
  children: ReactNode;
}

export function SessionLockProvider({ cover: Cover, children }: SessionLockProviderProps) {
  const { isLoading, user } = useAuth();
  const [lock] = useState(createSessionLock);
  const state = useStore(lock);
  const isSignedIn = user !== null;
  const isSignedOut = !isSignedIn && !isLoading;
  const isLocked = state.isLocked && isSignedIn;

  useEffect(() => lock.restore(), [lock]);
  useEffect(() => (isSignedIn ? lock.watch() : undefined), [lock, isSignedIn]);
  useEffect(() => {
    if (isSignedOut) void lock.forget();
  }, [lock, isSignedOut]);

  return (
    <SessionLockContext.Provider
      value={{ ...state, isLocked, lockOptions: LOCK_OPTIONS, ...lock.operations }}
    >
      <View style={{ flex: 1 }} {...(isSignedIn && onAnyInput(lock.operations.recordActivity))}>
        {children}
        {isLocked && <Cover />}
      </View>
    </SessionLockContext.Provider>
  );
}

/**
 * Calls `record` whenever the user touches, clicks or types. A phone's own keyboard reports no touches or keys, but each
 * text field's change arrives here. The taps of a screen reader on Android are clicks without a touch.
 */
function onAnyInput(record: () => void): ViewProps {
  const listeners = {
    onTouchStart: record,
    onPointerDown: record,
    onClickCapture: record,
    onKeyDownCapture: record,
    onChange: record,
  };
  return listeners;
}

export function useSessionLock(): SessionLockContextValue {
  const value = useContext(SessionLockContext);
  if (!value) throw new Error('useSessionLock must be used within SessionLockProvider');
  return value;
}
