import { dayHeading } from '../../../lib/time/dayHeading';
import { formatTime24 } from '../../../lib/time/time24';

/** "14:05", and "Yesterday, 23:55". */
export function momentOf(time: string): string {
  const day = dayHeading(time);
  return day === 'Today' ? formatTime24(time) : `${day}, ${formatTime24(time)}`;
}
