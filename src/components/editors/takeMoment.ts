import { formatBareTime24, formatTime24WithTz } from '@/lib/time/time24';
import { zonedWallTimesToUtc, type Zone } from '@/lib/time/zoneTime';
import { showAlert } from '@/services/alert';

/**
 * Hands on the moment of a picked time, which is given as clocks in the time zone show it. Where that time comes twice as the
 * clocks go back, the user is asked first which one is meant.
 */
export function takeMoment(picked: Date, zone: Zone, take: (moment: Date) => void): void {
  takeOneOf(zonedWallTimesToUtc(picked, zone), picked, take, {
    message: 'The clocks go back that night, so this time comes twice.',
    nameOf: (moment) => formatTime24WithTz(moment, zone),
  });
}

interface Question<Moment> {
  message?: string;
  /** What the button for a moment says. */
  nameOf: (moment: Moment) => string;
}

/** Hands on the moment that a picked time stands for. If it may be one of several, the user is asked first which is meant. */
export function takeOneOf<Moment>(
  moments: Moment[],
  picked: Date,
  take: (moment: Moment) => void,
  { message, nameOf }: Question<Moment>,
): void {
  if (moments.length === 1) return take(moments[0]!);
  showAlert(
    `Which ${formatBareTime24(picked)}?`,
    message,
    moments.map((moment) => ({ text: nameOf(moment), onPress: () => take(moment) })),
  );
}
