import { StyleSheet, View } from 'react-native';

import type { Shift } from '@/api/shifts/shift';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import type { Coordinates } from '@/lib/places/coordinates';

import { Column } from '../basics/Box';
import { MapNote } from '../maps/LocationNotSet';
import { VenueMap } from '../maps/VenueMap';

/** The room on either side for the round buttons that float over the map. */
const ROOM_FOR_BUTTONS = 72;

interface EventMapHeroProps {
  shift: Pick<Shift, 'latitude' | 'longitude' | 'venueName' | 'eventName' | 'address'> | null;
  /** The least height of the map. Large text may make it higher. */
  height: number;
  /** The position is still being loaded, so the map doesn't say that there is none. */
  loading?: boolean;
}

/** The map of a shift's or an event's place, across the top of its page. */
export function EventMapHero({ shift, height, loading = false }: EventMapHeroProps) {
  const { top } = useScreenInsets();
  const position = pinOf(shift);
  const address = shift?.address;
  return (
    <View style={{ minHeight: height }}>
      <View style={StyleSheet.absoluteFill}>
        <VenueMap
          position={position}
          title={shift?.venueName || shift?.eventName || 'Venue'}
          description={address}
        />
      </View>
      {!position && !loading && (
        <Column center padX={ROOM_FOR_BUTTONS} pointerEvents="none" style={{ flexGrow: 1, paddingTop: top }}>
          <MapNote text={address ? 'Map pin unavailable — see address below' : 'Location not set'} />
        </Column>
      )}
    </View>
  );
}

/** The position of a shift's place. Null if nobody has entered it; it may then be stored as zero. */
export function pinOf(place: Pick<Shift, 'latitude' | 'longitude'> | null): Coordinates | null {
  const { latitude, longitude } = place ?? {};
  return latitude && longitude ? { lat: latitude, lng: longitude } : null;
}
