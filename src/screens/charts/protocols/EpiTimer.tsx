import { StyleSheet, View } from 'react-native';
import Svg, { Circle } from 'react-native-svg';

import { Column } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor, useStatusInk } from '@/components/basics/useColor';

import { EPI_SECONDS } from './useCardiacArrest';
import { formatElapsed } from './protocolSteps';

const SIZE = 80;
const RADIUS = 34;
const LENGTH = 2 * Math.PI * RADIUS;
const SOON_SECONDS = 30;

interface EpiTimerProps {
  secondsRemaining: number;
  isActive: boolean;
}

/** A ring that empties until the next dose is due. */
export function EpiTimer({ secondsRemaining, isActive }: EpiTimerProps) {
  const track = useColor('cardBorder');
  const muted = useColor('textMuted');
  const running = secondsRemaining <= SOON_SECONDS ? '#ef4444' : '#22c55e';
  const color = isActive ? running : muted;
  const ink = useStatusInk(running);
  const left = isActive ? Math.max(0, secondsRemaining / EPI_SECONDS) : 1;
  const ring = { cx: SIZE / 2, cy: SIZE / 2, r: RADIUS, strokeWidth: 4, fill: 'none' };
  return (
    <View style={{ width: SIZE, height: SIZE }}>
      <Svg width={SIZE} height={SIZE} aria-hidden>
        <Circle {...ring} stroke={track} />
        <Circle
          {...ring}
          stroke={color}
          strokeLinecap="round"
          strokeDasharray={LENGTH}
          strokeDashoffset={LENGTH * (1 - left)}
          transform={`rotate(-90 ${SIZE / 2} ${SIZE / 2})`}
        />
      </Svg>
      <Column center style={StyleSheet.absoluteFill}>
        {isActive ? (
          <Text
            weight="bold"
            color={ink}
            maxFontSizeMultiplier={1.3}
            style={{ fontVariant: ['tabular-nums'] }}
          >
            {formatElapsed(secondsRemaining)}
          </Text>
        ) : (
          <Icon name="checkmark" size={28} color="textMuted" />
        )}
      </Column>
    </View>
  );
}
