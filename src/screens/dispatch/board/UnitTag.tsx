import { getUnitStatusColor, getUnitStatusTextColor } from '@/api/dispatch/vocabulary';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { inkOn } from '@/components/dispatch/useStatusInk';
import { useOnBoard } from '@/contexts/dispatch/BoardProvider';

/** A unit's call sign in the colour of what it does now. It follows the unit by itself. */
export function UnitTag({ callSign }: { callSign: string }) {
  const status = useOnBoard(
    ({ units }) => units.find((unit) => unit.unit_id_searchable === callSign)?.status,
  );
  const color = status === undefined ? undefined : (getUnitStatusColor(status) as `#${string}`);
  return (
    <Row
      padX={6}
      padY={2}
      background={color}
      border={color ?? 'cardBorder'}
      style={{ borderRadius: 6, maxWidth: '100%' }}
    >
      <Text
        shrink
        size="caption"
        weight="bold"
        color={color ? inkOn(color, getUnitStatusTextColor(status!)) : 'textQuiet'}
      >
        {callSign}
      </Text>
    </Row>
  );
}
