import { View } from 'react-native';

import { Row } from '@/components/basics/Box';
import { useColumns } from '@/components/screen/Columns';

import { EventTimeTile } from './EventTimeTile';
import type { EventDates } from './useEventDates';

interface EventTimeTilesProps {
  of: 'start' | 'end';
  dates: EventDates;
  onPick: (name: keyof EventDates, picked: Date) => void;
  /** The labels of the day and of the time. */
  labels: readonly [string, string];
  /** The titles of the calendar and of the clock. */
  pickerTitles: readonly [string, string];
  formatDay?: (day: Date) => string;
}

/**
 * The day and the time at which an event or a shift starts or ends: side by side, or below each other where the text is
 * large.
 */
export function EventTimeTiles({ of, labels, pickerTitles, ...tile }: EventTimeTilesProps) {
  const isBeside = useColumns({ least: 130, most: 2 }) === 2;
  return (
    <Row wrap={!isBeside} align="stretch" gap="sm">
      <View style={isBeside ? { flex: 3 } : { width: '100%' }}>
        <EventTimeTile name={`${of}Date`} label={labels[0]} pickerTitle={pickerTitles[0]} {...tile} />
      </View>
      <View style={isBeside ? { flex: 2 } : { width: '100%' }}>
        <EventTimeTile name={`${of}Time`} label={labels[1]} pickerTitle={pickerTitles[1]} {...tile} />
      </View>
    </Row>
  );
}
