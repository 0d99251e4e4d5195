import { addToCareTeam } from '@/api/charts/careTeam';
import type { ChartRecord } from '@/api/charts/reads';
import {
  addTreatment,
  appendSmartExpansion,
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
import { changedFields } from '@/lib/changedFields';
import type { LegacyUserId } from '@/lib/ids';
import { useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import { isConnected } from '@/services/connection';
import { changed } from '@/services/data/reads';
import { keptUntilSent } from '@/services/keptUntilSent';
import { isRefused } from '@/services/unsentWork';

import { mirrorInRecord, shownRecord } from './shownRecord';
import { tellNotInChart } from './tellNotInChart';
import {
  without,
  withTreatment,
  withVital,
  type TreatmentEntry,
  type UnsentEntry,
  type VitalsEntry,
} from './unsentEntry';

/** With a bad signal the next patient can't wait for the answer. */
const PATIENCE_MS = 6_000;

export const entries = keptUntilSent<UnsentEntry>({
  kind: 'entry',
  tag: '[Entries]',
  deliver,
  onRefused(id, error) {
    const entry = find(id)!;
    keep({ ...entry, refusal: explainError(error, 'The server does not take this.') });
    if (!awaited.has(id)) tellNotInChart(id, entry.chartId, error);
  },
});
/** Their forms are open, and tell what comes of them. */
const awaited = new Set<string>();

const { find, drop, send } = entries;
const keep = (entry: UnsentEntry) => entries.keep(entry.id, entry);

/** Of the user, the oldest first. */
export function useUnsentEntries(chartId: string | undefined): UnsentEntry[] {
  return Object.values(useStore(entries.items)).filter(
    (entry): entry is UnsentEntry => entry !== undefined && entry.chartId === chartId,
  );
}

/**
 * Documents something. When there is no answer it stays on the phone, shows in the chart, and is sent by itself as soon as
 * there is a network. Fails when the server refuses it: then nothing is kept here, unless its form is no longer there to
 * tell.
 */
export async function sendEntry(
  entry: UnsentEntry,
  isFormOpen: () => boolean = () => true,
): Promise<'sent' | 'kept'> {
  const before = find(entry.id);
  const was = entry.isCorrection ? recordsOf(entry, shownRecord(entry.chartId)).find(isOf(entry)) : undefined;
  keep(before ? corrected(before, entry) : ({ ...entry, was } as UnsentEntry));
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
  if (before) keep(before);
  else drop(entry.id);
  throw outcome.refused;
}

/** Takes a record out of the chart. What was never sent needs no network for that. */
export async function removeEntry(kind: UnsentEntry['kind'], chartId: string, id: string): Promise<void> {
  if (isOnServer(id)) await (kind === 'vitals' ? deleteVital(id) : deleteTreatment(id));
  drop(id);
  await mirrorInRecord(chartId, (record) => ({
    ...record,
    vitals: without(record.vitals, id),
    treatments: without(record.treatments, id),
  }));
}

function isOnServer(id: string): boolean {
  const unsent = find(id);
  return !unsent || unsent.isCorrection || unsent.sent !== undefined;
}

/** Of a correction, what the chart holds stays. */
export function discardEntry(id: string): void {
  drop(id);
}

/** Before it was sent, it is still one. */
const corrected = (before: UnsentEntry, { fields, ...entry }: UnsentEntry) =>
  ({
    ...before,
    ...entry,
    isCorrection: before.isCorrection,
    fields: { ...before.fields, ...fields },
  }) as UnsentEntry;

async function deliver({ id }: UnsentEntry): Promise<void> {
  // What has never left the phone can be taken back without a network.
  if (!isConnected()) throw new Error('No network');
  for (let entry = find(id); entry; entry = find(id)) await store(entry);
}

async function store(entry: UnsentEntry): Promise<void> {
  const { id, chartId, fields } = entry;
  const writer = entries.writer();
  keep({ ...entry, sent: fields, refusal: undefined } as UnsentEntry);
  const asSent = find(id);
  for (const userId of entry.team) await joinTeam(chartId, userId);
  const meant = entry.isCorrection && entry.sent ? await withoutOvertaken(entry) : entry;
  // Its writer may be gone, and nobody else signs for it. It waits for them, and sent again it stays one.
  if (entries.writer() !== writer) return;
  if (meant) {
    const stored = meant.kind === 'vitals' ? await storeVitals(meant) : await storeTreatment(meant);
    if (entries.writer() !== writer) return;
    await mirrorInRecord(chartId, (record) => ({ ...record, ...stored(record) }));
  } else changed('charts', chartId);
  // Somebody may have corrected it meanwhile.
  if (find(id) === asSent) drop(id);
}

/**
 * A correction that may have arrived already: what a colleague has corrected since stays. Null when nothing is left of it.
 */
async function withoutOvertaken(entry: UnsentEntry): Promise<UnsentEntry | null> {
  const { kind, chartId, was, sent, fields } = entry;
  const records = await (kind === 'vitals' ? fetchVitalsForChart(chartId) : fetchTreatmentsForChart(chartId));
  const now = records.find(isOf(entry));
  if (!now || !was) return entry;
  const valueIn = (record: object | undefined, name: string) => {
    const value = (record as Record<string, unknown> | undefined)?.[name] ?? '';
    return name.endsWith('At') ? Date.parse(String(value)) : String(value);
  };
  const left = Object.entries(fields).filter(([name]) =>
    [was, sent].some((known) => valueIn(known, name) === valueIn(now, name)),
  );
  const isReassigned = kind === 'treatment' && entry.performedBy !== undefined;
  return left.length > 0 || isReassigned
    ? ({ ...entry, fields: Object.fromEntries(left) } as UnsentEntry)
    : null;
}

const isOf =
  ({ id }: UnsentEntry) =>
  (record: { id: string }) =>
    record.id === id;

const recordsOf = ({ kind }: UnsentEntry, record: ChartRecord | undefined): (Vital | Treatment)[] =>
  (kind === 'vitals' ? record?.vitals : record?.treatments) ?? [];

type Shown = (record: ChartRecord) => Partial<ChartRecord>;

async function storeVitals(entry: VitalsEntry): Promise<Shown> {
  const { id, chartId, isCorrection, fields, sent, writer } = entry;
  let stored = isCorrection
    ? await updateVital(id, fields)
    : await addVital(chartId, fields as VitalFields, writer, id);
  const since = isCorrection || !sent ? {} : changedFields(sent, fields);
  if (Object.keys(since).length > 0) stored = await updateVital(id, since);
  return ({ vitals }) => ({ vitals: withVital(vitals, stored) });
}

async function storeTreatment(entry: TreatmentEntry): Promise<Shown> {
  const { id, chartId, isCorrection, fields, sent, performedBy } = entry;
  let stored = isCorrection
    ? await updateTreatment(id, fields, performedBy)
    : await addTreatment(chartId, fields as TreatmentFields, performedBy, id);
  const since = isCorrection || !sent ? {} : changedFields(sent, fields);
  if (Object.keys(since).length > 0) stored = await updateTreatment(id, since, performedBy);
  // A phone's clock may be ahead: the notes tell what the chart does.
  if (!isCorrection) await tellInNotes({ ...entry, fields: { ...fields, performedAt: stored.performedAt } });
  return ({ treatments }) => {
    const before = treatments.find((one) => one.id === id);
    const { performerName = before?.performerName ?? null } = entry;
    return { treatments: withTreatment(treatments, { ...stored, performerName }) };
  };
}

async function tellInNotes({ id, chartId, fields, zone }: TreatmentEntry): Promise<void> {
  try {
    await appendSmartExpansion(chartId, fields as TreatmentFields, id, zone);
  } catch (error) {
    // The chart has the treatment, and takes no notes any more.
    if (!isRefused(error)) throw error;
    console.warn('[Entries] not in the notes:', messageOf(error));
  }
}

/** What was done counts more than the team: it is stored all the same. */
async function joinTeam(chartId: string, userId: LegacyUserId): Promise<void> {
  await addToCareTeam(chartId, userId).catch((error) =>
    console.warn('[Entries] not on the care team:', messageOf(error)),
  );
}
