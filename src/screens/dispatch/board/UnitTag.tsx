import { getUnitStatusColor, getUnitStatusTextColor } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { useOnBoard } from '@/contexts/dispatch/BoardProvider';

/** A unit's call sign in the colour of what it does now. It follows the unit by itself. */
export function UnitTag({ callSign }: { callSign: string }) {
  const status = useOnBoard(
    ({ units }) => units.find((unit) => unit.unit_id_searchable === callSign)?.status,
  );
  if (status === undefined) return <Badge label={callSign} />;
  return (
    <Badge isFilled label={callSign} tone={getUnitStatusColor(status)} ink={getUnitStatusTextColor(status)} />
  );
}
