import { contrastBetween, readableInk, TEXT_CONTRAST } from '@/theme/ink';
import { useAppSettings } from '@/theme/AppSettings';
import { colors } from '@/theme/tokens';

type Hex = `#${string}`;

/** From here on bold letters read well on a full colour, also in the sun. */
const ENOUGH = 4;

/** A status colour as the colour of words on the theme's grounds. */
export function useStatusInk(color: string): Hex {
  const { theme } = useAppSettings();
  return readableInk(color, [theme.background, theme.surface, theme.card], TEXT_CONTRAST) as Hex;
}

/** The colour of words on a status colour: the status's own, unless that is hard to read. */
export function inkOn(ground: string, wanted: string): Hex {
  if (contrastBetween(ground, wanted) >= ENOUGH) return wanted as Hex;
  const isDark = contrastBetween(ground, colors.white) > contrastBetween(ground, '#000000');
  return isDark ? colors.white : '#000000';
}
