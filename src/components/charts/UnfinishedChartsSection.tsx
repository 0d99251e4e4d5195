import { useEffect, useEffectEvent } from 'react';

import { unfinishedCharts, type UnfinishedChart, type UnfinishedChartGroup } from '@/api/charts/myCharts';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { countOf } from '@/lib/text/countOf';
import { formatDayLocally } from '@/lib/time/days';
import { formatEventClock } from '@/lib/time/eventTime';
import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Badge } from '../basics/Badge';
import { Text } from '../basics/Text';
import { RowGroup } from '../lists/RowGroup';
import { Columns } from '../screen/Columns';
import { SectionTitle } from '../basics/SectionTitle';
import { PatientSummary } from './PatientSummary';
import { useOpenChart } from './useOpenChart';

interface UnfinishedChartsSectionProps {
  /** The charts of this event are left out, as the screen shows them elsewhere. */
  excludeEventId?: string;
  horizontalPadding?: number;
  /** Called with the number of charts that the section shows. */
  onCountChange?: (count: number) => void;
}

/** The patients whom the user took in and whose charts still wait to be completed, also those of earlier events. */
export function UnfinishedChartsSection({
  excludeEventId,
  horizontalPadding = spacing.lg,
  onCountChange,
}: UnfinishedChartsSectionProps) {
  const { user } = useAuth();
  const { data } = useLoaded(user?.userId ? unfinishedCharts(user.userId) : null);
  const groups = data?.filter(({ eventId }) => !eventId || eventId !== excludeEventId) ?? [];
  const count = groups.reduce((total, { charts }) => total + charts.length, 0);
  const tell = useEffectEvent(() => onCountChange?.(count));
  useEffect(() => {
    if (data) tell();
  }, [data, count]);

  if (count === 0) return null;
  return (
    <Column gap="sm" style={{ paddingHorizontal: horizontalPadding }}>
      <SectionTitle title="Open Charts" />
      <Text color="textSecondary">{sumUp(count, groups)}</Text>
      <Columns most={Math.min(groups.length, 3)}>
        {groups.map((group) => (
          <EventGroup key={group.eventId} {...group} />
        ))}
      </Columns>
    </Column>
  );
}

function sumUp(count: number, groups: UnfinishedChartGroup[]): string {
  const events = groups.filter(({ eventId }) => eventId).length;
  const patients = countOf(count, 'patient');
  return events > 0 ? `${patients} · ${countOf(events, 'event')}` : patients;
}

function EventGroup(group: UnfinishedChartGroup) {
  const { eventId, eventName, eventStartDate, timeZone, venueName, charts } = group;
  const day = eventStartDate && formatDayLocally(eventStartDate, 'Mon, Jan 5');
  const place = [day, venueName].filter(Boolean).join(' · ');
  return (
    <Column gap="xs">
      <Text size="action" weight="semiBold">
        {eventId ? eventName || 'Event' : 'Without an event'}
      </Text>
      <Text size="label" color="textSecondary">
        {place || countOf(charts.length, 'patient')}
      </Text>
      <RowGroup>
        {charts.map((chart) => (
          <OpenChart key={chart.id} chart={chart} timeZone={timeZone} />
        ))}
      </RowGroup>
    </Column>
  );
}

function OpenChart({ chart, timeZone }: { chart: UnfinishedChart; timeZone: string | null }) {
  const openChart = useOpenChart();
  const { id, chiefComplaint, intakeTime, isRevisionRequested, isMine } = chart;
  const clock = intakeTime && formatEventClock(intakeTime, timeZone).replaceAll(' ', '\u00a0');
  const intake = clock ? ` · Intake\u00a0${clock}` : '';
  return (
    <PatientSummary
      patient={chart}
      details={`${chiefComplaint || 'No chief complaint'}${intake}`}
      onPress={() => void openChart({ chartId: id, isMine })}
    >
      {isRevisionRequested && <Badge tone="warning" label="Needs Revision" />}
    </PatientSummary>
  );
}
