import { GeofencingEventType, type LocationRegion } from 'expo-location';
import { defineTask } from 'expo-task-manager';

import { remindOnArrival } from './arrivalFence';
import { bgDirectUpload } from './backgroundUpload';
import { getFixHandler, type PositionFix } from './fixHandler';
import { ARRIVAL_TASK, LOCATION_TASK } from './taskNames';

// The system may wake the app for these alone, and puts it to sleep again as soon as a task ends: each waits for what it
// began.

defineTask<{ locations?: PositionFix[] }>(LOCATION_TASK, async ({ data, error }) => {
  const newest = error ? undefined : data.locations?.at(-1);
  if (!newest) return;
  await (getFixHandler() ?? bgDirectUpload)(newest);
});

/** An iPhone also reports at once that it is somewhere else. */
defineTask<{ eventType?: GeofencingEventType; region?: LocationRegion }>(
  ARRIVAL_TASK,
  async ({ data, error }) => {
    if (error || data.eventType !== GeofencingEventType.Enter) return;
    const shiftId = data.region?.identifier;
    if (shiftId) await remindOnArrival(shiftId);
  },
);
