import {
  Accuracy,
  getCurrentPositionAsync,
  requestForegroundPermissionsAsync,
  type LocationObjectCoords,
} from 'expo-location';

import { withTimeLimit } from '@/lib/time/timeLimit';
import { showAlert } from '@/services/alert';

const LIMIT_MS = 15_000;

/** Where the dispatcher stands, exactly enough for a place that crews are sent to. Says itself why there is none. */
export async function locate(): Promise<LocationObjectCoords | null> {
  try {
    if (!(await requestForegroundPermissionsAsync()).granted) {
      showAlert('Permission Denied', 'Location permission is needed to capture GPS coordinates.');
      return null;
    }
    const position = getCurrentPositionAsync({ accuracy: Accuracy.High });
    return (await withTimeLimit(position, LIMIT_MS, 'Location')).coords;
  } catch {
    showAlert('GPS Error', 'Could not get your location. Please try again.');
    return null;
  }
}
