import { useAppSettings } from '@/theme/AppSettings';
import { ICON_CONTRAST, readableInk, TEXT_CONTRAST } from '@/theme/ink';
import { tint } from '@/theme/tint';
import { colors, type ThemeColor, type ThemeColors } from '@/theme/tokens';

/**
 * A colour of the theme by its name, or any other colour as it is. `textQuiet` stands back behind the main text and
 * still reads well on every ground in both modes.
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

/** Good as grounds, lines and marks, but too weak for words or icons on some ground of one of the modes. */
const WEAK = new Set<ColorValue>([
  'primary',
  'accent',
  'textMuted',
  'success',
  'alert',
  'error',
  'destructive',
  'iconMuted',
  'selected',
  'orderPending',
  'orderFulfilled',
  'orderCancelled',
  'trainingExpired',
  'trainingValid',
  'aiVariant',
  colors.hvRed,
  colors.hvBlue,
  colors.hvNavyBlue,
]);

/** The colour for a text or an icon: made lighter or darker where it wouldn't read well on the theme's grounds. */
export function useInk(color: ColorValue, of: 'text' | 'icon'): string {
  const { theme } = useAppSettings();
  const plain = useColor(color);
  if (!WEAK.has(color)) return plain;
  return readableInk(plain, groundsOf(theme), of === 'text' ? TEXT_CONTRAST : ICON_CONTRAST);
}

/** Any colour that stands for a state, as the colour of words on the theme's grounds. */
export function useStatusInk(color: string): `#${string}` {
  const { theme } = useAppSettings();
  return readableInk(color, groundsOf(theme), TEXT_CONTRAST) as `#${string}`;
}

/** The colour for a line that tells something: made lighter or darker where it would be lost on the theme's grounds. */
export function useLine(color: ColorValue): string {
  const { theme } = useAppSettings();
  return readableInk(useColor(color), groundsOf(theme), ICON_CONTRAST);
}

function groundsOf({ background, surface, card, inputBackground }: ThemeColors): string[] {
  return [background, surface, card, inputBackground];
}
