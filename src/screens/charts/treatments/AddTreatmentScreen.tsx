/*
 * Turns the route's parameters into a form for a new treatment or for one being edited. The
 * treatment arrives as JSON text, which is parsed before anything is drawn. Text that can't be
 * parsed leads to an alert and a way back, and the chart isn't loaded then. Otherwise
 * `LoadedChart` hands the chart on to the form.
 */
import { useEffect, useState } from 'react';

import type { Treatment } from '@/api/charts/treatments';
import { Text } from '@/components/basics/Text';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';
import { AddTreatmentForm } from './AddTreatmentForm';

/** Records what was done for a patient, or corrects it. */
export function AddTreatmentScreen({ route, navigation }: ScreenProps<ChartRoutes, 'AddTreatment'>) {
  const { chartId, existingTreatment, preselectedType } = route.params;
  // Parsed in the state's initializer, so the form gets the same object on every render, and later
  // changes of the parameter are ignored.
  const [existing] = useState(() => parse(existingTreatment));
  if (existing === 'unreadable') return <Unreadable onLeave={navigation.goBack} />;
  return (
    <LoadedChart
      chartId={chartId}
      title={existing ? 'Edit Treatment' : 'Add Treatment'}
      onBack={navigation.goBack}
    >
      {(chart) => <AddTreatmentForm chart={chart} existing={existing} preselectedType={preselectedType} />}
    </LoadedChart>
  );
}

/**
 * Failure has a value of its own because undefined already means a new treatment: a damaged entry
 * would otherwise open as an empty form. The cast checks nothing, so valid JSON of another shape
 * passes.
 */
function parse(json: string | undefined): Treatment | undefined | 'unreadable' {
  if (!json) return undefined;
  try {
    return JSON.parse(json) as Treatment;
  } catch (error) {
    console.warn('[AddTreatmentScreen] Failed to parse existing treatment:', messageOf(error));
    return 'unreadable';
  }
}

function Unreadable({ onLeave }: { onLeave: () => void }) {
  // Shown from an effect, as rendering must not cause an alert. It runs again if `onLeave`
  // changes.
  useEffect(() => {
    showAlert(
      'Unable to Load Treatment',
      'This treatment entry could not be opened. Please try again from the treatment list.',
      [{ text: 'OK', onPress: onLeave }],
    );
  }, [onLeave]);
  return (
    <Screen header={<ScreenHeader title="Edit Treatment" onBack={onLeave} />}>
      <Text align="center" color="textSecondary">
        Unable to load this treatment.
      </Text>
    </Screen>
  );
}
