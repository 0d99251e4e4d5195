import { useAppSettings } from '../theme/AppSettings';
import { tint } from '../theme/tint';
import type { ThemeColor, ThemeColors } from '../theme/tokens';

/**
 * A colour of the theme by its name, or any other colour as it is. `textQuiet` stands back behind the main text and
 * still reads well on every ground in both modes, which `textMuted` doesn't.
 */
export type ColorValue = ThemeColor | 'textQuiet' | `#${string}`;

export function useColor(color: ColorValue): string {
  return colorOf(useAppSettings().theme, color);
}

export function colorOf(theme: ThemeColors, color: ColorValue): string {
  if (color === 'textQuiet') return tint(theme.textSecondary, 'C0');
  return color in theme ? theme[color as ThemeColor] : color;
}
