import { clearArrivalFence } from './arrivalFence';
import { LocationService } from './LocationService';
import { stopFollowing } from './stopFollowing';

/** Ends all tracking at a sign-out, even if an earlier run of the app began it. */
export async function forgetLocation(): Promise<void> {
  void LocationService.getInstance().stopTracking();
  await Promise.all([stopFollowing(), clearArrivalFence()]);
}
