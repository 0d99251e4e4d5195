import type { Ref } from 'react';
import { View, type ViewProps, type ViewStyle } from 'react-native';

import { radii, spacing } from '../theme/tokens';
import { useColor, type ColorValue } from './useColor';

type Space = keyof typeof spacing;

const ALIGN = { start: 'flex-start', center: 'center', end: 'flex-end', stretch: 'stretch' } as const;
const JUSTIFY = { ...ALIGN, between: 'space-between' } as const;

export interface BoxProps extends ViewProps {
  ref?: Ref<View>;
  /** Space between the children. */
  gap?: Space;
  /** Space inside, on every side or across and along. */
  pad?: Space;
  padX?: Space;
  padY?: Space;
  align?: keyof typeof ALIGN;
  justify?: Exclude<keyof typeof JUSTIFY, 'stretch'>;
  /** Takes the room that is left. */
  fill?: boolean;
  wrap?: boolean;
  background?: ColorValue;
  /** A thin line around it in the card border's colour, or another. */
  border?: boolean | ColorValue;
  radius?: keyof typeof radii;
}

/** Children one below the other. */
export function Column(props: BoxProps) {
  return <Box direction="column" {...props} />;
}

/** Children side by side, centred on their line. */
export function Row(props: BoxProps) {
  return <Box direction="row" align="center" {...props} />;
}

function Box({ direction, ...props }: BoxProps & { direction: 'row' | 'column' }) {
  const { gap, pad, padX, padY, align, justify, fill, wrap, background, border, radius, style, ...rest } =
    props;
  const fillColor = useColor(background ?? 'surface');
  const lineColor = useColor(typeof border === 'string' ? border : 'cardBorder');

  const layout: ViewStyle = { flexDirection: direction };
  if (gap) layout.gap = spacing[gap];
  if (pad) layout.padding = spacing[pad];
  if (padX) layout.paddingHorizontal = spacing[padX];
  if (padY) layout.paddingVertical = spacing[padY];
  if (align) layout.alignItems = ALIGN[align];
  if (justify) layout.justifyContent = JUSTIFY[justify];
  if (fill) layout.flex = 1;
  if (wrap) layout.flexWrap = 'wrap';
  if (background) layout.backgroundColor = fillColor;
  if (border) Object.assign(layout, { borderWidth: 1, borderColor: lineColor });
  if (radius) layout.borderRadius = radii[radius];
  return <View style={[layout, style]} {...rest} />;
}
