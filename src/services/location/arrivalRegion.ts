import {
  hasStartedGeofencingAsync,
  startGeofencingAsync,
  stopGeofencingAsync,
  type LocationRegion,
} from 'expo-location';

import { ARRIVAL_TASK } from './taskNames';

export type Region = Pick<LocationRegion, 'latitude' | 'longitude' | 'radius'> & {
  /** The shift whose crew is expected there. */
  identifier: string;
};

/** Has the phone run the arrival task whenever it enters the region. The phone watches one region at a time. */
export async function watchRegion(region: Region): Promise<void> {
  const regions = [{ ...region, notifyOnEnter: true, notifyOnExit: false }];
  await startGeofencingAsync(ARRIVAL_TASK, regions);
}

export async function leaveRegion(): Promise<void> {
  if (await hasStartedGeofencingAsync(ARRIVAL_TASK)) await stopGeofencingAsync(ARRIVAL_TASK);
}
