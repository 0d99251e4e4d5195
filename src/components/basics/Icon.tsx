import Ionicons from '@expo/vector-icons/Ionicons';
import type { ComponentProps } from 'react';

import { useInk, type ColorValue } from './useColor';

export type IconName = ComponentProps<typeof Ionicons>['name'];

interface IconProps {
  name: IconName;
  size?: number;
  color?: ColorValue;
}

/** A picture beside a text or inside a labelled control; screen readers pass over it. */
export function Icon({ name, size = 20, color = 'iconPrimary' }: IconProps) {
  return <Ionicons name={name} size={size} color={useInk(color, 'icon')} aria-hidden />;
}
