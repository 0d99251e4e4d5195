import { StackActions, useNavigation } from '@react-navigation/native';
import { useState, type ComponentType } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import {
  DISPOSITION_LABELS,
  dispositionEntry,
  hasAnother,
  dispositionInWords,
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
import { asksForTimeOfRefusal, hasComeBack, timeOfNewDisposition } from '@/api/charts/rules/momentOfCare';
import { Button } from '@/components/basics/Button';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import { instantOf } from '@/lib/time/instants';
import { ask } from '@/services/ask';
import { serverTime } from '@/services/serverClock';
import { getCurrentAuthUserId } from '@/services/supabaseData';

import { entryKey } from '../entry/draftKeys';
import { useChartAsRead } from '../entry/useChartAsRead';
import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';
import { CloseOutScreen } from './CloseOutScreen';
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

/** Asks for the details of the chosen disposition, and saves them with it. */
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

/** How often the form checks whether a picked time that was still ahead has come. */
const CLOCK_MS = 5_000;

function DispositionDetailInner({ chart, choice }: { chart: NativeChart; choice: ClosingKey }) {
  const navigation = useNavigation();
  const record = useChart();
  const { signatures, eventTimeZone, isCompleted } = record;
  /** No patient leaves before their intake. If it seems so, a clock is wrong. */
  const notBeforeIntake = (time: number) => Math.max(time, instantOf(chart.intakeTime));
  const timeNow = () => timeOfNewDisposition(record, notBeforeIntake(serverTime()));
  const [openedAt] = useState(timeNow);
  const [startedWith] = useState(chart.disposition);
  const [asksForTime] = useState(
    () =>
      !isRefusal(DISPOSITIONS[choice]) ||
      chart.disposition === DISPOSITIONS[choice] ||
      asksForTimeOfRefusal(record, serverTime()),
  );
  const now = notBeforeIntake(useServerNow(true, CLOCK_MS));
  useBlockAutoReload();
  const toChart = () =>
    navigation.dispatch(StackActions.popTo('ChartDetail', { chartId: chart.id, initialTab: 'actions' }));
  const timed = (values: DispositionEntry) => ({ ...values, at: values.at || openedAt });
  /** The time of another disposition is only taken over from a patient who hasn't come back since. */
  function entryOf(current: NativeChart): DispositionEntry {
    const entry = dispositionEntry(current, choice, '');
    const leavesAnew = hasAnother(current, choice) && hasComeBack(record, current.dispositionAt);
    return leavesAnew ? { ...entry, at: '' } : entry;
  }
  const [begun] = useState(() => ownPart(entryOf(chart)));
  const isOthers = (disposition: string | null) =>
    disposition !== startedWith && disposition !== DISPOSITIONS[choice];
  function entryIn(current: NativeChart): DispositionEntry {
    const entry = entryOf(current);
    // If a colleague has chosen another disposition meanwhile, its details don't belong in this form.
    return isOthers(current.disposition) ? { ...entry, ...begun } : entry;
  }
  const { readAgain, latest, patchAsRead } = useChartAsRead(chart, entryIn);
  const form = useForm(
    entryIn(chart),
    async (_, values) => {
      const setBy = await getCurrentAuthUserId();
      await patchAsRead({
        ...dispositionPatch(choice, timed(values), latest()),
        disposition_set_by: setBy,
      });
    },
    {
      readAgain,
      async confirm() {
        const now = latest();
        // Nothing is asked here: the server refuses changes to a completed chart, and the user reads why.
        if (now.chartStatus === 'completed') return true;
        if (isOthers(now.disposition)) return mayReplace(now, true);
        if (!hasAnother(now, choice)) return true;
        // The form of a refusal shows nothing of the other disposition, so the user may not know of it.
        const isAsked = isRefusal(DISPOSITIONS[choice]) || writtenIn(now).length > 0;
        return !isAsked || mayReplace(now, false);
      },
      draftKey: entryKey('disposition', chart.id, choice),
      // Before users overwrite the time, they must read which disposition it belongs to.
      labels: { ...DISPOSITION_LABELS, at: displayDisposition(chart.disposition) || DISPOSITION_LABELS.at },
      inWords: (values) => dispositionInWords(values, eventTimeZone),
      mustWait: isCompleted,
      failureTitle: 'Could not set disposition',
      then: toChart,
    },
  );
  const entry = timed(form.values!);

  function change(changes: Partial<DispositionEntry>) {
    // The draft keeps the time from the first change on, so that it stays right if the draft is sent much later.
    form.change({ at: entry.at, ...changes });
    // A time that nobody can pick is when the form was last changed. Correcting a saved refusal doesn't move it.
    if (!asksForTime && chart.disposition !== DISPOSITIONS[choice]) form.set('at', timeNow());
  }

  const Form = FORMS[choice];
  return (
    <CloseOutScreen
      title={DISPOSITION_PICKER_LABELS[choice]}
      footer={
        <Button
          label="Set Disposition"
          busy={form.isSaving}
          disabled={isCompleted || !isDispositionComplete(choice, entry, now)}
          onPress={() => void form.save()}
        />
      }
    >
      <FormFields isSaving={form.isSaving}>
        <Form
          entry={entry}
          change={change}
          signatures={signatures}
          eventTimeZone={eventTimeZone}
          now={now}
          asksForTime={asksForTime}
          // The entry stays as a draft, and is there again when the user comes back.
          onNavigateToActions={() => form.leave(toChart)}
        />
      </FormFields>
    </CloseOutScreen>
  );
}

/** Leaves out what holds for the patient with any disposition, such as their allergies. */
function ownPart(entry: DispositionEntry) {
  const { at, careSuggested, refusalReason, lastSeenStatus, narrative, partiesNotified } = entry;
  return { at, careSuggested, refusalReason, lastSeenStatus, narrative, partiesNotified };
}

const writtenIn = (chart: NativeChart) =>
  [chart.dispositionNarrative, chart.dispositionRefusalReason, chart.dispositionCareSuggested].filter(
    Boolean,
  );

function mayReplace(chart: NativeChart, isNews: boolean): Promise<boolean> {
  const written = writtenIn(chart);
  const said = written.length > 0 ? ` It says: ${written.join(' · ')}\n` : ' ';
  const name = `"${displayDisposition(chart.disposition) || 'Pending'}"`;
  return ask(
    isNews ? 'Already changed' : 'Replace disposition?',
    isNews
      ? `A colleague has since set this patient's disposition to ${name}.${said}Replace it?`
      : `This patient's disposition is ${name}.${said}Replace it?`,
    { yes: 'Replace', isDestructive: true },
  );
}
