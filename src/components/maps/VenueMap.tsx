import { useEffect, useRef, useState } from 'react';
import MapView, { Marker } from 'react-native-maps';

import type { Coordinates } from '@/lib/places/coordinates';
import { canDrawMaps } from '@/services/device/maps';

import { VenueSketch } from './VenueSketch';

const NEW_YORK: Coordinates = { lat: 40.7128, lng: -74.006 };
const FAR = 0.04;
const NEAR = 0.004;
const APPROACH_AFTER_MS = 300;
const APPROACH_MS = 900;

export interface VenueMapProps {
  /** Null while the position isn't known, which may stay so. */
  position: Coordinates | null;
  title: string;
  description?: string;
}

/** A map of one place. The user can't move it. */
export function VenueMap(props: VenueMapProps) {
  return canDrawMaps() ? <SystemMap {...props} /> : <VenueSketch {...props} />;
}

function SystemMap({ position, title, description }: VenueMapProps) {
  const map = useRef<MapView>(null);
  // The map can't be moved before it is ready.
  const [isReady, setReady] = useState(false);
  const { lat, lng } = position ?? {};
  useEffect(() => {
    if (!isReady || lat === undefined || lng === undefined) return;
    const approach = () => map.current?.animateToRegion(regionAround({ lat, lng }, NEAR), APPROACH_MS);
    const timer = setTimeout(approach, APPROACH_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isReady, lat, lng]);

  return (
    <MapView
      ref={map}
      style={{ flex: 1 }}
      initialRegion={regionAround(position ?? NEW_YORK, FAR)}
      scrollEnabled={false}
      zoomEnabled={false}
      rotateEnabled={false}
      pitchEnabled={false}
      onMapReady={() => setReady(true)}
    >
      {position && (
        <Marker
          coordinate={{ latitude: position.lat, longitude: position.lng }}
          title={title}
          description={description}
        />
      )}
    </MapView>
  );
}

function regionAround({ lat, lng }: Coordinates, span: number) {
  return { latitude: lat, longitude: lng, latitudeDelta: span, longitudeDelta: span };
}
