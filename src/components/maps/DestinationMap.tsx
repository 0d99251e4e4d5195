import { useEffect, useRef, useState } from 'react';
import MapView, { Marker } from 'react-native-maps';

import type { Coordinates } from '@/lib/places/coordinates';
import { canDrawMaps } from '@/services/device/maps';

import { DestinationSketch } from './DestinationSketch';

const SPAN = { latitudeDelta: 0.005, longitudeDelta: 0.005 };
const MARGIN = { top: 60, right: 60, bottom: 60, left: 60 };

export interface DestinationMapProps {
  destination: Coordinates;
  ownPosition: Coordinates | null;
  pinColor: string;
}

/** A still map of the destination. */
export function DestinationMap(props: DestinationMapProps) {
  return canDrawMaps() ? <SystemMap {...props} /> : <DestinationSketch {...props} />;
}

function SystemMap({ destination, ownPosition, pinColor }: DestinationMapProps) {
  const map = useRef<MapView>(null);
  const [ready, setReady] = useState(false);
  const { lat: latitude, lng: longitude } = destination;

  useEffect(() => {
    if (!ready) return;
    if (ownPosition) {
      const own = { latitude: ownPosition.lat, longitude: ownPosition.lng };
      map.current?.fitToCoordinates([own, { latitude, longitude }], { edgePadding: MARGIN, animated: true });
    } else {
      map.current?.animateToRegion({ latitude, longitude, ...SPAN }, 350);
    }
  }, [ready, ownPosition, latitude, longitude]);

  return (
    <MapView
      ref={map}
      style={{ flex: 1 }}
      initialRegion={{ latitude, longitude, ...SPAN }}
      scrollEnabled={false}
      zoomEnabled={false}
      rotateEnabled={false}
      pitchEnabled={false}
      showsUserLocation
      onMapReady={() => setReady(true)}
    >
      <Marker coordinate={{ latitude, longitude }} pinColor={pinColor} />
    </MapView>
  );
}
