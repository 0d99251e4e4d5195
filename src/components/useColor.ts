import { useAppSettings } from '../theme/AppSettings';
import { tint } from '../theme/tint';
import type { ThemeColor } from '../theme/tokens';

/**
 * A colour of the theme by its name, or any other colour as it is. `textQuiet` stands back behind the main text and
 * still reads well on every ground in both modes, which `textMuted` doesn't.
 */
export type ColorValue = ThemeColor | 'textQuiet' | `#${string}`;

/** Undefined for a piece that needn't have the colour. */
export function useColor(color: ColorValue): string;
export function useColor(color: ColorValue | undefined): string | undefined;
export function useColor(color: ColorValue | undefined): string | undefined {
  const { theme } = useAppSettings();
  if (color === 'textQuiet') return tint(theme.textSecondary, 'C0');
  return color && color in theme ? theme[color as ThemeColor] : color;
}
