/*
 * Sends the current action as a heartbeat, at once and then every minute, while a user is signed
 * in and the app is in front.
 */
import { useEffect } from 'react';
import { AppState } from 'react-native';

import { afterStart } from '@/lib/state/afterStart';
import { currentAction, sendActivityHeartbeat } from '@/services/reports/activityHeartbeat';

import { useAuth } from './AuthProvider';

const EVERY_MS = 60_000;

/** Reports the signed-in user as active for as long as the app is in front. */
export function useActivityHeartbeat(): void {
  const userId = useAuth().user?.userId;
  // Depends on the id alone, so other changes to the user, such as a renewed token, don't restart
  // the beat.
  useEffect(() => (userId ? keepBeating() : undefined), [userId]);
}

function keepBeating(): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  let appNow = AppState.currentState;

  function beat() {
    void sendActivityHeartbeat(currentAction());
  }
  function start() {
    // Otherwise a second start would leave the earlier timer running with nothing left to stop it.
    clearInterval(timer);
    beat();
    timer = setInterval(beat, EVERY_MS);
  }

  // If the app is in the background by then, the first beat waits for the change to 'active'.
  const callOff = afterStart(() => appNow !== 'background' && start());
  const appState = AppState.addEventListener('change', (next) => {
    if (next === 'active' && appNow !== 'active') start();
    // This also covers 'inactive', so the next 'active' starts with a fresh beat.
    if (next !== 'active') clearInterval(timer);
    appNow = next;
  });
  return () => {
    callOff();
    appState.remove();
    clearInterval(timer);
  };
}
