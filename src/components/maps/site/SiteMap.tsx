import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useWindowDimensions } from 'react-native';
import MapView, { Marker, Polygon, Polyline } from 'react-native-maps';

import { Disc } from '@/components/basics/Box';
import type { Coordinates } from '@/lib/places/coordinates';
import { canDrawMaps } from '@/services/device/maps';
import { colors } from '@/theme/tokens';

import { CLOSE_SPAN, siteMargins } from './mapView';
import { PlaceLabel } from './PlaceLabel';
import { SiteSketch } from './SiteSketch';
import type { ZoneShape } from './siteZones';

export interface SitePin {
  id: string;
  name: string;
  color: string;
  position: Coordinates;
}

export interface SiteMapProps {
  shapes: readonly ZoneShape[];
  pins: readonly SitePin[];
  selected: SitePin | null;
  /** Whenever this number changes, the map brings the selected place to its middle. */
  turn: number;
  /** All positions that belong to the site. The map shows them all at first. */
  extent: readonly Coordinates[];
  /** The part of the map's right edge that nothing covers, from its top to its bottom. */
  free: { top: number; bottom: number };
  onPin: (id: string) => void;
  onTapAway: () => void;
}

const APPROACH_MS = 500;
const FITTED_AFTER_MS = 100;

/** A map of an event's grounds, which can be moved and enlarged. */
export function SiteMap(props: SiteMapProps) {
  return canDrawMaps() ? <SystemMap {...props} /> : <SiteSketch {...props} />;
}

function SystemMap({ shapes, pins, selected, turn, extent, onPin, onTapAway }: SiteMapProps) {
  const map = useRef<MapView>(null);
  // The map can't be moved before it is ready.
  const [isReady, setReady] = useState(false);
  const hasExtent = extent.length > 0;
  const edgePadding = siteMargins(useWindowDimensions().height);
  const fit = useEffectEvent(() =>
    map.current?.fitToCoordinates(extent.map(toPosition), { edgePadding, animated: false }),
  );
  useEffect(() => {
    if (!isReady || !hasExtent) return;
    const timer = setTimeout(() => fit(), FITTED_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isReady, hasExtent]);

  const approach = useEffectEvent(() => {
    if (!selected) return;
    const span = { latitudeDelta: CLOSE_SPAN, longitudeDelta: CLOSE_SPAN };
    map.current?.animateToRegion({ ...toPosition(selected.position), ...span }, APPROACH_MS);
  });
  useEffect(() => {
    if (isReady) approach();
  }, [isReady, turn]);

  return (
    <MapView
      ref={map}
      style={{ flex: 1 }}
      showsUserLocation
      showsMyLocationButton={false}
      toolbarEnabled={false}
      onMapReady={() => setReady(true)}
      onPress={({ nativeEvent }) => {
        if (nativeEvent.action !== 'marker-press') onTapAway();
      }}
    >
      {shapes.map((shape) => (
        <Zone key={shape.id} shape={shape} />
      ))}
      {pins.map(({ id, name, color, position }) => (
        <Marker
          key={id}
          coordinate={toPosition(position)}
          anchor={MIDDLE}
          tracksViewChanges={false}
          accessibilityLabel={name}
          onPress={() => onPin(id)}
        >
          <Disc size={18} background={color as `#${string}`} style={RIM} />
        </Marker>
      ))}
      {selected && <SelectedMarker key={selected.id} place={selected} />}
    </MapView>
  );
}

const MIDDLE = { x: 0.5, y: 0.5 };
const RIM = { borderWidth: 2, borderColor: colors.white };

function Zone({ shape: { kind, points, stroke, strokeWidth, dashes, fill } }: { shape: ZoneShape }) {
  const coordinates = points.map(toPosition);
  const line = { coordinates, strokeColor: stroke, strokeWidth, lineDashPattern: dashes };
  if (kind === 'area') return <Polygon {...line} fillColor={fill} />;
  if (kind === 'line') return <Polyline {...line} />;
  return (
    <Marker coordinate={coordinates[0]!} anchor={MIDDLE} tracksViewChanges={false}>
      <Disc size={10} background={stroke as `#${string}`} style={{ ...RIM, borderWidth: 1 }} />
    </Marker>
  );
}

/**
 * The marker of the selected place. It becomes a still picture once its label has been laid out, because a live marker slows
 * the map down.
 */
function SelectedMarker({ place }: { place: SitePin }) {
  const [isDrawn, setDrawn] = useState(false);
  return (
    <Marker
      coordinate={toPosition(place.position)}
      anchor={{ x: 0.5, y: 1 }}
      zIndex={1}
      tracksViewChanges={!isDrawn}
    >
      <PlaceLabel name={place.name} color={place.color} onLayout={() => setDrawn(true)} />
    </Marker>
  );
}

const toPosition = ({ lat, lng }: Coordinates) => ({ latitude: lat, longitude: lng });
