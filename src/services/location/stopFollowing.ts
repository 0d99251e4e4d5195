import { stopUpdates } from './positionUpdates';
import { forgetTrackingContext } from './trackingContext';

/** Ends the tracking that the phone keeps up even when the app is closed. Never throws. */
export async function stopFollowing(): Promise<void> {
  await Promise.allSettled([stopUpdates(), forgetTrackingContext()]);
}
