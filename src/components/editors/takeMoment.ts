import { formatBareTime24, formatTime24WithTz } from '@/lib/time/time24';
import { zonedWallTimesToUtc, type Zone } from '@/lib/time/zoneTime';
import { showAlert } from '@/services/alert';

/**
 * Hands on the moment of a picked time, which is given as clocks in the time zone show it. Where that time comes twice as the
 * clocks go back, the user is asked first which one is meant.
 */
export function takeMoment(picked: Date, zone: Zone, take: (moment: Date) => void): void {
  const moments = zonedWallTimesToUtc(picked, zone);
  if (moments.length === 1) return take(moments[0]!);
  showAlert(
    `Which ${formatBareTime24(picked)}?`,
    'The clocks go back that night, so this time comes twice.',
    moments.map((moment) => ({ text: formatTime24WithTz(moment, zone), onPress: () => take(moment) })),
  );
}
