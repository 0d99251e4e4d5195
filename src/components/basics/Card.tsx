import { tint } from '@/theme/tint';

import { Column, Row, type BoxProps } from './Box';
import { useColor, type ColorValue } from './useColor';

interface CardProps extends BoxProps {
  /** Its parts stand side by side. */
  isRow?: boolean;
  /** Its ground and line are shades of this colour. */
  tone?: ColorValue;
}

/** Holds what belongs together, on a ground of its own. On a sheet it needs the ground `card`. */
export function Card({ isRow, tone, ...props }: CardProps) {
  const Box = isRow ? Row : Column;
  const shade = useColor(tone);
  return (
    <Box
      background={shade ? tint(shade, '1A') : 'surface'}
      border={shade ? tint(shade, '66') : true}
      radius="md"
      pad="md"
      gap="sm"
      {...props}
    />
  );
}
