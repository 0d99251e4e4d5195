import { useEffect, useRef, useState } from 'react';
import { View, type NativeTouchEvent, type ViewStyle } from 'react-native';

import { SEVERITY_COLORS } from '@/api/charts/rules/vitalSigns';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { MIN_TOUCH_SIZE } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';

import { allowTapAfterSwipe } from './swipes';
import { valueAt } from './valueAt';

const TRACK = 16;
const DOT = 30;
const RING = '#1C1C1C';
/** Keeps a browser from taking a quick finger on the bar for a swipe "back", and a mouse for one that selects text. */
const dragInBrowsers = { touchAction: 'none', userSelect: 'none' } as ViewStyle;

/** The range of a vital sign, as it is drawn. */
export interface Scale {
  min: number;
  max: number;
  /** The colored bands. `flex` is the size of the range that a band covers. */
  zones: readonly { flex: number; color: string }[];
  /** The values at both ends, and at the bounds between the zones. */
  labels: readonly string[];
  /** For a meter that reads only "LO" and "HI" beyond its ends. */
  loHi?: boolean;
  /** False for values with a decimal, such as a temperature. */
  snapToInt?: boolean;
}

interface SeverityBarProps extends Scale {
  /** The vital sign, for screen readers. */
  name: string;
  value: number | null;
  dotColor: string;
  onValueChange?: (value: number) => void;
}

/** A scale of colored bands with a dot at the value, which a finger can move. */
export function SeverityBar({ name, value, min, max, dotColor, loHi = false, ...scale }: SeverityBarProps) {
  const { zones, labels, onValueChange, snapToInt = true } = scale;
  const track = useRef<View>(null);
  const [width, setWidth] = useState(0);
  /** The finger that moves the dot. All others are reported too, wherever on the screen they are. */
  const finger = useRef<string | null>(null);
  const part = value === null ? 0 : Math.min(Math.max((value - min) / (max - min), 0), 1);

  useEffect(() => allowTapAfterSwipe(track.current), []);

  /**
   * Measures the bar each time: nothing reports that it has only moved, such as on a turned tablet. `measureInWindow` would
   * answer too late in browsers, after the next tap.
   */
  function drag({ pageX }: Pick<NativeTouchEvent, 'pageX'>) {
    const { left = 0, width = 0 } = track.current?.getBoundingClientRect() ?? {};
    if (width > 0) onValueChange?.(valueAt((pageX - left) / width, { min, max, snapToInt }));
  }
  const movesDot = ({ identifier }: Pick<NativeTouchEvent, 'identifier'>) => identifier === finger.current;
  const step = (by: number) => onValueChange?.(Math.min(Math.max((value ?? min) + by, min), max));

  return (
    <Column gap="xs">
      <View
        ref={track}
        accessible
        accessibilityRole="adjustable"
        accessibilityLabel={name}
        accessibilityValue={{ min, max, now: value ?? undefined }}
        accessibilityActions={[{ name: 'increment' }, { name: 'decrement' }]}
        onAccessibilityAction={({ nativeEvent }) => step(nativeEvent.actionName === 'increment' ? 1 : -1)}
        onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}
        onStartShouldSetResponder={() => onValueChange !== undefined}
        onResponderTerminationRequest={() => false}
        onResponderGrant={({ nativeEvent }) => {
          finger.current = nativeEvent.identifier;
          drag(nativeEvent);
        }}
        onResponderMove={({ nativeEvent }) => {
          const touch = nativeEvent.touches.find(movesDot);
          if (touch) drag(touch);
        }}
        onResponderEnd={({ nativeEvent }) => {
          // Android gives the next finger the same identifier, and reports it here as long as another one rests.
          if (!nativeEvent.touches.some(movesDot)) finger.current = null;
        }}
        style={{ ...dragInBrowsers, height: MIN_TOUCH_SIZE, marginVertical: -6, justifyContent: 'center' }}
      >
        <Row style={{ height: TRACK, borderRadius: TRACK / 2, overflow: 'hidden' }} pointerEvents="none">
          {zones.map(({ flex, color }) => (
            <View key={color + flex} style={{ flex, height: TRACK, backgroundColor: color, opacity: 0.5 }} />
          ))}
        </Row>
        {value !== null && (
          <View
            pointerEvents="none"
            style={[
              dotAt(part),
              { backgroundColor: dotColor, borderWidth: loHi ? 3 : 2 },
              loHi && glow(dotColor),
            ]}
          />
        )}
      </View>
      {loHi && (
        <Row justify="between">
          <SeverityName text="LO" />
          <SeverityName text="HI" />
        </Row>
      )}
      <Bounds zones={zones} labels={labels} isNarrow={width < NARROW} />
    </Column>
  );
}

const SeverityName = ({ text }: { text: string }) => (
  <Text size="label" weight="bold" color={useStatusInk(SEVERITY_COLORS.critical)}>
    {text}
  </Text>
);

/** The widest label fits into this width. */
const LABEL_WIDTH = 60;
/** On a narrower scale, labels of the usual size would touch each other. */
const NARROW = 300;

interface BoundsProps extends Pick<SeverityBarProps, 'zones' | 'labels'> {
  isNarrow: boolean;
}

/** The labels below the scale. Each stands where two bands meet, or at an end. */
function Bounds({ zones, labels, isNarrow }: BoundsProps) {
  const whole = sumOf(zones);
  return (
    <View aria-hidden style={{ height: 18 }}>
      {labels.map((label, index) => {
        const isFirst = index === 0;
        const isLast = index === labels.length - 1;
        return (
          <Text
            key={label}
            size={isNarrow ? 'tiny' : 'caption'}
            color="textSecondary"
            align={isFirst ? 'left' : isLast ? 'right' : 'center'}
            maxFontSizeMultiplier={1}
            style={{
              position: 'absolute',
              width: LABEL_WIDTH,
              left: `${(sumOf(zones.slice(0, index)) / whole) * 100}%`,
              marginLeft: isFirst ? 0 : isLast ? -LABEL_WIDTH : -LABEL_WIDTH / 2,
            }}
          >
            {label}
          </Text>
        );
      })}
    </View>
  );
}

const sumOf = (zones: SeverityBarProps['zones']) => zones.reduce((sum, { flex }) => sum + flex, 0);

const dotAt = (part: number): ViewStyle => ({
  position: 'absolute',
  left: `${part * 100}%`,
  marginLeft: -DOT / 2,
  width: DOT,
  height: DOT,
  borderRadius: DOT / 2,
  borderColor: RING,
});

const glow = (color: string): ViewStyle => ({ boxShadow: `0 0 12px ${color}` });
