import type { LookupHit } from '@/api/charts/chartLookup';
import { Badge } from '@/components/basics/Badge';
import type { ColorValue } from '@/components/basics/useColor';

type Source = LookupHit['source'];

export const GENERATIONS = {
  sv5: { label: 'SV5', color: '#3ECF8E' },
  sv4: { label: 'SV4', color: '#3b82f6' },
  sv3: { label: 'SV3', color: '#a855f7' },
} as const satisfies Record<Source, { label: string; color: ColorValue }>;

/** Which of the firm's systems a chart was written in. */
export function GenerationBadge({ source }: { source: Source }) {
  const { label, color } = GENERATIONS[source];
  return <Badge label={label} tone={color} />;
}
