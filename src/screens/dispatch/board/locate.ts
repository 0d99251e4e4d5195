import { Accuracy, type LocationObjectCoords } from 'expo-location';

import { withTimeLimit } from '@/lib/time/timeLimit';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { openAppSettings } from '@/services/device/permissions';
import { isExact } from '@/services/location/exactPosition';
import { askForPosition, findPosition } from '@/services/location/findPosition';
import { NEEDED } from '@/services/location/hindrance';

const LIMIT_MS = 15_000;

/** The dispatcher's position, exact enough to send crews there. If there is none, the dispatcher is told why. */
export async function locate(): Promise<LocationObjectCoords | null> {
  try {
    const permission = await askForPosition();
    if (!permission.granted) {
      showAlert('Permission Denied', 'Location permission is needed to capture GPS coordinates.');
      return null;
    }
    if (!isExact(permission)) {
      askFirst(
        'Precise location needed',
        `Crews will be sent here, but your phone only shares a rough location. Turn on ${NEEDED.approximate} in its settings.`,
        { yes: 'Open Settings', then: openAppSettings },
      );
      return null;
    }
    const position = findPosition({ accuracy: Accuracy.High });
    return (await withTimeLimit(position, LIMIT_MS, 'Location')).coords;
  } catch {
    showAlert('GPS Error', 'Could not get your location. Please try again.');
    return null;
  }
}
