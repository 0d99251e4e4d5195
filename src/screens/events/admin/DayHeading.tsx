import { View } from 'react-native';

import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { TextButton } from '@/components/basics/TextButton';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { withCount } from '@/lib/text/countOf';
import { colors } from '@/theme/tokens';

import type { ShiftSelection } from './useShiftSelection';

interface DayHeadingProps {
  label: string;
  isToday: boolean;
  isOutside: boolean;
  /** Null where there is nothing to select, or nobody who may. */
  selection: ShiftSelection | null;
}

export function DayHeading({ label, isToday, isOutside, selection }: DayHeadingProps) {
  const { isSelecting = false, selectedIds = [] } = selection ?? {};
  const titleRoom = useTextRoom(120);
  return (
    <Column gap="xs" style={{ paddingTop: 8 }}>
      <Row wrap gap="sm" justify="between" style={{ minHeight: 44 }}>
        <Row wrap gap="sm" style={titleRoom}>
          <View>
            <SectionTitle title={label || 'Shifts'} />
          </View>
          {isToday && <Badge label="TODAY" tone={colors.hvBlue} />}
          {isOutside && <Badge icon="warning" label="OUTSIDE EVENT RANGE" tone="alert" />}
        </Row>
        {selection && (
          <TextButton
            label={isSelecting ? withCount('Cancel', selectedIds.length) : 'Select'}
            onPress={isSelecting ? selection.end : selection.begin}
          />
        )}
      </Row>
      {selection && isSelecting && (
        <Row wrap style={{ columnGap: 24 }}>
          <TextButton size="label" label="Select all" onPress={selection.selectAll} />
          <TextButton size="label" label="Select all open" onPress={selection.selectOpen} />
          <TextButton size="label" label="Select all unpublished" onPress={selection.selectUnpublished} />
        </Row>
      )}
    </Column>
  );
}
