import { View } from 'react-native';

import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { Row } from './Box';
import { Text } from './Text';
import { useColor, type ColorValue } from './useColor';

export type BadgeTone = 'neutral' | 'info' | 'success' | 'warning' | 'danger';

const TONES: Record<BadgeTone, ColorValue> = {
  neutral: 'iconMuted',
  info: colors.blue[400],
  success: 'success',
  warning: 'alert',
  danger: 'destructive',
};

/** A state in a word or two. The dot carries the colour, so that the word stays readable in the sun. */
export function Badge({ label, tone = 'neutral' }: { label: string; tone?: BadgeTone }) {
  const color = useColor(TONES[tone]);
  return (
    <Row>
      <Row
        gap={6}
        padX={10}
        padY="xs"
        background={tint(color, '22')}
        style={{ borderRadius: 12, flexShrink: 1 }}
      >
        <View style={{ width: 8, height: 8, borderRadius: 4, backgroundColor: color }} />
        <Text shrink size="caption" weight="semiBold">
          {label}
        </Text>
      </Row>
    </Row>
  );
}
