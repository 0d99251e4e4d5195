import { addToCareTeam } from '@/api/charts/careTeam';
import { treatmentDetails } from '@/api/charts/rules/treatmentText';
import { appendSmartExpansion } from '@/api/charts/smartExpansion';
import {
  addTreatment,
  deleteTreatment,
  fetchTreatmentsForChart,
  updateTreatment,
  type Treatment,
  type TreatmentFields,
} from '@/api/charts/treatments';
import {
  addVital,
  deleteVital,
  fetchVitalsForChart,
  updateVital,
  type Vital,
  type VitalFields,
} from '@/api/charts/vitals';
import type { LegacyUserId } from '@/lib/ids';
import { useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import type { Zone } from '@/lib/time/zoneTime';
import { isConnected } from '@/services/connection';
import { isUnanswered } from '@/services/unsent/lostAnswer';
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { keptUntilSent } from '@/services/unsent/keptUntilSent';
import { isRefused } from '@/services/unsent/unsentStorage';

import { mirrorInRecord } from './shownRecord';
import { tellNotDeleted, tellNotInChart, tellOvertaken } from './tellNotInChart';
import {
  without,
  withStep,
  withTreatment,
  withVital,
  type Step,
  type TreatmentEntry,
  type UnsentEntry,
  type VitalsEntry,
} from './unsentEntry';
import { withoutOvertaken } from './withoutOvertaken';

/** How long a form waits for the server's answer. On a bad signal, the next patient can't wait any longer. */
const PATIENCE_MS = 6_000;

export const entries = keptUntilSent<UnsentEntry>({
  kind: 'entry',
  tag: '[Entries]',
  deliver,
  onRefused(id, error) {
    const entry = find(id)!;
    keep({ ...entry, refusal: explainError(error, 'The server rejected this.') });
    if (entry.steps[0]!.act === 'delete') tellNotDeleted(id, entry.chartId, error);
    else if (!entriesWithOpenForm.has(id)) tellNotInChart(id, entry.chartId, error);
  },
});
/** The entries for which a form waits for an answer. If the server refuses one, `sendEntry` deals with that. */
const entriesWithOpenForm = new Set<string>();

const { find, drop, send } = entries;
const keep = (entry: UnsentEntry) => entries.keep(entry.id, entry);

function keepSteps(entry: UnsentEntry, steps: Step[]): void {
  if (steps.length > 0) keep({ ...entry, steps } as UnsentEntry);
  else drop(entry.id);
}

/** The user's unsent entries for a chart. */
export function useUnsentEntries(chartId: string | undefined): UnsentEntry[] {
  return Object.values(useStore(entries.items)).filter(
    (entry): entry is UnsentEntry => entry !== undefined && entry.chartId === chartId,
  );
}

/**
 * Sends one step of an entry. Without an answer in time, it stays on the phone, shows in the chart, and is sent later. If
 * the server refuses it, this fails and the step isn't kept. But if its form has closed meanwhile, the step is kept, and an
 * alert tells the user.
 */
export async function sendEntry(
  entry: UnsentEntry,
  isFormOpen: () => boolean = () => true,
): Promise<'sent' | 'kept'> {
  const before = find(entry.id);
  const [step] = entry.steps;
  const isChange = step!.act !== 'correct' || Object.keys(step!.fields).length > 0;
  if (!isChange && !before) return 'sent';
  if (isChange) keepSteps({ ...before, ...entry } as UnsentEntry, withStep(before?.steps ?? [], step!));
  entriesWithOpenForm.add(entry.id);
  const sending = send(entry.id);
  const patience = new Promise<'kept'>((resolve) =>
    setTimeout(resolve, isConnected() ? PATIENCE_MS : 0, 'kept'),
  );
  const outcome = await Promise.race([sending, patience]);
  entriesWithOpenForm.delete(entry.id);
  if (typeof outcome === 'string') return outcome;
  if (!isFormOpen()) {
    tellNotInChart(entry.id, entry.chartId, outcome.refused);
    return 'kept';
  }
  // Earlier steps that still wait are kept without the refused one, unless the chart has them by now.
  if (before && before.steps[0]!.act === find(entry.id)?.steps[0]!.act) {
    keep(before);
    if (!before.refusal) void send(entry.id);
  } else drop(entry.id);
  throw outcome.refused;
}

/**
 * Deletes a record from the chart. It disappears at once, and the deletion is sent like any other entry, later if need be.
 */
export function removeEntry(kind: UnsentEntry['kind'], chartId: string, id: string): void {
  const entry = find(id) ?? { kind, id, chartId, writer: entries.writer(), steps: [] };
  keepSteps({ ...entry, refusal: undefined }, withStep(entry.steps, { act: 'delete', fields: {}, team: [] }));
  void send(id);
}

/** Drops what hasn't been sent of an entry. What the chart already holds stays. */
export function discardEntry(id: string): void {
  drop(id);
}

async function deliver({ id }: UnsentEntry): Promise<void> {
  // Without a network no step may be marked as sent, so that the user can still take it back on the phone.
  if (!isConnected()) throw new Error('No network');
  for (let entry = find(id); entry; entry = find(id)) {
    try {
      await sendStep(entry);
    } catch (error) {
      const latest = find(id);
      if (!latest || !isRefused(error)) throw error;
      // The server has refused the step. It is joined with what the user has done since.
      const steps = latest.steps.map((step) => ({ ...step, isSent: false }));
      keepSteps(latest, steps.reduce<Step[]>(withStep, []));
      if (steps.length === 1) throw error;
    }
  }
}

async function sendStep(entry: UnsentEntry): Promise<void> {
  const { id, chartId } = entry;
  const [step, ...later] = entry.steps;
  const writer = entries.writer();
  keep({ ...entry, steps: [{ ...step, isSent: true }, ...later], refusal: undefined } as UnsentEntry);
  for (const userId of step!.team) await joinTeam(chartId, userId);
  // If the writer has signed out, the entry waits until they are back, since nobody else may sign for it. Sent again, it is
  // still stored only once.
  if (entries.writer() !== writer) return;
  const shown = await store(entry);
  if (entries.writer() !== writer) return;
  await mirrorInRecord(chartId, (record) => ({ ...record, ...shown(record) }));
  const latest = find(id);
  if (latest) keepSteps(latest, latest.steps.slice(1));
}

type Shown = (record: Documented) => Partial<Documented>;
interface Documented {
  vitals: Vital[];
  treatments: Treatment[];
}

async function store(entry: UnsentEntry): Promise<Shown> {
  const { id, chartId, kind, steps } = entry;
  if (steps[0]!.act === 'delete') {
    await (kind === 'vitals' ? deleteVital : deleteTreatment)(id, chartId);
    return ({ vitals, treatments }) => ({
      vitals: without(vitals, id),
      treatments: without(treatments, id),
    });
  }
  if (kind === 'vitals') {
    const stored = await storeVitals(entry);
    return ({ vitals }) => ({ vitals: withVital(vitals, stored) });
  }
  const stored = await storeTreatment(entry);
  return ({ treatments }) => ({ treatments: withTreatment(treatments, stored) });
}

async function storeVitals(entry: VitalsEntry): Promise<Vital> {
  const { id, chartId, writer, steps } = entry;
  const { act, fields } = steps[0]!;
  if (act === 'create') return addVital(chartId, fields as VitalFields, writer, id);
  return correct(entry, fetchVitalsForChart, (left, _now, asRead) => updateVital(id, left, asRead));
}

async function storeTreatment(entry: TreatmentEntry): Promise<Treatment> {
  const { id, chartId, zone, steps } = entry;
  const { act, fields } = steps[0]!;
  if (act === 'correct') {
    return correct(
      entry,
      fetchTreatmentsForChart,
      async ({ performedBy, performerName = null, ...left }: typeof fields, now, asRead) => ({
        ...(await updateTreatment(id, left, performedBy, asRead)),
        performerName: performedBy === undefined ? now.performerName : performerName,
      }),
    );
  }
  const { performedBy, performerName = null, ...given } = fields;
  const stored = await addTreatment(chartId, given as TreatmentFields, performedBy, id);
  await tellInNotes(stored, zone);
  return { ...stored, performerName };
}

/**
 * Corrects only what is still as the writer saw it. What a colleague has corrected since stays, and the writer is told of
 * both versions.
 */
async function correct<Record extends Vital | Treatment, Fields>(
  entry: { id: string; chartId: string; steps: Step<Fields>[] },
  fetchAll: (chartId: string) => Promise<Record[]>,
  write: (fields: Partial<Fields>, now: Record, asRead?: Record) => Promise<Record>,
  before?: Record,
): Promise<Record> {
  const { id, chartId, steps } = entry;
  const now = (await fetchAll(chartId)).find((record) => record.id === id);
  if (!now) throw Object.assign(new Error('The entry you corrected has been deleted.'), { code: 'P0001' });
  const { left, overtaken } = withoutOvertaken(steps[0]!, now);
  // If nobody has changed the record since the last try, that one failed for another reason. A write without conditions then
  // tells which.
  const asRead = before?.changedAt === now.changedAt ? undefined : now;
  let stored = now;
  try {
    if (Object.keys(left).length > 0) stored = await write(left, now, asRead);
  } catch (error) {
    if (!(error instanceof ChangedMeanwhile)) throw error;
    return correct(entry, fetchAll, write, now);
  }
  // A writer who has signed out meanwhile is told when they are back.
  if (overtaken.length > 0 && find(id)) tellOvertaken(chartId, treatmentDetails(stored), overtaken);
  return stored;
}

async function tellInNotes(treatment: Treatment, zone: Zone): Promise<void> {
  try {
    await appendSmartExpansion(treatment.chartId, treatment, treatment.id, zone);
  } catch (error) {
    // The treatment is stored already, and a completed chart takes no more notes.
    if (!isRefused(error)) throw error;
    console.warn('[Entries] not in the notes:', messageOf(error));
  }
}

/** Puts somebody on the care team. If the server refuses, what they did for the patient must still be stored. */
export async function joinTeam(chartId: string, userId: LegacyUserId): Promise<void> {
  await addToCareTeam(chartId, userId).catch((error: unknown) => {
    // Without an answer, the whole step is tried again later. Once it is stored, nothing would add the colleague any more.
    if (isUnanswered(error)) throw error;
    console.warn('[Entries] not on the care team:', messageOf(error));
  });
}
