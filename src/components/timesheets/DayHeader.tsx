import { formatDuration } from '@/api/timesheets/duration';
import { formatDateShort } from '@/lib/time/time24';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';

interface DayHeaderProps {
  /** A moment of the day, on the device's calendar. */
  displayDate: Date;
  totalSeconds: number;
}

/** Stands above the entries of a day. */
export function DayHeader({ displayDate, totalSeconds }: DayHeaderProps) {
  return (
    <Row justify="between" gap="sm" padY="sm">
      <Text shrink size="label" weight="bold" color="textSecondary" heading={2}>
        {formatDateShort(displayDate).replace(', ', ' · ').toUpperCase()}
      </Text>
      <Text size="label" weight="semiBold" color="textQuiet">
        {formatDuration(totalSeconds)}
      </Text>
    </Row>
  );
}
