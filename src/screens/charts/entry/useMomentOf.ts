import { useChart } from '@/contexts/charts/ChartProvider';
import { useServerNow } from '@/contexts/data/useServerNow';
import { withDay } from '@/lib/time/dayHeading';
import { formatBareTime24, formatTime24, formatTime24WithTz } from '@/lib/time/time24';

/** Writes a time as "14:05". A phone outside the event's time zone adds its own: "17:05 PST". */
export function useClockOf(): (time: string) => string {
  const { eventTimeZone } = useChart();
  return (time) => {
    const isEventsClock = !eventTimeZone || formatBareTime24(time) === formatBareTime24(time, eventTimeZone);
    return isEventsClock ? formatTime24(time) : formatTime24WithTz(time);
  };
}

/** As `useClockOf`, with the day of what wasn't today: "Yesterday, 23:55". */
export function useMomentOf(): (time: string) => string {
  const clockOf = useClockOf();
  const now = useServerNow();
  return (time) => withDay(clockOf(time), time, undefined, now);
}
