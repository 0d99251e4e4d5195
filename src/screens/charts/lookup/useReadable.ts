import type { ColorValue } from '@/components/basics/useColor';
import { useAppSettings } from '@/theme/AppSettings';
import { readableInk, TEXT_CONTRAST } from '@/theme/ink';

/** Makes a fixed color readable for text on the theme's cards. */
export function useReadable(color: string): ColorValue {
  const { theme } = useAppSettings();
  return readableInk(color, [theme.surface], TEXT_CONTRAST) as ColorValue;
}
