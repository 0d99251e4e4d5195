import { IconText } from '@/components/basics/IconText';
import { dayOfLateEnd } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

const HOUR_MS = 3_600_000;

interface LongShiftNoteProps {
  startDate: string;
  endDate: string;
  zone: Zone;
}

/** Warns that a shift lasts a day or more, which is hardly ever meant, and says when it ends. */
export function LongShiftNote({ startDate, endDate, zone }: LongShiftNoteProps) {
  const day = dayOfLateEnd(startDate, endDate, zone);
  if (!day) return null;
  const hours = (Date.parse(endDate) - Date.parse(startDate)) / HOUR_MS;
  return (
    <IconText icon="warning-outline" color="alert" weight="semiBold" aria-live="polite">
      {`${Number(hours.toFixed(2))} h: ends on ${day}`}
    </IconText>
  );
}
