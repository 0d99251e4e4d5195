/*
 * Lists what is known about a patient's transport to hospital, one line for each fact, and renders
 * nothing if no fact is known.
 */
import type { NativeChart } from '@/api/charts/chart';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { RowGroup } from '@/components/lists/RowGroup';

import { useMomentOf } from '../../entry/useMomentOf';

/** How a patient went to hospital. */
export function TransportSummary({ chart }: { chart: NativeChart }) {
  const momentOf = useMomentOf();
  // Pairs whose value is null, undefined or empty are filtered out. The off-site destination wins,
  // and `destinationHospital` fills in if that is missing or empty. The labels differ from each
  // other, which lets them serve as keys below.
  const lines = [
    ['Level', chart.transportLevel?.toUpperCase()],
    ['Agency', chart.offsiteTransportAgency],
    ['Unit', chart.transportUnitId],
    ['Destination', chart.offsiteTransportDestination || chart.destinationHospital],
    ['Transported', chart.dispositionAt && momentOf(chart.dispositionAt)],
  ].filter(([, value]) => value);
  if (lines.length === 0) return null;
  return (
    <RowGroup title="Transport">
      <Column pad="md" gap="sm">
        {lines.map(([label, value]) => (
          <Text key={label}>{`${label}: ${value}`}</Text>
        ))}
      </Column>
    </RowGroup>
  );
}
