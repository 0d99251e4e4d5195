import { Column, Row, type BoxProps } from './Box';

interface CardProps extends BoxProps {
  /** Its parts stand side by side. */
  isRow?: boolean;
}

/** Holds what belongs together, on a ground of its own. On a sheet it needs the ground `card`. */
export function Card({ isRow, ...props }: CardProps) {
  const Box = isRow ? Row : Column;
  return <Box background="surface" border radius="md" pad="md" gap="sm" {...props} />;
}
