import type { ViewStyle } from 'react-native';

import { radii, spacing } from '@/theme/tokens';

import { Touchable, type TouchableProps } from './Touchable';
import { useColor, type ColorValue } from './useColor';

interface TouchableCardProps extends TouchableProps {
  background?: ColorValue;
}

/** A framed card that is tapped as a whole. */
export function TouchableCard({ background = 'surface', style, ...rest }: TouchableCardProps) {
  const backgroundColor = useColor(background);
  const borderColor = useColor('cardBorder');
  const looks: ViewStyle = {
    // Beside a higher card, the content stays at the top.
    justifyContent: 'flex-start',
    padding: spacing.md,
    borderWidth: 1,
    borderRadius: radii.md,
    backgroundColor,
    borderColor,
  };
  return <Touchable style={[looks, style]} {...rest} />;
}
