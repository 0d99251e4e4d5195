import { isLeftAlone, type CadIncidentRow } from '@/api/dispatch/board';
import { getUnitStatusColor, getUnitStatusTextColor } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { useOnBoard, useUnitNamed } from '@/contexts/dispatch/BoardProvider';

import { LeftAlone } from './UnitCard';

interface UnitTagProps {
  callSign: string;
  incidentId: string;
}

/** A unit's call sign on a call: in the color of what it does there now, or muted once it has left. */
export function UnitTag({ callSign, incidentId }: UnitTagProps) {
  const unit = useUnitNamed(callSign, incidentId);
  if (unit?.active_incident_id !== incidentId) {
    return <Badge label={callSign} accessibilityLabel={`${callSign} has left`} />;
  }
  const { status } = unit;
  return (
    <Row wrap gap={2} style={{ maxWidth: '100%' }}>
      <Badge
        isFilled
        label={callSign}
        tone={getUnitStatusColor(status)}
        ink={getUnitStatusTextColor(status)}
      />
      {isLeftAlone(unit) && <LeftAlone />}
    </Row>
  );
}

/** The call signs of all units that were sent to a call. Units that are still on the call come first. */
export function useSentUnits({ id, involved_units: sent }: CadIncidentRow): string[] {
  const there = useOnBoard(({ units }) =>
    units
      .filter((unit) => unit.active_incident_id === id)
      .map((unit) => unit.unit_id_searchable)
      .join('\n'),
  );
  return [...new Set([...there.split('\n').filter(Boolean), ...((sent ?? []) as string[])])];
}
