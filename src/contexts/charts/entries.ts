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

/** With a bad signal the next patient can't wait for the answer. */
const PATIENCE_MS = 6_000;

export const entries = keptUntilSent<UnsentEntry>({
  kind: 'entry',
  tag: '[Entries]',
  deliver,
  onRefused(id, error) {
    const entry = find(id)!;
    keep({ ...entry, refusal: explainError(error, 'The server rejected this.') });
    if (entry.steps[0]!.act === 'delete') tellNotDeleted(id, entry.chartId, error);
    else if (!awaited.has(id)) tellNotInChart(id, entry.chartId, error);
  },
});
/** Their forms are open, and tell what comes of them. */
const awaited = new Set<string>();

const { find, drop, send } = entries;
const keep = (entry: UnsentEntry) => entries.keep(entry.id, entry);

function keepSteps(entry: UnsentEntry, steps: Step[]): void {
  if (steps.length > 0) keep({ ...entry, steps } as UnsentEntry);
  else drop(entry.id);
}

/** Of the user, the oldest first. */
export function useUnsentEntries(chartId: string | undefined): UnsentEntry[] {
  return Object.values(useStore(entries.items)).filter(
    (entry): entry is UnsentEntry => entry !== undefined && entry.chartId === chartId,
  );
}

/**
 * Documents something, in one step. When there is no answer it stays on the phone, shows in the chart, and is sent by itself
 * as soon as there is a network. Fails when the server refuses it: then nothing is kept here, unless its form is no longer
 * there to tell.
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
  awaited.add(entry.id);
  const sending = send(entry.id);
  const patience = new Promise<'kept'>((resolve) =>
    setTimeout(resolve, isConnected() ? PATIENCE_MS : 0, 'kept'),
  );
  const outcome = await Promise.race([sending, patience]);
  awaited.delete(entry.id);
  if (typeof outcome === 'string') return outcome;
  if (!isFormOpen()) {
    tellNotInChart(entry.id, entry.chartId, outcome.refused);
    return 'kept';
  }
  // What waited before goes on its way without it, unless the chart has it by now.
  if (before && before.steps[0]!.act === find(entry.id)?.steps[0]!.act) {
    keep(before);
    if (!before.refusal) void send(entry.id);
  } else drop(entry.id);
  throw outcome.refused;
}

/** Takes a record out of the chart: it is gone at once, and the server hears of it as of everything else. */
export function removeEntry(kind: UnsentEntry['kind'], chartId: string, id: string): void {
  const entry = find(id) ?? { kind, id, chartId, writer: entries.writer(), steps: [] };
  keepSteps({ ...entry, refusal: undefined }, withStep(entry.steps, { act: 'delete', fields: {}, team: [] }));
  void send(id);
}

/** What the chart holds stays. */
export function discardEntry(id: string): void {
  drop(id);
}

async function deliver({ id }: UnsentEntry): Promise<void> {
  // What has never left the phone can be taken back without a network.
  if (!isConnected()) throw new Error('No network');
  for (let entry = find(id); entry; entry = find(id)) {
    try {
      await sendStep(entry);
    } catch (error) {
      const latest = find(id);
      if (!latest || !isRefused(error)) throw error;
      // That was an answer: nothing of the step has arrived, and what was done since becomes one with it.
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
  // Its writer may be gone, and nobody else signs for it. It waits for them, and sent again it stays one.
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

/** Writes over what its writer saw, and over nothing else: what a colleague has corrected since stays, and they read both. */
async function correct<Record extends Vital | Treatment, Fields>(
  entry: { id: string; chartId: string; steps: Step<Fields>[] },
  fetchAll: (chartId: string) => Promise<Record[]>,
  write: (fields: Partial<Fields>, now: Record, asRead?: Record) => Promise<Record>,
  before?: Record,
): Promise<Record> {
  const { id, chartId, steps } = entry;
  const now = (await fetchAll(chartId)).find((record) => record.id === id);
  // A colleague has deleted it.
  if (!now) throw Object.assign(new Error('The entry you corrected has been deleted.'), { code: 'P0001' });
  const { left, overtaken } = withoutOvertaken(steps[0]!, now);
  // If nobody has corrected it since the last look, something else keeps them from writing.
  const asRead = before?.changedAt === now.changedAt ? undefined : now;
  let stored = now;
  try {
    if (Object.keys(left).length > 0) stored = await write(left, now, asRead);
  } catch (error) {
    if (!(error instanceof ChangedMeanwhile)) throw error;
    return correct(entry, fetchAll, write, now);
  }
  // Whoever has signed out meanwhile reads it when they are back.
  if (overtaken.length > 0 && find(id)) tellOvertaken(chartId, treatmentDetails(stored), overtaken);
  return stored;
}

async function tellInNotes(treatment: Treatment, zone: Zone): Promise<void> {
  try {
    await appendSmartExpansion(treatment.chartId, treatment, treatment.id, zone);
  } catch (error) {
    // The chart has the treatment, and takes no notes any more.
    if (!isRefused(error)) throw error;
    console.warn('[Entries] not in the notes:', messageOf(error));
  }
}

/** What was done counts more than the team: it is stored all the same. */
export async function joinTeam(chartId: string, userId: LegacyUserId): Promise<void> {
  await addToCareTeam(chartId, userId).catch((error: unknown) => {
    // Nothing would ask for it again once the step is stored.
    if (isUnanswered(error)) throw error;
    console.warn('[Entries] not on the care team:', messageOf(error));
  });
}
