import { formatTime24 } from '@/lib/time/time24';
import { formatInTz } from '@/lib/time/zoneTime';

/** Sep 15, 2018, by the phone's clock. */
export function dateText(instant: string): string {
  return formatInTz(new Date(instant), null, { month: 'short', day: 'numeric', year: 'numeric' });
}

/** Sep 15, 2018, 20:10 */
export function dateTimeText(instant: string | null): string | null {
  return instant && `${dateText(instant)}, ${formatTime24(instant)}`;
}
