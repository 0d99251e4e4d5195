import { incomingPatients } from '@/api/charts/incomingPatients';
import type { HandOff } from '@/api/charts/rules/handOffCode';
import type { OpenIncidentSummary } from '@/api/crew/incident';
import { unitsOnCalls } from '@/api/dispatch/activeIncident';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { LoadedList } from '@/components/lists/LoadedList';
import { useSettledTaps } from '@/components/screen/SettledTaps';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';

interface IncomingUnitsProps {
  eventId: string | undefined;
  isReceiving: boolean;
  onReceive: (patient: HandOff) => Promise<void>;
}

/** The event's open calls, for a unit whose code can't be scanned. */
export function IncomingUnits({ eventId, isReceiving, onReceive }: IncomingUnitsProps) {
  const { data, ...loaded } = useLoaded(eventId ? incomingPatients(eventId) : null);
  const units = useLoaded(eventId ? unitsOnCalls(eventId) : null).data;
  // When a call comes or goes, another patient may lie under the finger.
  useSettledTaps(data?.map(({ id }) => id).join() ?? '');
  return (
    <LoadedList
      {...loaded}
      data={eventId ? data : []}
      keyOf={({ id }) => id}
      renderItem={(call) => (
        <Call
          call={call}
          units={units && (units[call.id]?.join(', ') ?? 'No units')}
          isReceiving={isReceiving}
          onReceive={onReceive}
        />
      )}
      empty={<EmptyState icon="car-outline" title="No active incidents." />}
    />
  );
}

interface CallProps extends Pick<IncomingUnitsProps, 'isReceiving' | 'onReceive'> {
  call: OpenIncidentSummary;
  /** Undefined while they aren't loaded. */
  units: string | undefined;
}

function Call({ call, units, isReceiving, onReceive }: CallProps) {
  const { id, incidentNum, callType, hasChart, chartBubbleId, chartSlug } = call;
  const textRoom = useTextRoom(150);
  return (
    <TouchableCard
      disabled={!hasChart || isReceiving}
      // A call without a chart says so, and must stay readable.
      disabledOpacity={hasChart ? undefined : 0.8}
      onPress={() =>
        void onReceive({
          chartRef: chartBubbleId ?? undefined,
          incidentId: id,
          mrn: chartSlug ?? undefined,
        })
      }
      style={{ minHeight: 72 }}
    >
      <Row wrap style={{ columnGap: 16 }}>
        <Column gap={2} style={textRoom}>
          <Text size="action" weight="bold">
            {`#${incidentNum ?? '–'} · ${callType || 'Unknown'}`}
          </Text>
          <Text color="textSecondary">{units}</Text>
        </Column>
        <Text shrink weight="semiBold" align="right" color={hasChart ? 'textPrimary' : 'textQuiet'}>
          {hasChart ? chartSlug || 'Chart' : 'No chart'}
        </Text>
      </Row>
    </TouchableCard>
  );
}
