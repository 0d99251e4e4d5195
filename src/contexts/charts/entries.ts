import { addToCareTeam } from '@/api/charts/careTeam';
import type { ChartRecord } from '@/api/charts/reads';
import {
  addTreatment,
  appendSmartExpansion,
  deleteTreatment,
  updateTreatment,
  type TreatmentFields,
} from '@/api/charts/treatments';
import { addVital, deleteVital, updateVital, type VitalFields } from '@/api/charts/vitals';
import { changedFields } from '@/lib/changedFields';
import type { AccountId, LegacyUserId } from '@/lib/ids';
import { createQueues } from '@/lib/state/createQueue';
import { createStore, useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import { isConnected } from '@/services/connection';
import { isRefused, unsentWork } from '@/services/unsentWork';

import { mirrorInRecord } from './shownRecord';
import {
  without,
  withTreatment,
  withVital,
  type TreatmentEntry,
  type UnsentEntry,
  type VitalsEntry,
} from './unsentEntry';

const TRIED_AGAIN_MS = 30_000;
/** With a bad signal the next patient can't wait for the answer. */
const PATIENCE_MS = 6_000;

const entries = createStore<Record<string, UnsentEntry | undefined>>({});
const inTurn = createQueues();
let phone: ReturnType<typeof unsentWork<UnsentEntry>> | null = null;
let retry: ReturnType<typeof setTimeout> | undefined;

const find = (id: string) => entries.current()[id];
const all = () => Object.values(entries.current()).filter((entry) => entry !== undefined);

/** Of the user, the oldest first. */
export function useUnsentEntries(chartId: string | undefined): UnsentEntry[] {
  return Object.values(useStore(entries)).filter(
    (entry): entry is UnsentEntry => entry !== undefined && entry.chartId === chartId,
  );
}

/**
 * Documents something. When there is no answer it stays on the phone, shows in the chart, and is sent by itself as soon as
 * there is a network. Fails when the server refuses it: then nothing is kept here.
 */
export async function sendEntry(entry: UnsentEntry): Promise<'sent' | 'kept'> {
  const before = find(entry.id);
  keep(before ? corrected(before, entry) : entry);
  const sending = send(entry.id);
  const patience = new Promise<'kept'>((resolve) =>
    setTimeout(resolve, isConnected() ? PATIENCE_MS : 0, 'kept'),
  );
  const outcome = await Promise.race([sending, patience]);
  if (typeof outcome === 'string') return outcome;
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

/** What was refused is tried again too: somebody may have opened the chart. */
export function sendEntries(): void {
  for (const { id } of all()) void send(id);
}

/** Begins with what this writer has left unsent on this phone. Call what it returns once they are gone. */
export function followEntries(account: AccountId): () => void {
  const own = (phone = unsentWork<UnsentEntry>(account, 'entry'));
  void own.readAll().then((unsent) => {
    if (phone !== own) return;
    for (const [id, entry] of unsent) if (!find(id)) entries.change({ [id]: entry });
    sendEntries();
  });
  return () => {
    phone = null;
    clearTimeout(retry);
    for (const { id } of all()) entries.change({ [id]: undefined });
  };
}

/** Before it was sent, it is still one. */
const corrected = (before: UnsentEntry, { fields, ...entry }: UnsentEntry) =>
  ({
    ...before,
    ...entry,
    isCorrection: before.isCorrection,
    fields: { ...before.fields, ...fields },
  }) as UnsentEntry;

function keep(entry: UnsentEntry): void {
  entries.change({ [entry.id]: entry });
  phone?.keep(entry.id, entry);
}

function drop(id: string): void {
  entries.change({ [id]: undefined });
  phone?.drop(id);
}

type Outcome = 'sent' | 'kept' | { refused: unknown };

/** An older state never lands on a newer one. */
function send(id: string): Promise<Outcome> {
  return inTurn(id, async () => {
    if (!isConnected()) return 'kept';
    try {
      for (let entry = find(id); entry; entry = find(id)) await deliver(entry);
      return 'sent';
    } catch (error) {
      console.warn('[Entries] not sent yet:', messageOf(error));
      const entry = find(id);
      if (entry && isRefused(error)) {
        keep({ ...entry, refusal: explainError(error, 'The server does not take this.') });
        return { refused: error };
      }
      clearTimeout(retry);
      retry = setTimeout(sendEntries, TRIED_AGAIN_MS);
      return 'kept';
    }
  });
}

async function deliver(entry: UnsentEntry): Promise<void> {
  const { id, chartId, isCorrection, fields } = entry;
  const owner = phone;
  if (!isCorrection) keep({ ...entry, sent: fields, refusal: undefined } as UnsentEntry);
  const asSent = find(id);
  for (const userId of entry.team) await joinTeam(chartId, userId);
  // Its writer may be gone, and nobody else signs for it. It waits for them, and sent again it stays one.
  if (phone !== owner) return;
  const stored = entry.kind === 'vitals' ? await storeVitals(entry) : await storeTreatment(entry);
  if (phone !== owner) return;
  await mirrorInRecord(chartId, (record) => ({ ...record, ...stored(record) }));
  // Somebody may have corrected it meanwhile.
  if (find(id) === asSent) drop(id);
}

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
