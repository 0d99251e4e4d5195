import { StackActions, useNavigation } from '@react-navigation/native';
import { useState, type ComponentType } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import {
  dispositionEntry,
  dispositionPatch,
  isDispositionComplete,
  type ClosingKey,
  type DispositionEntry,
} from '@/api/charts/rules/closeOut';
import {
  displayDisposition,
  DISPOSITION_PICKER_LABELS,
  DISPOSITIONS,
  isRefusal,
} from '@/api/charts/rules/dispositions';
import { Button } from '@/components/basics/Button';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import { askFirst } from '@/services/ask';
import { serverNow } from '@/services/serverClock';
import { getCurrentAuthUserId } from '@/services/supabaseData';

import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';
import { CompletedLine } from './CompletedLine';
import { DeceasedForm } from './forms/DeceasedForm';
import { DischargeForm } from './forms/DischargeForm';
import { ElopedForm } from './forms/ElopedForm';
import type { DispositionFormProps } from './forms/formProps';
import { RefusedCareForm, RefusedTransportForm } from './forms/RefusalForms';
import { TransportedForm } from './forms/TransportedForm';

const FORMS: Record<ClosingKey, ComponentType<DispositionFormProps>> = {
  DISCHARGE: DischargeForm,
  REFUSED_CARE: RefusedCareForm,
  REFUSED_TRANSPORT: RefusedTransportForm,
  TRANSPORTED: TransportedForm,
  ELOPED: ElopedForm,
  DECEASED: DeceasedForm,
};

/** Asks for what the chosen disposition must tell, and writes it. The picker lies below. */
export function DispositionDetailScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'DispositionDetail'>) {
  const { chartId, key } = route.params;
  return (
    <LoadedChart chartId={chartId} title={DISPOSITION_PICKER_LABELS[key]} onBack={navigation.goBack}>
      {(chart) => <DispositionDetailInner chart={chart} choice={key} />}
    </LoadedChart>
  );
}

/** So often a time may turn out to have come. */
const CLOCK_MS = 5_000;

function DispositionDetailInner({ chart, choice }: { chart: NativeChart; choice: ClosingKey }) {
  const navigation = useNavigation();
  const { signatures, eventTimeZone, patchChart, isCompleted, oldSince } = useChart();
  const [openedAt] = useState(serverNow);
  const [startedWith] = useState(chart.disposition);
  const now = useServerNow(true, CLOCK_MS);
  useBlockAutoReload();
  const toChart = () =>
    navigation.dispatch(StackActions.popTo('ChartDetail', { chartId: chart.id, initialTab: 'actions' }));
  const entryNow = dispositionEntry(chart, choice, '');
  const timed = (values: DispositionEntry) => ({ ...values, at: values.at || openedAt });
  const [startedAt] = useState(entryNow.at);
  const isOvertaken = chart.disposition !== startedWith && chart.disposition !== DISPOSITIONS[choice];
  const form = useForm(
    // The time of what somebody else has set meanwhile isn't that of this one.
    isOvertaken ? { ...entryNow, at: startedAt } : entryNow,
    async (_, values) => {
      const setBy = await getCurrentAuthUserId();
      await patchChart({ ...dispositionPatch(choice, timed(values), chart), disposition_set_by: setBy });
    },
    {
      draftKey: `disposition:${chart.id}:${choice}`,
      mustWait: isCompleted,
      failureTitle: 'Could not set disposition',
      then: toChart,
    },
  );
  const entry = timed(form.values!);

  function change(changes: Partial<DispositionEntry>) {
    // It happened when this was written down, also if the app ends before it is sent.
    form.change({ at: entry.at, ...changes });
    // A refusal was made when it was last worded. Correcting it later doesn't move it.
    if (isRefusal(DISPOSITIONS[choice]) && chart.disposition !== DISPOSITIONS[choice])
      form.set('at', serverNow());
  }
  function save() {
    if (isOvertaken) askToReplace(displayDisposition(chart.disposition), () => void form.save());
    else void form.save();
  }

  const Form = FORMS[choice];
  return (
    <Screen
      oldSince={oldSince}
      header={
        <ScreenHeader
          title={DISPOSITION_PICKER_LABELS[choice]}
          subtitle={chart.patientRecord}
          onBack={navigation.goBack}
        />
      }
      footer={
        <Button
          label="Set Disposition"
          busy={form.isSaving}
          disabled={isCompleted || !isDispositionComplete(choice, entry, now)}
          onPress={save}
        />
      }
    >
      <CompletedLine />
      <FormFields isSaving={form.isSaving}>
        <Form
          entry={entry}
          change={change}
          signatures={signatures}
          eventTimeZone={eventTimeZone}
          now={now}
          // What was entered so far is here again afterwards.
          onNavigateToActions={() => form.leave(toChart)}
        />
      </FormFields>
    </Screen>
  );
}

function askToReplace(disposition: string, replace: () => void) {
  askFirst(
    'Changed meanwhile',
    `Somebody else has set this patient's disposition to "${disposition || 'Pending'}" since you began. Replace it?`,
    { yes: 'Replace', isDestructive: true, then: replace },
  );
}
