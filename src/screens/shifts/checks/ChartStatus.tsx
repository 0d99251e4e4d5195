import type { OpenCharts } from '@/api/charts/openCharts';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { useOpenChart } from '@/components/charts/useOpenChart';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import type { Loaded } from '@/contexts/data/useLoaded';
import { formatTime24 } from '@/lib/time/time24';

interface ChartStatusProps {
  charts: Loaded<OpenCharts> | null;
  /** The event's time zone. */
  timeZone: string | null;
}

const NONE: OpenCharts = { count: 0, charts: [] };

/** The patients of the event who are still being cared for. For a shift without an event, `charts` is null. */
export function ChartStatus({ charts, timeZone }: ChartStatusProps) {
  const openChart = useOpenChart();
  const open = charts ? charts.data : NONE;
  if (charts && (charts.failed || charts.oldSince)) {
    return (
      <Column background="surface" radius="md">
        <ErrorState
          title="Couldn't check the charts"
          onRetry={charts.refresh}
          retrying={charts.isRefreshing}
        />
      </Column>
    );
  }
  if (!open) return <LoadingState label="Checking charts" />;
  if (open.count === 0) return <AllDischarged />;
  const [ending, them] = open.count === 1 ? ['', 'it'] : ['s', 'them'];
  return (
    <Column gap="md">
      <IconText icon="alert-circle" weight="semiBold" color="alert">
        {`${open.count} chart${ending} still in progress. Discharge ${them} before submitting.`}
      </IconText>
      <RowGroup>
        {open.charts.map(({ id, title, intakeTime }) => (
          <ListRow
            key={id}
            title={title}
            subtitle={`${intakeTime ? `Intake ${formatTime24(intakeTime, timeZone)}` : 'No intake time'} · Care in Progress`}
            onPress={() => void openChart({ chartId: id })}
          />
        ))}
      </RowGroup>
    </Column>
  );
}

const AllDischarged = () => (
  <Card isRow gap="sm">
    <Icon name="checkmark-circle" size={24} color="success" />
    <Text shrink weight="semiBold">
      All charts discharged
    </Text>
  </Card>
);
