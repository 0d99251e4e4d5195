import { useAppSettings } from '../theme/AppSettings';
import type { ThemeColor } from '../theme/tokens';

/** A colour of the theme by its name, or any other colour as it is. */
export type ColorValue = ThemeColor | `#${string}`;

export function useColor(color: ColorValue): string {
  const { theme } = useAppSettings();
  return color.startsWith('#') ? color : theme[color as ThemeColor];
}
