import { displayOfShift } from '@/api/scheduling/shifts/shiftStatus';
import { radii } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';

import { scheduledRange, type AdminShiftFacts } from './shiftFacts';
import { StatusPill } from './StatusPill';

interface ShiftRowCardProps {
  shift: AdminShiftFacts;
  /** Without it, the row can't be pressed. */
  onPress?: () => void;
}

/** A shift as a row: its type, its time, its provider and its status. */
export function ShiftRowCard({ shift, onPress }: ShiftRowCardProps) {
  const { shiftType, providerName, isOpen } = shift;
  const content = (
    <Row wrap gap="sm" padX="md" padY={12} background="surface" border radius="md">
      <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 120 }}>
        <Text weight="semiBold">{shiftType || 'General'}</Text>
        <Text color="textSecondary">{scheduledRange(shift)}</Text>
        <Text size="label" color={providerName ? 'textSecondary' : isOpen ? 'alert' : 'textQuiet'}>
          {providerName || 'Unassigned'}
        </Text>
      </Column>
      <Row gap="sm" style={{ flexShrink: 1 }}>
        <StatusPill {...displayOfShift(shift)} />
        {onPress && <Icon name="chevron-forward" color="textQuiet" />}
      </Row>
    </Row>
  );
  if (!onPress) return content;
  return (
    <Touchable onPress={onPress} style={{ borderRadius: radii.md }}>
      {content}
    </Touchable>
  );
}
