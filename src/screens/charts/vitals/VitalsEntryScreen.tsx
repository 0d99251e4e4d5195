/*
 * Opens the form for the chart named in the route. The set to correct arrives as JSON text, and
 * LoadedChart hands the chart to the form.
 */
import { useState } from 'react';

import type { Vital } from '@/api/charts/vitals';
import type { ScreenProps } from '@/lib/navigation/routes';

import { LoadedChart } from '../LoadedChart';
import type { VitalRoutes } from './routes';
import { VitalsEntryForm } from './VitalsEntryForm';

/** Records one set of vital signs, or corrects it. */
export function VitalsEntryScreen({ route, navigation }: ScreenProps<VitalRoutes, 'AddVital'>) {
  const { chartId, existingVital } = route.params;
  // Parsed only on the first render, so the form gets the same object each time. Without the text
  // it is a new set.
  const [existing] = useState(() => (existingVital ? (JSON.parse(existingVital) as Vital) : undefined));
  return (
    <LoadedChart chartId={chartId} title={existing ? 'Edit Vitals' : 'Add Vitals'} onBack={navigation.goBack}>
      {(chart) => <VitalsEntryForm chart={chart} existing={existing} />}
    </LoadedChart>
  );
}
