import { GeofencingEventType, type LocationRegion } from 'expo-location';
import { defineTask } from 'expo-task-manager';
import { AppState } from 'react-native';

import { withTimeLimit } from '@/lib/time/timeLimit';

import { clearOldNotices } from '../push/devicePush';

import { remindOnArrival } from './arrivalFence';
import { bgDirectUpload } from './backgroundUpload';
import { getFixHandler, type PositionFix } from './fixHandler';
import { ARRIVAL_TASK, LOCATION_TASK } from './taskNames';

// The system may wake the app only for one of these tasks, and puts it to sleep again when the task ends. So each task waits
// for everything that it began.

defineTask<{ locations?: PositionFix[] }>(LOCATION_TASK, async ({ data, error }) => {
  const newest = error ? undefined : data.locations?.at(-1);
  // In the background, the app doesn't restart, and the timers rest that would end the hold.
  if (!newest || (isHeld && AppState.currentState !== 'background')) return;
  // A phone can be in a pocket for hours, and nothing else runs there.
  const sent = Promise.all([(getFixHandler() ?? bgDirectUpload)(newest), clearOldNotices()]);
  allSent = Promise.allSettled([allSent, sent]);
  await sent;
});

/** Ends once all positions that have come so far are sent. */
let allSent: Promise<unknown> = Promise.resolve();
let isHeld = false;

const SENT_WITHIN_MS = 10_000;
/** How long Android may take to hear that a task has ended. */
const HEARD_WITHIN_MS = 500;

/**
 * Passes over new positions until the returned function is called, and waits for the one that is being sent. Android would
 * never hear of its end if the app restarted meanwhile, and would let the app's timers rest while it sends later positions.
 */
export async function holdPositions(): Promise<() => void> {
  isHeld = true;
  await withTimeLimit(allSent, SENT_WITHIN_MS, 'Position').catch(() => {});
  await new Promise((resolve) => setTimeout(resolve, HEARD_WITHIN_MS));
  return () => void (isHeld = false);
}

/** Only entering the region counts: an iPhone also reports right away that it is outside. */
defineTask<{ eventType?: GeofencingEventType; region?: LocationRegion }>(
  ARRIVAL_TASK,
  async ({ data, error }) => {
    if (error || data.eventType !== GeofencingEventType.Enter) return;
    const shiftId = data.region?.identifier;
    if (shiftId) await remindOnArrival(shiftId);
  },
);
