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
 * Whether the unit has stayed on its call since it met the chart's patient, as far as the phone knows. A unit that was sent
 * there again may have come for somebody else.
 */
function hasStayed({ incident, unitIdSearchable }: OfCall, chart: FieldChartRecord | null): boolean {
  const log = queries.getQueryData<IncidentLogEntry[]>(incidentLog(incident.id).name);
  const metAt = Date.parse(chart?.intakeTime ?? '');
  const isSentAgain = ({ action, loggedAt }: IncidentLogEntry) =>
    action === `UNIT ${unitIdSearchable} ▶ ASSIGNED` && Date.parse(loggedAt) > metAt;
  return log !== undefined && !log.some(isSentAgain);
}

/**
 * The unit's chart, or that of another unit if the user is on its patient's care team. Without an answer from the server, it
 * is the last known one. `isSure` is false if the unit may have another patient by now: it has left the call since, or no
 * live connection would have told that a tent has taken over the patient, or that they were released.
 */
export async function findFieldChart(call: OfCall, userId: string) {
  const own = fieldChart(callOf(call));
  const joined = joinedChart(callOf(call), userId);
  const load = async () => {
    const log = loadNow(incidentLog(call.incident.id));
    const [ofUnit, ofOthers] = await Promise.all([loadNow(own), loadNow(joined), log]);
    const found = unlessInTent(ofUnit) ?? ofOthers;
    return { chart: found, isSure: hasStayed(call, found) };
  };
  const chart = knownFieldChart(call) ?? queries.getQueryData<FieldChartRecord | null>(joined.name);
  if (!chart) return load();
  if (!isConnected()) return { chart, isSure: false };
  const stands = stillStands();
  return withTimeLimit(load(), PATIENCE_MS, 'charts').catch(async () => ({
    chart,
    isSure: hasStayed(call, chart) && (await stands),
  }));
}
