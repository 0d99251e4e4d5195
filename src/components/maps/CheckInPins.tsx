import { useEffect, useRef, useState } from 'react';
import SystemMapView, { Marker, type MapMarker } from 'react-native-maps';

import type { Coordinates } from '@/lib/places/coordinates';
import { canDrawMaps } from '@/services/device/maps';

import { CheckInSketch } from './CheckInSketch';
import { closeViewOf, viewOfBoth, type MapView } from './checkInView';

const APPROACH_MS = 400;
const NAME_AFTER_MS = 450;

export interface Pin {
  id: 'in' | 'out';
  title: string;
  color: `#${string}`;
  position: Coordinates;
}

export interface CheckInPinsProps {
  /** The check-in, and the check-out where there is one. */
  pins: readonly Pin[];
  /** The pin that the map shows from close by. */
  focused: Pin['id'] | null;
}

export function CheckInPins(props: CheckInPinsProps) {
  return canDrawMaps() ? <SystemMap {...props} /> : <CheckInSketch {...props} />;
}

function SystemMap({ pins, focused }: CheckInPinsProps) {
  const map = useRef<SystemMapView>(null);
  const markers = useRef<Partial<Record<Pin['id'], MapMarker | null>>>({});
  const target = pins.find(({ id }) => id === focused)?.position;
  const { lat, lng } = target ?? {};
  // The map can't be moved before it is ready.
  const [isReady, setReady] = useState(false);

  useEffect(() => {
    if (!isReady || !focused || lat === undefined || lng === undefined) return;
    map.current?.animateToRegion(regionOf(closeViewOf({ lat, lng })), APPROACH_MS);
    const timer = setTimeout(() => markers.current[focused]?.showCallout(), NAME_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isReady, focused, lat, lng]);

  return (
    <SystemMapView
      ref={map}
      style={{ flex: 1 }}
      initialRegion={regionOf(viewOfBoth(pins[0]!.position, pins[1]?.position ?? null))}
      scrollEnabled={false}
      zoomEnabled={false}
      rotateEnabled={false}
      pitchEnabled={false}
      onMapReady={() => setReady(true)}
    >
      {pins.map(({ id, title, color, position }) => (
        <Marker
          key={id}
          ref={(marker) => void (markers.current[id] = marker)}
          coordinate={{ latitude: position.lat, longitude: position.lng }}
          pinColor={color}
          title={title}
        />
      ))}
    </SystemMapView>
  );
}

function regionOf({ center, latSpan, lngSpan }: MapView) {
  return { latitude: center.lat, longitude: center.lng, latitudeDelta: latSpan, longitudeDelta: lngSpan };
}
