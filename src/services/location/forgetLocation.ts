import { clearArrivalFence } from './arrivalFence';
import { LocationService } from './LocationService';
import { stopFollowing } from './stopFollowing';

/** Has the phone follow nobody after a sign-out, also where an earlier run of the app began it. */
export async function forgetLocation(): Promise<void> {
  void LocationService.getInstance().stopTracking();
  await Promise.all([stopFollowing(), clearArrivalFence()]);
}
