import type { OfCall } from '@/api/charts/uncharted';
import {
  fetchFieldChart,
  fieldChart,
  joinedChart,
  NAMELESS,
  type FieldCall,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import { createStore, useStore } from '@/lib/state/store';
import { queries } from '@/services/data/reads';
import { endsWithSession } from '@/services/waitingQuestions';

/** What lies over the whole screen. It stays when dispatch ends the call: the patient is still there. */
export type FieldPatientView =
  ({ kind: 'create' } & OfCall) | ({ kind: 'transfer'; chart: FieldChartRecord } & OfCall);

const shown = createStore<{ view: FieldPatientView | null }>({ view: null });

export const useFieldPatientView = () => useStore(shown).view;
export const isFieldPatientShown = () => shown.current().view !== null;
export const closeFieldPatient = () => shown.change({ view: null });
endsWithSession(closeFieldPatient);

export function startFieldChart(call: OfCall): void {
  shown.change({ view: { ...call, kind: 'create' } });
}

export function showTransferCode(call: OfCall, chart: FieldChartRecord): void {
  shown.change({ view: { ...call, kind: 'transfer', chart } });
}

/** A tent that scans the code of a chart that is to be deleted would go on there. */
export function replaceTransferCode(call: OfCall, leftId: string, chart: FieldChartRecord): void {
  const { view } = shown.current();
  if (view?.kind === 'transfer' && view.chart.id === leftId) showTransferCode(call, chart);
}

export const callOf = ({ incident, unitIdSearchable }: OfCall): FieldCall => ({
  eventId: incident.eventId,
  incidentId: incident.id,
  unitIdSearchable,
});

/** Ana Ruiz, 61, Female */
export const whoIs = ({ patientRecord, patientAge, patientSex }: FieldChartRecord) =>
  [patientRecord || NAMELESS, patientAge, patientSex].filter(Boolean).join(', ');

/** What is being written in a call's short chart. */
export const fieldDraftOf = (incidentId: string, chartId = 'new') => `field-chart:${incidentId}:${chartId}`;

/** Whoever is brought after that must not get this one's code. */
const unlessInTent = (chart: FieldChartRecord | null | undefined) =>
  chart?.isInTent ? null : (chart ?? null);

/** As it was last read: its code needs no network. */
export const knownFieldChart = (call: OfCall) =>
  unlessInTent(queries.getQueryData<FieldChartRecord | null>(fieldChart(callOf(call)).name));

/** The unit's chart, or another unit's whose patient the user cares for too. That one is also known without a network. */
export async function findFieldChart(call: OfCall, userId: string): Promise<FieldChartRecord | null> {
  const joined = joinedChart(callOf(call), userId);
  try {
    return unlessInTent(await fetchFieldChart(callOf(call))) ?? (await joined.load());
  } catch (error) {
    const kept = queries.getQueryData<FieldChartRecord | null>(joined.name);
    if (kept) return kept;
    throw error;
  }
}
