import type { ColorValue } from '@/components/basics/useColor';
import { useAppSettings } from '@/theme/AppSettings';
import { readableInk, TEXT_CONTRAST } from '@/theme/ink';

/** A fixed colour as words can have it on a card of the theme. */
export function useReadable(color: string): ColorValue {
  const { theme } = useAppSettings();
  return readableInk(color, [theme.surface], TEXT_CONTRAST) as ColorValue;
}
