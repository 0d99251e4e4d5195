/*
 * Lists the other charts of the same call, each as a card that opens that chart. The charts are
 * looked up by event and incident, and the current one is taken out of the result.
 */
import { patientsOfCall } from '@/api/crew/fieldChart';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useOpenChart } from '@/components/charts/useOpenChart';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';

/** Points to other charts of the same call: two crews may have charted one patient, and the tent must read both. */
export function OtherCharts() {
  const { chart } = useChart();
  const openChart = useOpenChart();
  const { referenceEvent: eventId, linkedIncident: incidentId, treatmentFacility } = chart ?? {};
  // All three values are needed. Event and incident together identify the call, and without a
  // facility on the chart nothing is looked up or shown.
  const isBrought = treatmentFacility && eventId && incidentId;
  // The empty list stands in while the charts load, so nothing is drawn until there is an answer.
  const { data: patients = [] } = useLoaded(isBrought ? patientsOfCall({ eventId, incidentId }) : null);
  // The chart on screen belongs to the call as well. If the call has charts 1, 2 and 3 and 2 is
  // open, cards appear for 1 and 3.
  const others = patients.filter(({ id }) => id !== chart?.id);
  return others.map(({ id, name, about }) => (
    <Touchable key={id} onPress={() => void openChart({ chartId: id, patientName: name })}>
      <Card isRow tone="alert">
        <Icon name="documents-outline" size={24} color="alert" />
        <Text fill weight="medium">
          {`Another chart from the same call: ${about}. It may be this patient's.`}
        </Text>
        <Icon name="chevron-forward" size={20} color="alert" />
      </Card>
    </Touchable>
  ));
}
