/*
 * Draws the body with its regions and markers as an SVG and lays invisible buttons over it to take
 * the taps. Drawing and buttons get their geometry from the same `shapeIn` and `boundsOf`, which
 * keeps them aligned: the SVG works in the units of its view box, while the buttons multiply by
 * `SCALE`. The parent owns the selection and the markers, and a tap only reports the region.
 */
import { View } from 'react-native';
import Svg, { Circle, Ellipse, G, Line, Path, Rect } from 'react-native-svg';

import { Column, Disc } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { MIN_TOUCH_SIZE, Touchable } from '@/components/basics/Touchable';
import { useColor, useInk } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { BODY_PATH } from './bodyPath';
import {
  BODY_HEIGHT,
  BODY_REGIONS,
  BODY_WIDTH,
  boundsOf,
  shapeIn,
  type BodyRegion,
  type BodyShape,
  type BodySide,
} from './bodyRegions';

/** A colored dot on a region of the body. */
export interface BodyMapMarker {
  id: string;
  /**
   * Must be the id of an entry in `BODY_REGIONS`, with its side where it has one, such as
   * "elbow_l". For an unknown id no dot is drawn.
   */
  regionId: string;
  /**
   * The dot appears only in this view, even if the region can be seen in both.
   */
  bodySide: BodySide;
  color: string;
}

interface BodyFigureProps {
  side: BodySide;
  /** The regions that can be tapped, in the order of drawing. */
  regions: readonly BodyRegion[];
  /**
   * With undefined, no region is highlighted.
   */
  selectedId: string | undefined;
  markers: readonly BodyMapMarker[];
  onPress: (region: BodyRegion) => void;
}

/**
 * Screen units per drawing unit: the space of 200 by 360 becomes 320 by 576. The view and the
 * buttons both use it, so they grow together.
 */
const SCALE = 1.6;
const SPACE = `0 0 ${BODY_WIDTH} ${BODY_HEIGHT}`;

/** A patient from the front or from behind. */
export function BodyFigure({ side, regions, selectedId, markers, onPress }: BodyFigureProps) {
  // The buttons come after the SVG and so lie on top of it. Where two buttons overlap, the one
  // later in `regions` gets the tap.
  return (
    <View style={{ width: BODY_WIDTH * SCALE, height: BODY_HEIGHT * SCALE, alignSelf: 'center' }}>
      <Svg width="100%" height="100%" viewBox={SPACE}>
        <BodyOutlineSVG side={side} />
        {regions.map((region) => (
          <RegionShape key={region.id} shape={shapeIn(region, side)} isSelected={region.id === selectedId} />
        ))}
        {markers.map((marker) => marker.bodySide === side && <MarkerDot key={marker.id} marker={marker} />)}
      </Svg>
      {regions.map((region) => (
        <RegionButton key={region.id} region={region} side={side} onPress={() => onPress(region)} />
      ))}
      <SideMark text={side === 'anterior' ? 'Right' : 'Left'} edge="left" />
      <SideMark text={side === 'anterior' ? 'Left' : 'Right'} edge="right" />
    </View>
  );
}

/**
 * The outline path begins at the neck, so the head is an ellipse of its own, drawn second to cover
 * the top of the neck. The dashed line down the middle of the back is what tells the two views
 * apart.
 */
function BodyOutlineSVG({ side }: { side: BodySide }) {
  const line = useInk('textMuted', 'icon');
  const ground = useColor('card');
  const dashes = { stroke: line, strokeWidth: 0.8, strokeDasharray: '3 3' };
  return (
    <G>
      <Path d={BODY_PATH} fill={ground} stroke={line} strokeWidth={1.5} strokeLinejoin="round" />
      <Ellipse cx={100} cy={32} rx={22} ry={26} fill={ground} stroke={line} strokeWidth={1.5} />
      <Line x1={74} x2={126} y1={170} y2={170} {...dashes} />
      {side === 'posterior' && <Line x1={100} x2={100} y1={75} y2={169} opacity={0.6} {...dashes} />}
    </G>
  );
}

