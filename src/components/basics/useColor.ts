import { useAppSettings } from '@/theme/AppSettings';
import { contrastBetween, ICON_CONTRAST, readableInk, TEXT_CONTRAST } from '@/theme/ink';
import { tint } from '@/theme/tint';
import { colors, type ThemeColor, type ThemeColors } from '@/theme/tokens';

/**
 * A color of the theme by its name, or any other color as it is. `textQuiet` stands back behind the main text and still
 * reads well on every ground in both modes.
 */
export type ColorValue = ThemeColor | 'textQuiet' | `#${string}`;

/** Gives undefined only if no color is given. */
export function useColor(color: ColorValue): string;
export function useColor(color: ColorValue | undefined): string | undefined;
export function useColor(color: ColorValue | undefined): string | undefined {
  const { theme } = useAppSettings();
  if (color === 'textQuiet') return tint(theme.textSecondary, 'C0');
  return color && color in theme ? theme[color as ThemeColor] : color;
}

/**
 * Colors that are fine for backgrounds, lines and marks, but too pale for words or icons on some background of the light or
 * the dark mode.
 */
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

/**
 * The color for a text or an icon. Weak colors are made lighter or darker where they wouldn't read well on the theme's
 * grounds.
 */
export function useInk(color: ColorValue, of: 'text' | 'icon'): string {
  const { theme } = useAppSettings();
  const plain = useColor(color);
  if (!WEAK.has(color)) return plain;
  return readableIn(theme, plain, of === 'text' ? TEXT_CONTRAST : ICON_CONTRAST);
}

/** Makes the color of a status readable for words on the theme's backgrounds. */
export function useStatusInk(color: string): `#${string}` {
  const { theme } = useAppSettings();
  return readableIn(theme, color, TEXT_CONTRAST) as `#${string}`;
}

/** The color for a line that tells something: made lighter or darker where it would be lost on the theme's grounds. */
export function useLine(color: ColorValue): string {
  const { theme } = useAppSettings();
  return readableIn(theme, useColor(color), ICON_CONTRAST);
}

/** Makes a color readable on the background and on cards: only on cards, where most such words stand, if none is on both. */
function readableIn(
  { background, surface, card, inputBackground }: ThemeColors,
  color: string,
  contrast: number,
): string {
  const cards = [surface, card, inputBackground];
  const ink = readableInk(color, [background, ...cards], contrast);
  return contrastBetween(ink, card) < contrast ? readableInk(color, cards, contrast) : ink;
}
