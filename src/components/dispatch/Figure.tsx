import type { ViewStyle } from 'react-native';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import type { ColorValue } from '../basics/useColor';

interface FigureProps {
  value: string | number;
  label: string;
  color?: ColorValue;
  style?: ViewStyle;
}

/** A number above what it counts. */
export function Figure({ value, label, color = 'textPrimary', style }: FigureProps) {
  return (
    <Column accessible align="center" style={style}>
      <Text size="title" weight="bold" align="center" color={color}>
        {value}
      </Text>
      <Text size="note" align="center" color="textSecondary">
        {label}
      </Text>
    </Column>
  );
}
