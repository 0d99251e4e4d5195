import { stopUpdates } from './positionUpdates';
import { forgetTrackingContext } from './trackingContext';

/** Ends what the phone does for the tracking outside of the app's own life. Never fails. */
export async function stopFollowing(): Promise<void> {
  await Promise.allSettled([stopUpdates(), forgetTrackingContext()]);
}
