import { NAMELESS } from '@/api/charts/rules/demographics';
import type { OfCall } from '@/api/charts/uncharted';
import { fieldChart, joinedChart, type FieldCall, type FieldChartRecord } from '@/api/crew/fieldChart';
import { incidentLog, type IncidentLogEntry } from '@/api/crew/incident';
import { createStore, useStore } from '@/lib/state/store';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { isConnected } from '@/services/connection';
import { stillStands } from '@/services/data/live';
import { loadNow, queries } from '@/services/data/reads';
import { endsWithSession } from '@/services/waitingQuestions';

/**
 * What covers the whole screen: the form for a patient, or the code that hands them over. It stays when dispatch ends the
 * call, since the patient is still there.
 */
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

export const callOf = ({ incident, unitIdSearchable }: OfCall): FieldCall => ({
  eventId: incident.eventId,
  incidentId: incident.id,
  unitIdSearchable,
});

/** Such as "Ana Ruiz, 61, Female". */
export const whoIs = ({ patientRecord, patientAge, patientSex }: FieldChartRecord) =>
  [patientRecord || NAMELESS, patientAge, patientSex].filter(Boolean).join(', ');

/** Null if a tent has taken over the chart's patient: the next patient must not get the same code. */
const unlessInTent = (chart: FieldChartRecord | null | undefined) =>
  chart?.isInTent ? null : (chart ?? null);

/** The call's chart as it was last loaded, so that its code can be shown without a network. */
export const knownFieldChart = (call: OfCall) =>
  unlessInTent(queries.getQueryData<FieldChartRecord | null>(fieldChart(callOf(call)).name));

/** How long to wait for the server: the user stands beside their patient and needs the code. */
const PATIENCE_MS = 2_000;

/**
 * Whether the chart's patient must be the one whom the unit has with it, as far as the phone knows. A unit that has several
 * patients, or was sent to its call again after it had met this one, may be bringing somebody else.
 */
function isOnlyPatient({ incident, unitIdSearchable }: OfCall, chart: FieldChartRecord | null): boolean {
  const log = queries.getQueryData<IncidentLogEntry[]>(incidentLog(incident.id).name) ?? [];
  const metAt = Date.parse(chart?.intakeTime ?? '');
  const sending = ['ASSIGNED', 'EN ROUTE'].map((status) => `UNIT ${unitIdSearchable} ▶ ${status}`);
  const isSentAgain = log.some(
    ({ action, loggedAt }) => sending.includes(action) && Date.parse(loggedAt) > metAt,
  );
  return !chart?.isOneOfSeveral && !isSentAgain;
}

/**
 * The unit's chart, or that of another unit if the user is on its patient's care team. Without an answer from the server, it
 * is the last known one. `isSure` is then only true if a live connection would have told that a tent has taken over the
 * patient, or that they were released.
 */
export async function findFieldChart(call: OfCall, userId: string) {
  const own = fieldChart(callOf(call));
  const joined = joinedChart(callOf(call), userId);
  const load = async () => {
    const [ofUnit, ofOthers] = await Promise.all([
      loadNow(own),
      loadNow(joined),
      loadNow(incidentLog(call.incident.id)),
    ]);
    const found = unlessInTent(ofUnit) ?? ofOthers;
    return { chart: found, isSure: isOnlyPatient(call, found) };
  };
  const chart = knownFieldChart(call) ?? queries.getQueryData<FieldChartRecord | null>(joined.name);
  if (!chart) return load();
  if (!isConnected()) return { chart, isSure: false };
  const stands = stillStands();
  return withTimeLimit(load(), PATIENCE_MS, 'charts').catch(async () => ({
    chart,
    isSure: isOnlyPatient(call, chart) && (await stands),
  }));
}
