import { useNavigation } from '@react-navigation/native';

import { eventChartCounts } from '@/api/charts/eventCharts';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useStatusInk } from '@/components/basics/useColor';
import { useLoaded } from '@/contexts/data/useLoaded';

/** How many patients the event has had, and how many are in care, wait for transport or went to a hospital. */
export function EventCounters(event: { eventId: string; eventName?: string }) {
  const { navigate } = useNavigation();
  const { data: counts, failed } = useLoaded(eventChartCounts(event.eventId));
  if (failed) return null;
  return (
    <Row gap="sm" align="stretch">
      <Counter label="TPC" meaning="patients in total" count={counts?.tpc} />
      <Counter label="CIP" meaning="in care" count={counts?.cip} color="#3ECF8E" />
      <Counter label="PTX" meaning="waiting for transport" count={counts?.ptx} color="#3b82f6" />
      <Counter
        label="HTX"
        meaning="transported to hospital"
        count={counts?.htx}
        color="#ef4444"
        onPress={() => navigate('HospitalTransportList', event)}
      />
    </Row>
  );
}

interface CounterProps {
  label: string;
  /** The label in full, for screen readers. */
  meaning: string;
  /** Undefined until it is known. */
  count: number | undefined;
  color?: string;
  onPress?: () => void;
}

function Counter({ label, meaning, count, color, onPress }: CounterProps) {
  const ink = useStatusInk(color ?? '#808080');
  const spoken = { accessibilityLabel: `${count ?? 'Not yet known:'} ${meaning}` };
  const content = (
    <Column center padY="sm" background="surface" border radius="md" style={{ flexGrow: 1 }}>
      <Text size="headline" weight="bold" color={color ? ink : 'textPrimary'} maxFontSizeMultiplier={1.5}>
        {count ?? '–'}
      </Text>
      <Text size="caption" weight="semiBold" color="textSecondary" maxFontSizeMultiplier={1.5}>
        {label}
      </Text>
    </Column>
  );
  if (!onPress)
    return (
      <Column fill accessible {...spoken}>
        {content}
      </Column>
    );
  return (
    <Touchable {...spoken} onPress={onPress} style={{ flex: 1 }}>
      {content}
    </Touchable>
  );
}
