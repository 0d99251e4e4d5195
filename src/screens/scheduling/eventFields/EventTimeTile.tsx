import { useState } from 'react';

import { Column } from '@/components/basics/Box';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useColor } from '@/components/basics/useColor';
import { CalendarPickerModal } from '@/components/overlays/CalendarPickerModal';
import { TimePickerModal } from '@/components/overlays/TimePickerModal';
import { formatDayLocally } from '@/lib/time/days';
import { formatBareTime24 } from '@/lib/time/time24';

import type { EventDates } from './useEventDates';

interface EventTimeTileProps {
  name: keyof EventDates;
  dates: EventDates;
  onPick: (name: keyof EventDates, picked: Date) => void;
  label: string;
  /** The title of the calendar or clock that a tap opens. */
  pickerTitle: string;
  /** How a day is written; times are always such as 19:00. */
  formatDay?: (day: Date) => string;
}

/** A day or a time of an event or a shift. */
export function EventTimeTile({
  name,
  dates,
  onPick,
  label,
  pickerTitle,
  formatDay = formatDayWithYear,
}: EventTimeTileProps) {
  const value = dates[name];
  const borderColor = useColor('inputBorder');
  /** The picker's first value. It stays the same if the event is loaded while the picker is open. */
  const [opened, setOpened] = useState<Date | null>(null);
  const isDay = name === 'startDate' || name === 'endDate';
  const picker = {
    visible: opened !== null,
    title: pickerTitle,
    onSelect: (picked: Date) => onPick(name, picked),
    onClose: () => setOpened(null),
  };
  return (
    <>
      <TouchableCard
        background="inputBackground"
        onPress={() => setOpened(value)}
        style={{ flexGrow: 1, padding: 12, borderColor }}
      >
        <Column gap="xs">
          <Text size="caption" weight="semiBold" color="textSecondary" capitals>
            {label}
          </Text>
          <IconText icon={isDay ? 'calendar-outline' : 'time-outline'}>
            {isDay ? formatDay(value) : formatBareTime24(value)}
          </IconText>
        </Column>
      </TouchableCard>
      {isDay ? (
        <CalendarPickerModal selectedDate={opened ?? value} {...picker} />
      ) : (
        <TimePickerModal selectedTime={opened ?? value} {...picker} />
      )}
    </>
  );
}

/** Sat, Jul 4, 2026, in the phone's language. */
export function formatDayWithYear(day: Date): string {
  return formatDayLocally(day, 'Mon, Jan 5, 2026');
}
