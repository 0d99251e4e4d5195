import type { Ref } from 'react';
import { View, type ViewProps, type ViewStyle } from 'react-native';

import { radii, spacing } from '@/theme/tokens';

import { useColor, type ColorValue } from './useColor';

/** A step of the spacing scale, or a number of points where no step fits. */
type Space = keyof typeof spacing | number;

const ALIGN = { start: 'flex-start', center: 'center', end: 'flex-end', stretch: 'stretch' } as const;
const JUSTIFY = { ...ALIGN, between: 'space-between' } as const;

export interface BoxProps extends ViewProps {
  ref?: Ref<View>;
  /** Space between the children. */
  gap?: Space;
  /** Space inside the box: `pad` on every side, `padX` left and right, `padY` above and below. */
  pad?: Space;
  padX?: Space;
  padY?: Space;
  align?: keyof typeof ALIGN;
  justify?: Exclude<keyof typeof JUSTIFY, 'stretch'>;
  /** Centers the children, both horizontally and vertically. */
  center?: boolean;
  /** Takes the room that is left. */
  fill?: boolean;
  wrap?: boolean;
  /** The greatest width. The box fills a narrower parent, and is centered in a wider one. */
  maxWidth?: number;
  background?: ColorValue;
  /** A thin line around the box, in the color of a card's border or in the given one. */
  border?: boolean | ColorValue;
  radius?: keyof typeof radii;
}

/** Children one below the other. */
export function Column(props: BoxProps) {
  return <Box direction="column" {...props} />;
}

/** Children side by side, centered on their line. */
export function Row(props: BoxProps) {
  return <Box direction="row" align="center" {...props} />;
}

interface DiscProps extends BoxProps {
  size: number;
}

/** A circle with its children in the middle. */
export function Disc({ size, style, ...props }: DiscProps) {
  return <Column center style={[{ width: size, height: size, borderRadius: size / 2 }, style]} {...props} />;
}

function Box({ direction, ...props }: BoxProps & { direction: 'row' | 'column' }) {
  const { gap, pad, padX, padY, align, justify, center, fill, wrap, ...looks } = props;
  const { maxWidth, background, border, radius, style, ...rest } = looks;
  const backgroundColor = useColor(background);
  const borderColor = useColor(border === true ? 'cardBorder' : border || undefined);

  const layout: ViewStyle = { flexDirection: direction };
  if (gap) layout.gap = pointsOf(gap);
  if (pad) layout.padding = pointsOf(pad);
  if (padX) layout.paddingHorizontal = pointsOf(padX);
  if (padY) layout.paddingVertical = pointsOf(padY);
  if (center) layout.alignItems = layout.justifyContent = 'center';
  if (align) layout.alignItems = ALIGN[align];
  if (justify) layout.justifyContent = JUSTIFY[justify];
  if (fill) layout.flex = 1;
  if (wrap) layout.flexWrap = 'wrap';
  // Without this, the lines of a row that wraps would all stand at the top when the row is higher than they are.
  if (wrap && align === 'center') layout.alignContent = 'center';
  if (maxWidth) Object.assign(layout, { width: '100%', maxWidth, alignSelf: 'center' });
  if (background) layout.backgroundColor = backgroundColor;
  if (border) Object.assign(layout, { borderWidth: 1, borderColor });
  if (radius) layout.borderRadius = radii[radius];
  return (
    <View
      // Android removes views that only serve the layout, and then doesn't announce their changes to screen readers.
      collapsable={rest['aria-live'] ? false : undefined}
      style={[layout, style]}
      {...rest}
    />
  );
}

function pointsOf(space: Space): number {
  return typeof space === 'number' ? space : spacing[space];
}
