import { formatDay } from '@/lib/time/days';
import { formatTime24 } from '@/lib/time/time24';

/** Such as Sep 15, 2018, by the phone's clock. */
export function dateText(instant: string): string {
  return formatDay(instant, 'Jan 5, 2026');
}

/** Such as Sep 15, 2018, 20:10. */
export function dateTimeText(instant: string | null): string | null {
  return instant && `${dateText(instant)}, ${formatTime24(instant)}`;
}
