import type { CadIncident } from '@/api/dispatch/incidents';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { CadIncidentPicker } from '@/screens/charts/closeOut/CadIncidentPicker';
import type { ChartRoutes } from '@/screens/charts/routes';

import { pickedIncident } from './pickerResults';

/** Chooses the call that led to a patient. */
export function IncidentPickerScreen({ route, navigation }: ScreenProps<ChartRoutes, 'IncidentPicker'>) {
  const { eventId, currentIncidentId } = route.params;

  function choose(incident: CadIncident, time: string) {
    const label = [incident.incidentType || 'Incident', time].filter(Boolean).join(' — ');
    pickedIncident.set({ incidentId: incident.id, incidentLabel: label });
    navigation.goBack();
  }

  return (
    <Screen scroll={false} header={<ScreenHeader title="Link Incident" onBack={navigation.goBack} />}>
      <CadIncidentPicker eventId={eventId} selectedIncidentId={currentIncidentId} onSelect={choose} />
    </Screen>
  );
}
