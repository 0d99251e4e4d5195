import { memo, useState } from 'react';

import { isLeftAlone, type CadUnitRow } from '@/api/dispatch/board';
import { getUnitStatusColor, getUnitStatusTextColor, isUnitActive } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { formatElapsed, formatGpsAge, getGpsColor } from '@/components/dispatch/unitTimes';
import { useIsTight } from '@/components/basics/useTextRoom';
import { UnitBadge } from '@/components/dispatch/UnitBadge';
import { useIncident, useIsSaving, useUnit } from '@/contexts/dispatch/BoardProvider';
import { countOf } from '@/lib/text/countOf';

import { getUnitCardLines, LOGGED_OFF } from './unitSections';
import { useNowOf } from './useNowOf';

interface UnitCardProps {
  unitId: string;
  onPress: (unitId: string) => void;
}

/** Follows its unit by itself, so that a change draws one card and no list. */
export const UnitCard = memo(function UnitCard({ unitId, onPress }: UnitCardProps) {
  const unit = useUnit(unitId);
  return unit && <Face unit={unit} onPress={() => onPress(unitId)} />;
});

function Face({ unit, onPress }: { unit: CadUnitRow; onPress: () => void }) {
  const now = useNowOf(unit);
  const [isPointedAt, setPointedAt] = useState(false);
  const { primary, secondary } = getUnitCardLines(unit, now, useIncident(unit.active_incident_id));
  const ink = useStatusInk(getUnitStatusColor(unit.status));
  const isTight = useIsTight();
  const texts = (
    <Column fill={!isTight} gap={2} style={{ minWidth: 0 }}>
      <Text weight="semiBold" color={isUnitActive(unit.status) ? ink : 'textPrimary'}>
        {primary}
      </Text>
      {secondary !== '' && (
        <Text size="note" color="textSecondary">
          {secondary}
        </Text>
      )}
    </Column>
  );
  return (
    <Touchable
      testID={`unit-${unit.unit_id_searchable}`}
      onPress={onPress}
      onHoverIn={() => setPointedAt(true)}
      onHoverOut={() => setPointedAt(false)}
    >
      <Column gap="sm" pad={12} background="card" border={isPointedAt ? 'primary' : 'cardBorder'} radius="md">
        <Row gap={12}>
          <BadgeOf unit={unit} />
          {isTight ? <Column fill /> : texts}
          <Figures unit={unit} now={now} />
        </Row>
        {isTight && texts}
        {isLeftAlone(unit) && <LeftAlone />}
        {isPointedAt && unit.crew_names ? (
          <IconText icon="people-outline" size="note" color="textSecondary">
            {unit.crew_names}
          </IconText>
        ) : null}
      </Column>
    </Touchable>
  );
}

export const LeftAlone = () => <Badge icon="warning" tone="warning" label="Nobody checked in" />;

function Figures({ unit, now }: { unit: CadUnitRow; now: number }) {
  const isSaving = useIsSaving(unit);
  const isLoggedOff = unit.status === LOGGED_OFF;
  const elapsed = isLoggedOff ? '' : formatElapsed(unit.status_changed_at, now);
  return (
    <Column align="end" gap="xs">
      {isSaving ? (
        <Spinner label="Saving" />
      ) : (
        elapsed !== '' && (
          <Text size="note" color="textSecondary" style={{ fontVariant: ['tabular-nums'] }}>
            {elapsed}
          </Text>
        )
      )}
      <Row gap={6}>
        {unit.meal_counter > 0 && <Meals count={unit.meal_counter} />}
        {!isLoggedOff && (
          <Row role="img" aria-label={`Position ${formatGpsAge(unit.last_gps_update, now)} old`}>
            <Icon name="radio-outline" size={18} color={getGpsColor(unit.last_gps_update, now)} />
          </Row>
        )}
      </Row>
    </Column>
  );
}

function Meals({ count }: { count: number }) {
  return (
    <Row
      role="img"
      aria-label={countOf(count, 'meal')}
      gap={2}
      padX={6}
      background="#ffb000"
      style={{ borderRadius: 8 }}
    >
      <Icon name="restaurant-outline" size={12} color="#000000" />
      <Text size="caption" weight="bold" color="#000000">
        {count}
      </Text>
    </Row>
  );
}

export const BadgeOf = ({ unit }: { unit: CadUnitRow }) => (
  <UnitBadge
    callSign={unit.unit_id_searchable}
    unitType={unit.unit_type}
    color={getUnitStatusColor(unit.status)}
    textColor={getUnitStatusTextColor(unit.status)}
  />
);
