import { tint } from '@/theme/tint';

import { Column, Row, type BoxProps } from './Box';
import { useColor, type ColorValue } from './useColor';

interface CardProps extends BoxProps {
  /** Its parts stand side by side. */
  isRow?: boolean;
  /** The card's background and border are shades of this color. */
  tone?: ColorValue;
}

/** Holds what belongs together, on a background of its own. On a sheet, a card needs the background `card` to stand out. */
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
