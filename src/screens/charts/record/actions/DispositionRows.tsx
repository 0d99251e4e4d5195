/*
 * Shows the steps that decide where the patient goes: a physician consult, a facility transfer,
 * pending transport and the disposition itself. The two switches save straight to the chart, while
 * the transfer and disposition rows open screens of their own. Entries that are kept as drafts are
 * mentioned in the rows they belong to. All the rows take their values from `chart` and are
 * disabled once it is completed.
 */
import { useNavigation } from '@react-navigation/native';

import type { ChartPatch, NativeChart } from '@/api/charts/chart';
import type { EventCapabilities } from '@/api/charts/chartEvent';
import { calledPhysicians } from '@/api/charts/consults';
import type { ClosingKey } from '@/api/charts/rules/closeOut';
import { displayDisposition, DISPOSITION_PICKER_LABELS } from '@/api/charts/rules/dispositions';
import { useSending } from '@/components/forms/useSending';
import { RowGroup } from '@/components/lists/RowGroup';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';
import { serverNow } from '@/services/serverClock';
import { colors } from '@/theme/tokens';

import { entriesOf } from '../../entry/draftKeys';
import { useKeptDrafts } from '../../entry/useKeptDrafts';

import { ActionRow, DONE, SwitchActionRow } from './ActionRow';
import { useNotSaved } from './notSaved';

interface DispositionRowsProps {
  chart: NativeChart;
  /**
   * While this is undefined the transfer row is hidden, as it needs an event with CAD and more
   * than one facility.
   */
  event: EventCapabilities | undefined;
}

/** Where the patient goes from here. */
export function DispositionRows({ chart, event }: DispositionRowsProps) {
  const { isCompleted: isLocked, eventTimeZone } = useChart();
  const { navigate } = useNavigation();
  // One call for each switch, so that the consult row and the transport row each read an
  // `isSaving` of their own.
  const consult = useSavedSwitch();
  const transport = useSavedSwitch();
  const { id: chartId, consultRequested, transferRequested, pendingTransport, disposition } = chart;
  // The lookup is made only while a consult is requested. Its result has three cases: an empty
  // string if nobody could be notified, the names if somebody was, and null or undefined while
  // that isn't known.
  const called = useLoaded(consultRequested ? calledPhysicians(chartId) : null).data;
  const unsavedTransfer = useNotSaved('transfer', chartId);
  const unsavedTransport = useNotSaved('transport', chartId);
  const draftsOf = entriesOf('disposition', chartId);
  // Draft keys begin with `draftsOf`, so cutting off that many characters leaves the closing key,
  // which selects the label. Two kept drafts add two "Not saved yet" lines below the stored
  // disposition.
  const unsaved = [...useKeptDrafts(draftsOf).kept.keys()].map(
    (key) => `Not saved yet: ${DISPOSITION_PICKER_LABELS[key.slice(draftsOf.length) as ClosingKey]}`,
  );
  // The label of a stored disposition wins over pending transport, so a chart that has both shows
  // the disposition.
  const stored = displayDisposition(disposition) || (pendingTransport ? 'Pending Transport' : 'Pending');

  function handlePendingTransportToggle(isPending: boolean) {
    // The time is sent only when the switch is turned on. Turning it off leaves
    // `pending_transport_at` out of the patch, so the patch itself doesn't clear it.
    const patch = {
      pending_transport: isPending,
      ...(isPending && { pending_transport_at: serverNow() }),
    };
    return transport.save(patch, 'Failed to update transport status.');
  }

  // A transfer draft is mentioned only until a transfer is requested, and a transport draft only
  // while transport is pending, which is also when that row can be pressed to open its details.
  // The disposition row counts as done only if a disposition is stored and no draft waits, since a
  // draft means that the stored value isn't the latest one entered.
  return (
    <RowGroup title="Disposition">
      <SwitchActionRow
        icon="medkit-outline"
        iconColor={called === '' ? 'alert' : consultRequested ? DONE : undefined}
        title="Physician Consult"
        subtitle={consultRequested ? consultText(called) : 'Request a physician consult'}
        value={consultRequested}
        color={DONE}
        isSaving={consult.isSaving}
        disabled={isLocked}
        onValueChange={(isRequested) =>
          void consult.save({ consult_requested: isRequested }, 'Failed to update the consult request.')
        }
      />
      {event?.useCad && event.facilityCount > 1 && (
        <ActionRow
          icon="swap-horizontal-outline"
          title="Request Facility Transfer"
          subtitle={transferRequested ? 'Transfer request active' : 'Request transfer to higher-level care'}
          isDone={transferRequested}
          disabled={isLocked}
          onPress={() => navigate('TransferRequest', { chartId, isActive: transferRequested })}
          {...(!transferRequested && unsavedTransfer)}
        />
      )}
      <SwitchActionRow
        icon="car-outline"
        iconColor={pendingTransport ? colors.hvRed : undefined}
        title="Pending Transport"
        subtitle={transportText(chart, eventTimeZone)}
        value={pendingTransport}
        color={colors.hvRed}
        isSaving={transport.isSaving}
        disabled={isLocked}
        onValueChange={(isPending) => void handlePendingTransportToggle(isPending)}
        onPress={pendingTransport ? () => navigate('PendingTransportDetail', { chartId }) : undefined}
        {...(pendingTransport && unsavedTransport)}
      />
      <ActionRow
        icon="exit-outline"
        title="Patient Disposition"
        subtitle={[stored, ...unsaved].join('\n')}
        iconColor={unsaved.length > 0 ? 'alert' : undefined}
        isDone={Boolean(disposition) && unsaved.length === 0}
        isNeeded={!disposition}
        disabled={isLocked}
        onPress={() => navigate('DispositionPicker', { chartId })}
      />
    </RowGroup>
  );
}

/**
 * The empty string has to be tested first. It is falsy, so the last line would turn it into
 * "Consult requested", which is the text for a result that isn't known yet.
 */
function consultText(called: string | null | undefined): string {
  if (called === '')
    return 'No physician was checked in, so nobody was notified. Turn this off and on to try again.';
  return called ? `Notified: ${called}` : 'Consult requested';
}

/**
 * Details win over the time at which transport was flagged. Missing ones are dropped before
 * joining, so a level of "als" and a unit of "12" with nothing else give "ALS · 12". With no
 * details, a known time gives "Since …" and the prompt to add them.
 */
function transportText(chart: NativeChart, zone: Zone): string {
  if (chart.pendingTransport) {
    const details = [
      chart.transportLevel?.toUpperCase(),
      chart.offsiteTransportAgency,
      chart.transportUnitId,
      chart.offsiteTransportDestination,
    ].filter(Boolean);
    if (details.length > 0) return details.join(' · ');
    if (chart.pendingTransportAt)
      return `Since ${formatTime24(chart.pendingTransportAt, zone)} — tap to add details`;
  }
  return 'Flag patient as awaiting ambulance transport';
}

/** A switch that only flips once the server has saved it, since other people act on it. */
function useSavedSwitch() {
  const { patchChart } = useChart();
  const { isSending, run } = useSending();
  // The request is passed as a function, so that `run` starts it and can cover it with
  // `isSending`. Each caller brings its own failure message.
  const save = (patch: ChartPatch, failureMessage: string) =>
    run(() => patchChart(patch), { failureTitle: 'Error', failureMessage });
  return { isSaving: isSending, save };
}
