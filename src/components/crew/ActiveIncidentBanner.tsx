/*
 * A touchable card that sums up the incident of the active assignment and passes presses on to its
 * caller. Incident, unit status and unit id come from the assignment context, so the caller
 * supplies only the handler and a margin. One status color runs through the side bar, the border
 * and the dot, while the status text takes an ink derived from it. Without an incident nothing is
 * drawn.
 */
import { View } from 'react-native';

import { cleanIncidentLocation, getUnitStatusColor } from '@/api/dispatch/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { useStatusInk } from '@/components/basics/useColor';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { tint } from '@/theme/tint';
import { colors, radii, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

interface ActiveIncidentBannerProps {
  onPress: () => void;
  marginTop?: number;
}

/** The call that the crew works, in two lines. */
export function ActiveIncidentBanner({ onPress, marginTop = spacing.sm }: ActiveIncidentBannerProps) {
  const { incident, unitStatus, unitIdSearchable } = useActiveAssignment();
  // With no unit status the color falls back to red and the status line says "Active". A unit id
  // of "M12" then gives "Active · M12", and a missing id leaves no stray separator.
  const color = unitStatus ? getUnitStatusColor(unitStatus) : colors.hvRed;
  const ink = useStatusInk(color);
  // This return has to stay below the hooks: React needs the same hooks on each render, also when
  // the incident comes or goes.
  if (!incident) return null;
  // Only a null priority hides its badge, so a priority of 0 would still show as "P0".
  const { incidentNum, callType, priority, location } = incident;
  return (
    <Touchable onPress={onPress} style={{ marginTop }}>
      <Row
        align="stretch"
        background="card"
        border={tint(color, '40')}
        radius="md"
        style={{ overflow: 'hidden' }}
      >
        <View style={{ width: 5, backgroundColor: color }} />
        <Column fill pad={12} gap={6}>
          <Row gap="sm">
            <Badge isFilled label={`#${incidentNum}`} tone={colors.hvRed} />
            <Text fill size="action" weight="bold" numberOfLines={1} maxFontSizeMultiplier={1.5}>
              {callType || 'Incident'}
            </Text>
            {priority !== null && <Badge isFilled label={`P${priority}`} tone={colors.hvRed} />}
          </Row>
          {location && <Text numberOfLines={1}>{cleanIncidentLocation(location)}</Text>}
          <Row gap={6}>
            <View style={{ width: 10, height: 10, borderRadius: radii.sm, backgroundColor: color }} />
            <Text fill size="label" weight="semiBold" color={ink}>
              {[unitStatus || 'Active', unitIdSearchable].filter(Boolean).join(' · ')}
            </Text>
            <Icon name="chevron-forward" color="iconSecondary" />
          </Row>
        </Column>
      </Row>
    </Touchable>
  );
}
