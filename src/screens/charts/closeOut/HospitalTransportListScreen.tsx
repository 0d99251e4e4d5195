import { memo } from 'react';

import { Card } from '@/components/basics/Card';
import { useEventZone } from '@/contexts/events/useEventZone';
import { formatDobUS, normaliseDob } from '@/api/charts/rules/birthDates';
import { hospitalTransports, type HospitalTransport } from '@/api/charts/transports';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { useOpenChart } from '@/components/charts/useOpenChart';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateTime24, formatDateTime24WithTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { ChartRoutes } from '../routes';

/** Which of an event's patients went to which hospital. */
export function HospitalTransportListScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'HospitalTransportList'>) {
  const { eventId, eventName } = route.params;
  const { data: all, ...transports } = useLoaded(hospitalTransports(eventId));
  const zone = useEventZone(eventId);
  const data = zone === undefined ? undefined : all;
  const open = useOpenChart();

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Hospital Transports"
          subtitle={eventName}
          onBack={navigation.goBack}
          actions={data && <Count count={data.length} />}
        />
      }
    >
      <LoadedList
        {...transports}
        data={data}
        columns={useColumns()}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        renderItem={(transport) => <TransportCard transport={transport} zone={zone} onOpen={open} />}
        empty={<EmptyState icon="medical-outline" title="No hospital transports recorded for this event." />}
      />
    </Screen>
  );
}

const Count = ({ count }: { count: number }) => (
  <Text size="title" weight="bold" color="error" accessibilityLabel={`${count} transported`}>
    {count}
  </Text>
);

interface TransportCardProps {
  transport: HospitalTransport;
  zone: Zone;
  onOpen: ReturnType<typeof useOpenChart>;
}

const TransportCard = memo(function TransportCard({ transport, zone, onOpen }: TransportCardProps) {
  const { id: chartId, patientName, isOnTeam } = transport;
  return (
    <Touchable onPress={() => void onOpen({ chartId, patientName, isMine: isOnTeam })}>
      <Card gap="md">
        <Row gap="sm">
          <Text fill size="heading" weight="bold" numberOfLines={2}>
            {patientName || 'Unknown Patient'}
          </Text>
          <Icon name="chevron-forward" color="iconSecondary" />
        </Row>
        <Row wrap align="start" gap="md" style={{ rowGap: 12 }}>
          {detailsOf(transport, zone).map(([label, value]) =>
            value ? <MetaChip key={label} label={label} value={value} /> : null,
          )}
        </Row>
      </Card>
    </Touchable>
  );
});

/** Two details stand side by side, unless large text needs the room. */
function MetaChip({ label, value }: { label: string; value: string }) {
  const flexBasis = useIsTextLarge() ? '100%' : '40%';
  return (
    <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis, minWidth: 110 }}>
      <Text size="caption" weight="semiBold" color="textSecondary" capitals>
        {label}
      </Text>
      <Text weight="medium">{value}</Text>
    </Column>
  );
}

function detailsOf(transport: HospitalTransport, zone: Zone): [label: string, value: string | null][] {
  const { patientAge, dateOfBirth, cadIncidentNum, transportLevel } = transport;
  const leftAt = transport.dispositionAt ?? transport.dischargeTime;
  return [
    ['Age', patientAge === null ? null : String(patientAge)],
    ['Gender', genderOf(transport.patientSex)],
    ['DOB', dateOfBirth && formatDobUS(normaliseDob(dateOfBirth))],
    ['CAD #', cadIncidentNum === null ? null : String(cadIncidentNum)],
    ['Chief Complaint', transport.chiefComplaint],
    ['Level', transportLevel && transportLevel.toUpperCase()],
    ['Agency', transport.offsiteTransportAgency],
    ['Unit', transport.transportUnitId],
    ['Destination', transport.offsiteTransportDestination || transport.destinationHospital],
    ['Transported', leftAt && timeText(leftAt, zone)],
  ];
}

const GENDERS: Record<string, string> = { m: 'Male', male: 'Male', f: 'Female', female: 'Female' };

function genderOf(sex: string | null): string | null {
  return sex && (GENDERS[sex.trim().toLowerCase()] ?? sex);
}

function timeText(at: string, zone: Zone): string {
  return zone ? formatDateTime24WithTz(at, zone) : `${formatDateTime24(at)} (Local)`;
}