function RegionShape({ shape, isSelected }: { shape: BodyShape; isSelected: boolean }) {
  const edge = useInk(colors.hvBlue, 'icon');
  return (
    <Shape
      shape={shape}
      fill={tint(edge, isSelected ? '80' : '28')}
      stroke={edge}
      strokeWidth={isSelected ? 2.5 : 1.2}
    />
  );
}

/**
 * Puts the dot in the middle of the region's bounds. The left elbow has its center at x 44 on the
 * back view and at 200 - 44 = 156 on the front. Markers that share a region and a side land on the
 * same spot and cover each other.
 */
function MarkerDot({ marker: { regionId, bodySide, color } }: { marker: BodyMapMarker }) {
  const region = BODY_REGIONS.find(({ id }) => id === regionId);
  if (!region) return null;
  const { x, y, width, height } = boundsOf(shapeIn(region, bodySide));
  const center = { cx: x + width / 2, cy: y + height / 2 };
  return (
    <>
      <Circle {...center} r={5} fill={color} opacity={0.9} />
      <Circle {...center} r={8} fill="none" stroke={color} strokeWidth={1.5} opacity={0.6} />
    </>
  );
}

interface ShapeProps {
  shape: BodyShape;
  fill: string;
  stroke: string;
  strokeWidth: number;
}

function Shape({ shape, ...look }: ShapeProps) {
  // Without `type`, what is left of the shape is just the geometry. It is spread onto the SVG
  // element, so the fields of `BodyShape` must keep the names of the SVG attributes.
  const { type, ...place } = shape;
  if (type === 'circle') return <Circle {...place} {...look} />;
  if (type === 'ellipse') return <Ellipse {...place} {...look} />;
  return <Rect {...place} {...look} />;
}

interface RegionButtonProps {
  region: BodyRegion;
  side: BodySide;
  onPress: () => void;
}

/** Takes the taps on a region, and also those beside it if the region is small. */
function RegionButton({ region, side, onPress }: RegionButtonProps) {
  const { x, y, width, height } = boundsOf(shapeIn(region, side));
  // Width and height are raised separately, so a long, thin region may grow in one direction only.
  const size = {
    width: Math.max(width * SCALE, MIN_TOUCH_SIZE),
    height: Math.max(height * SCALE, MIN_TOUCH_SIZE),
  };
  // The button is placed from the region's center, so any extra size spreads evenly to both sides.
  // For the chest at its plain size, the center (100, 102) becomes (160, 163.2) and the size 102.4
  // by 83.2, which gives left 108.8 and top 121.6.
  return (
    <Touchable
      accessibilityLabel={region.label}
      onPress={onPress}
      style={{
        position: 'absolute',
        left: (x + width / 2) * SCALE - size.width / 2,
        top: (y + height / 2) * SCALE - size.height / 2,
        ...size,
      }}
    />
  );
}

/** Marks the patient's left or right, which must not be taken for the viewer's. */
function SideMark({ text, edge }: { text: 'Left' | 'Right'; edge: 'left' | 'right' }) {
  // `edge` serves as the style key that pins the mark to its side of the figure. The disc and the
  // column have fixed widths, so the text may grow to 1.3 times its size at most.
  return (
    <Column align="center" gap={2} style={{ position: 'absolute', top: 8, [edge]: 0, width: 92 }}>
      <Disc size={44} background="textPrimary">
        <Text size="title" weight="bold" color="background" maxFontSizeMultiplier={1.3}>
          {text[0]}
        </Text>
      </Disc>
      <Text size="caption" weight="semiBold" align="center" maxFontSizeMultiplier={1.3}>
        {`Patient’s ${text.toLowerCase()}`}
      </Text>
    </Column>
  );
}
