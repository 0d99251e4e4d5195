import type { NativeChart } from '@/api/charts/chart';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { RowGroup } from '@/components/lists/RowGroup';
import { useChart } from '@/contexts/charts/ChartProvider';
import { formatTime24 } from '@/lib/time/time24';

/** How a patient went to hospital. */
export function TransportSummary({ chart }: { chart: NativeChart }) {
  const { eventTimeZone } = useChart();
  const lines = [
    ['Level', chart.transportLevel?.toUpperCase()],
    ['Agency', chart.offsiteTransportAgency],
    ['Unit', chart.transportUnitId],
    ['Destination', chart.offsiteTransportDestination || chart.destinationHospital],
    ['Transported', chart.dispositionAt && formatTime24(chart.dispositionAt, eventTimeZone)],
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
