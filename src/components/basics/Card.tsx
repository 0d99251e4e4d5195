import { Column, type BoxProps } from './Box';

/** Holds what belongs together, on a ground of its own. */
export function Card(props: BoxProps) {
  return <Column background="surface" border radius="md" pad="md" gap="sm" {...props} />;
}
