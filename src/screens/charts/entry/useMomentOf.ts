import { useChart } from '@/contexts/charts/ChartProvider';
import { dayHeading } from '@/lib/time/dayHeading';
import { formatBareTime24, formatTime24, formatTime24WithTz } from '@/lib/time/time24';
import { serverNow } from '@/services/serverClock';

/** Writes a time as "14:05" or "Yesterday, 23:55". A phone outside the event's time zone adds its own: "17:05 PST". */
export function useMomentOf(): (time: string) => string {
  const { eventTimeZone } = useChart();
  return (time) => {
    const isEventsClock = !eventTimeZone || formatBareTime24(time) === formatBareTime24(time, eventTimeZone);
    const clock = isEventsClock ? formatTime24(time) : formatTime24WithTz(time);
    const day = dayHeading(time, undefined, new Date(serverNow()));
    return day === 'Today' ? clock : `${day}, ${clock}`;
  };
}
