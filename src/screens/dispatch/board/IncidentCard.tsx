/*
 * Draws an incident as a card for a list, with its number, call type, location, units and
 * progress. The outer card receives just an id and looks the incident up itself; the inner face
 * does the drawing. The colors follow from the incident's status, and the layout changes where
 * text has little room. The number's box is also used by the heading of the incident's detail.
 */
import { memo } from 'react';
import { useWindowDimensions } from 'react-native';

import type { CadIncidentRow } from '@/api/dispatch/board';
import { getIncidentStatusColor, getIncidentStatusTextColor } from '@/api/dispatch/vocabulary';
import { Column, Disc, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { useIsTight } from '@/components/basics/useTextRoom';
import { useIncident } from '@/contexts/dispatch/BoardProvider';
import { formatTime24 } from '@/lib/time/time24';
import { inkOn } from '@/theme/ink';
import { colors, radii } from '@/theme/tokens';

import { UnitTag, useSentUnits } from './UnitTag';

/**
 * With eight units sent, a card shows the tags of the first six.
 */
const MAX_TAGS = 6;

interface IncidentCardProps {
  incidentId: string;
  /**
   * Takes the id, so that a list can give all its cards one function. `memo` skips a card only
   * while this function stays the same.
   */
  onPress: (incidentId: string) => void;
}

/** Follows its incident by itself, so that a change draws one card and no list. */
export const IncidentCard = memo(function IncidentCard({ incidentId, onPress }: IncidentCardProps) {
  // Without an incident for this id the card draws nothing.
  const incident = useIncident(incidentId);
  return incident && <Face incident={incident} onPress={() => onPress(incidentId)} />;
});

/**
 * Separate from the card because its hooks need an incident, and the card may have none.
 */
function Face({ incident, onPress }: { incident: CadIncidentRow; onPress: () => void }) {
  const { call_type: callType, location, priority, created_at: createdAt } = incident;
  // A missing status becomes an empty text, so that the color lookup and the label both get a
  // string.
  const status = incident.status ?? '';
  const units = useSentUnits(incident);
  const color = getIncidentStatusColor(status);
  const isTight = useIsTight();
  // Built once and placed in one of two spots: below the text where room is tight, otherwise at
  // the right edge.
  const progress = <Progress status={status} color={color} since={createdAt} isLine={isTight} />;
  return (
    <Touchable
      testID={`incident-${incident.incident_num}`}
      onPress={onPress}
      style={{ opacity: status === 'Completed' ? 0.6 : 1 }}
    >
      <Card isRow gap={12} pad={12} style={{ borderLeftWidth: 4, borderLeftColor: color }}>
        <IncidentNumber incident={incident} />
        <Column fill gap={2} style={{ minWidth: 0 }}>
          <Row gap="sm" wrap>
            <Text shrink size="action" weight="bold">
              {callType?.toUpperCase() || '—'}
            </Text>
            {(priority === 1 || priority === 2) && <Priority value={priority} />}
          </Row>
          <Text color="textSecondary" numberOfLines={2}>
            {location || 'No location'}
          </Text>
          {units.length > 0 && (
            <Row gap="xs" wrap style={{ marginTop: 4 }}>
              {units.slice(0, MAX_TAGS).map((callSign) => (
                <UnitTag key={callSign} callSign={callSign} incidentId={incident.id} />
              ))}
            </Row>
          )}
          {isTight && progress}
        </Column>
        {!isTight && progress}
      </Card>
    </Touchable>
  );
}

interface ProgressProps {
  status: string;
  color: string;
  /**
   * When the incident was created. With null the time stays blank, and the status still shows.
   */
  since: string | null;
  /** Puts the time and the status side by side, and not above each other. */
  isLine: boolean;
}

/**
 * Both layouts share the same two texts. They are built before the branch, so the hook for the ink
 * runs in either case.
 */
function Progress({ status, color, since, isLine }: ProgressProps) {
  const parts = (
    <>
      <Text size="note" color="textQuiet">
        {since ? formatTime24(since) : ''}
      </Text>
      <Text size="caption" weight="bold" capitals color={useStatusInk(color)}>
        {status}
      </Text>
    </>
  );
  if (isLine) {
    return (
      <Row gap="sm" wrap>
        {parts}
      </Row>
    );
  }
  return (
    <Column align="end" gap="xs">
      {parts}
    </Column>
  );
}

export function IncidentNumber({ incident }: { incident: CadIncidentRow }) {
  const color = getIncidentStatusColor(incident.status ?? '');
  // The box grows with the user's font size up to the same limit of 1.5 as the number inside it:
  // 44 at normal size, 57.2 at 1.3, and 66 from 1.5 on. It is a minimum width but a fixed height,
  // so a long number widens the box.
  const size = 44 * Math.min(useWindowDimensions().fontScale, 1.5);
  return (
    <Column
      center
      background={color as `#${string}`}
      style={{ minWidth: size, height: size, paddingHorizontal: 4, borderRadius: radii.sm }}
    >
      <Text
        size="action"
        weight="bold"
        maxFontSizeMultiplier={1.5}
        color={inkOn(color, getIncidentStatusTextColor(incident.status ?? ''))}
      >
        {incident.incident_num}
      </Text>
    </Column>
  );
}

/**
 * Drawn only for priorities 1 and 2. The label gives screen readers "Priority 1" where the disc
 * shows a bare digit.
 */
function Priority({ value }: { value: number }) {
  // Follows the same limit as its text, so the disc ends at 33.
  const size = 22 * Math.min(useWindowDimensions().fontScale, 1.5);
  return (
    <Disc size={size} background={colors.hvRed} role="img" aria-label={`Priority ${value}`}>
      <Text size="caption" weight="bold" color={colors.white} maxFontSizeMultiplier={1.5}>
        {value}
      </Text>
    </Disc>
  );
}
