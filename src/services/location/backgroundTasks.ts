import { GeofencingEventType, type LocationRegion } from 'expo-location';
import { defineTask } from 'expo-task-manager';

import { remindOnArrival } from './arrivalFence';
import { bgDirectUpload } from './backgroundUpload';
import { getFixHandler, type PositionFix } from './fixHandler';
import { ARRIVAL_TASK, LOCATION_TASK } from './taskNames';

// The system may wake the app only for one of these tasks, and puts it to sleep again when the task ends. So each task waits
// for everything that it began.

defineTask<{ locations?: PositionFix[] }>(LOCATION_TASK, async ({ data, error }) => {
  const newest = error ? undefined : data.locations?.at(-1);
  if (!newest) return;
  await (getFixHandler() ?? bgDirectUpload)(newest);
});

/** Only entering the region counts: an iPhone also reports right away that it is outside. */
defineTask<{ eventType?: GeofencingEventType; region?: LocationRegion }>(
  ARRIVAL_TASK,
  async ({ data, error }) => {
    if (error || data.eventType !== GeofencingEventType.Enter) return;
    const shiftId = data.region?.identifier;
    if (shiftId) await remindOnArrival(shiftId);
  },
);
