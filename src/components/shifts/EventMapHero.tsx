import { View } from 'react-native';

import type { Shift } from '../../api/shifts/shift';
import { colors } from '../../theme/tokens';
import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { VenueMap } from '../maps/VenueMap';

interface EventMapHeroProps {
  shift: Pick<Shift, 'latitude' | 'longitude' | 'venueName' | 'eventName' | 'address'> | null;
  height: number;
  /** The place may still come. */
  loading?: boolean;
}

/** Where a shift is, across the top of its page. */
export function EventMapHero({ shift, height, loading = false }: EventMapHeroProps) {
  const { latitude, longitude, address } = shift ?? {};
  // Zero stands for a position that nobody entered.
  const position = latitude && longitude ? { lat: latitude, lng: longitude } : null;
  return (
    <View style={{ height }}>
      <VenueMap
        position={position}
        title={shift?.venueName || shift?.eventName || 'Venue'}
        description={address}
      />
      {!position && !loading && (
        <Column center style={{ position: 'absolute', inset: 0 }} pointerEvents="none">
          <Row gap="sm" padX={14} padY="sm" style={{ borderRadius: 99, backgroundColor: '#000000B8' }}>
            <Icon name="location-outline" size={16} color={colors.white} />
            <Text shrink size="label" weight="medium" color={colors.white}>
              {address ? 'Map pin unavailable — see address below' : 'Location not set'}
            </Text>
          </Row>
        </Column>
      )}
    </View>
  );
}
