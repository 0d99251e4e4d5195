import { formatDuration } from '@/api/timesheets/duration';
import { Column } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { formatDateShort } from '@/lib/time/time24';

import { Text } from '../basics/Text';

interface DayHeaderProps {
  /** A moment of the day, on the device's calendar. */
  displayDate: Date;
  totalSeconds: number;
}

/** Stands above the entries of a day. */
export function DayHeader({ displayDate, totalSeconds }: DayHeaderProps) {
  return (
    <Column padY="sm">
      <SectionTitle
        title={formatDateShort(displayDate).replace(', ', ' · ').toUpperCase()}
        action={
          <Text size="label" weight="semiBold" color="textQuiet">
            {formatDuration(totalSeconds)}
          </Text>
        }
      />
    </Column>
  );
}
