import type { LookupHit } from '@/api/charts/chartLookup';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { readableInk, TEXT_CONTRAST } from '@/theme/ink';

type Source = LookupHit['source'];

export const GENERATIONS = {
  sv5: { label: 'SV5', color: '#3ECF8E', background: '#1a3a2a', border: '#1f4d36' },
  sv4: { label: 'SV4', color: '#3b82f6', background: '#1a2a3a', border: '#1e354d' },
  sv3: { label: 'SV3', color: '#a855f7', background: '#2a1a3a', border: '#3b2050' },
} as const satisfies Record<
  Source,
  { label: string } & Record<'color' | 'background' | 'border', ColorValue>
>;

/** Which of the firm's systems a chart was written in. */
export function GenerationBadge({ source }: { source: Source }) {
  const { label, color, background, border } = GENERATIONS[source];
  return (
    <Column background={background} border={border} radius="sm" padX="sm" padY={2}>
      <Text
        size="caption"
        weight="bold"
        color={readableInk(color, [background], TEXT_CONTRAST) as ColorValue}
        maxFontSizeMultiplier={1.5}
      >
        {label}
      </Text>
    </Column>
  );
}
