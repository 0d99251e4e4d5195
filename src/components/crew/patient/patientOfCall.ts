import {
  createFieldChart,
  fetchFieldChart,
  fieldChart,
  newFieldChartIds,
  type FieldCall,
  type FieldChartIds,
  type FieldChartInput,
  type FieldChartRecord,
} from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { createStore, useStore } from '@/lib/state/store';
import { ask } from '@/services/ask';
import { changed, keep, queries } from '@/services/data/reads';
import { endsWithSession } from '@/services/waitingQuestions';

interface OfCall {
  incident: ActiveIncident;
  unitIdSearchable: string;
}

/** What lies over the whole screen. It stays when dispatch ends the call: the patient is still there. */
export type FieldPatientView =
  | ({ kind: 'create'; ids: FieldChartIds } & OfCall)
  | ({ kind: 'transfer'; chart: FieldChartRecord } & OfCall);

const shown = createStore<{ view: FieldPatientView | null }>({ view: null });

export const useFieldPatientView = () => useStore(shown).view;
export const closeFieldPatient = () => shown.change({ view: null });
endsWithSession(closeFieldPatient);

export function startFieldChart(call: OfCall): void {
  shown.change({ view: { kind: 'create', ids: newFieldChartIds(), ...call } });
}

export function showTransferCode(call: OfCall, chart: FieldChartRecord): void {
  shown.change({ view: { kind: 'transfer', chart, ...call } });
}

export const callOf = ({ incident, unitIdSearchable }: OfCall): FieldCall => ({
  eventId: incident.eventId,
  incidentId: incident.id,
  unitIdSearchable,
});

export const patientDraftOf = (incidentId: string) => `field-patient:${incidentId}`;

type NewPatient = Omit<FieldChartInput, keyof FieldCall>;

/** Null when a colleague of the unit has begun a chart meanwhile, and nobody wants a second one. */
export async function createPatientOfCall(
  call: OfCall,
  patient: NewPatient,
  ids: FieldChartIds,
): Promise<FieldChartRecord | null> {
  const known = await fetchFieldChart(callOf(call));
  if (known && known.id !== ids.chart && !(await isAnotherPatient(known))) return null;
  const chart = await createFieldChart({ ...callOf(call), ...patient }, ids);
  // Also without a network from now on.
  const { name } = fieldChart(callOf(call));
  queries.setQueryData(name, chart);
  keep(name, chart);
  changed('charts');
  return chart;
}

/** As it was last read: its code needs no network. */
export const knownFieldChart = (call: OfCall) =>
  queries.getQueryData<FieldChartRecord | null>(fieldChart(callOf(call)).name) ?? null;

function isAnotherPatient({ patientRecord }: FieldChartRecord): Promise<boolean> {
  const question = `Your unit has a chart for this call: ${patientRecord}. Is this another patient?`;
  return ask('Chart already started', question, { yes: 'Another patient', no: 'Same patient' });
}
