import { memo, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import Svg, { Circle, G, Path } from 'react-native-svg';

import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { useColor } from '@/components/basics/useColor';
import type { Coordinates } from '@/lib/places/coordinates';
import { whileSeen } from '@/lib/whileSeen';
import { colors, spacing } from '@/theme/tokens';

import { GridLines } from '../sketchParts';
import { useOwnPosition } from '../useOwnPosition';
import {
  CLOSE_SPAN,
  pointAt,
  siteMargins,
  viewOfAll,
  withinReach,
  type DrawnView,
  type Point,
  type Size,
} from './mapView';
import { PlaceLabel } from './PlaceLabel';
import type { SiteMapProps, SitePin } from './SiteMap';
import type { ZoneShape } from './siteZones';
import { useMapGestures } from './useMapGestures';

/** A tap this close to a pin selects it: a finger needn't hit the pin exactly. */
const TAP_RADIUS = 24;
const PIN_RADIUS = 8;
const BUTTON_HEIGHT = 48;
const BUTTONS_HEIGHT = 2 * BUTTON_HEIGHT + spacing.sm;

/** Takes the place of a map that can't be drawn. It shows how the places and areas of the site lie to each other. */
export function SiteSketch(props: SiteMapProps) {
  const [size, setSize] = useState<Size | null>(null);
  return (
    <Column
      fill
      background="inputBackground"
      style={{ overflow: 'hidden' }}
      onLayout={whileSeen(({ width, height }) => setSize({ width, height }))}
    >
      {size && props.extent.length > 0 && <Drawing {...props} size={size} />}
    </Column>
  );
}

function Drawing({ size, ...site }: SiteMapProps & { size: Size }) {
  const { shapes, pins, selected, turn, extent, free, onPin, onTapAway } = site;
  const [view, setView] = useState(() => viewOfAll(extent, size, siteMargins(size.height)));
  const [shownTurn, setShownTurn] = useState(0);
  if (selected && turn !== shownTurn) {
    setShownTurn(turn);
    setView({ center: selected.position, scale: size.height / CLOSE_SPAN / 2 });
  }
  const own = useOwnPosition();
  const spare = { width: size.width / 4, height: size.height / 4 };
  const { handlers, transform } = useMapGestures({ view, size, spare, onChange: setView, onTap: tap });

  function tap(at: Point) {
    const distanceTo = ({ position }: SitePin) => {
      const { x, y } = pointAt(view, position);
      return Math.hypot(x - at.x, y - at.y);
    };
    const near = pins.filter((pin) => distanceTo(pin) < TAP_RADIUS);
    const [pin] = near.sort((a, b) => distanceTo(a) - distanceTo(b));
    if (pin) onPin(pin.id);
    else onTapAway();
  }

  const enlarge = (factor: number) =>
    setView(({ center, scale }) => ({ center, scale: withinReach(scale * factor, size) }));

  return (
    <>
      <View accessible accessibilityLabel="Map of the site" role="img" style={{ flex: 1 }} {...handlers}>
        <Animated.View
          style={{
            position: 'absolute',
            left: -spare.width,
            top: -spare.height,
            right: -spare.width,
            bottom: -spare.height,
            pointerEvents: 'none',
            transform,
          }}
        >
          <Ground view={view} size={size} shapes={shapes} pins={pins} own={own} />
          {selected && <SelectedPlace at={pointAt(view, selected.position)} place={selected} />}
        </Animated.View>
      </View>
      <Enlarging height={size.height} free={free} onEnlarge={enlarge} />
    </>
  );
}

interface EnlargingProps extends Pick<SiteMapProps, 'free'> {
  height: number;
  onEnlarge: (factor: number) => void;
}

/** The zoom buttons. They stand beside the middle of the map, or where its edge is free. */
function Enlarging({ height, free, onEnlarge }: EnlargingProps) {
  const isLow = free.bottom - free.top < BUTTONS_HEIGHT;
  const Buttons = isLow ? Row : Column;
  const lowest = free.bottom - (isLow ? BUTTON_HEIGHT : BUTTONS_HEIGHT);
  const top = Math.max(free.top, Math.min(height * 0.45, lowest));
  return (
    <Buttons gap="sm" style={{ position: 'absolute', right: 16, top }}>
      <IconButton icon="add" label="Zoom in" background="card" onPress={() => onEnlarge(2)} />
      <IconButton icon="remove" label="Zoom out" background="card" onPress={() => onEnlarge(0.5)} />
    </Buttons>
  );
}

interface GroundProps {
  view: DrawnView;
  size: Size;
  shapes: readonly ZoneShape[];
  pins: readonly SitePin[];
  own: Coordinates | null;
}

const Ground = memo(function Ground({ view, size, shapes, pins, own }: GroundProps) {
  const { width, height } = size;
  const at = (place: Coordinates) => pointAt(view, place);
  const pinColors = new Set(pins.map(({ color }) => color));
  const ownPoint = own && at(own);
  const rim = useColor('card');
  return (
    <Svg width="100%" height="100%">
      <GridLines />
      <G x={width * 0.75} y={height * 0.75}>
        {shapes.map(({ id, kind, points, stroke, strokeWidth, dashes, fill }) => {
          const places = points.map(at);
          if (kind === 'dot') {
            return <Path key={id} d={discAt(places[0]!, 5)} fill={stroke} stroke={rim} strokeWidth={1} />;
          }
          return (
            <Path
              key={id}
              d={`M${places.map(({ x, y }) => `${round(x)} ${round(y)}`).join('L')}${kind === 'area' ? 'Z' : ''}`}
              fill={kind === 'area' ? fill : 'none'}
              stroke={stroke}
              strokeWidth={strokeWidth}
              strokeDasharray={dashes}
            />
          );
        })}
        {/* All pins of a color are one path: hundreds of them would be slow to draw one by one. */}
        {[...pinColors].map((color) => (
          <Path
            key={color}
            d={pins
              .filter((pin) => pin.color === color)
              .map(({ position }) => discAt(at(position), PIN_RADIUS))
              .join('')}
            fill={color}
            stroke={colors.white}
            strokeWidth={2}
          />
        ))}
        {ownPoint && (
          <Circle
            cx={ownPoint.x}
            cy={ownPoint.y}
            r={7}
            fill={colors.blue[500]}
            stroke={colors.white}
            strokeWidth={3}
          />
        )}
      </G>
    </Svg>
  );
});

const round = (length: number) => Math.round(length * 10) / 10;

function discAt({ x, y }: Point, radius: number): string {
  const half = `a${radius} ${radius} 0 1 0`;
  return `M${round(x - radius)} ${round(y)}${half} ${2 * radius} 0${half} ${-2 * radius} 0Z`;
}

const LABEL_WIDTH = 240;
const LABEL_HEIGHT = 60;

function SelectedPlace({ at, place }: { at: Point; place: SitePin }) {
  return (
    <View style={[StyleSheet.absoluteFill, { alignItems: 'center', justifyContent: 'center' }]}>
      <View
        style={{
          width: LABEL_WIDTH,
          height: LABEL_HEIGHT,
          justifyContent: 'flex-end',
          // Puts the middle of the pin, and not that of the label, on the place.
          transform: [{ translateX: at.x }, { translateY: at.y - LABEL_HEIGHT / 2 + PIN_RADIUS }],
        }}
      >
        <PlaceLabel name={place.name} color={place.color} />
      </View>
    </View>
  );
}
