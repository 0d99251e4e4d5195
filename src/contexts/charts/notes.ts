import { fetchChartText, saveChartText, TEXT_CHANGED, type ChartTextColumn } from '@/api/charts/chart';
import { patchedChart } from '@/api/charts/rules/chartPatch';
import { mergeTexts } from '@/api/charts/rules/mergeTexts';
import type { AccountId } from '@/lib/ids';
import { createQueues } from '@/lib/state/createQueue';
import { createStore, useStore } from '@/lib/state/store';
import { explainError, messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { isRefused, unsentWork } from '@/services/unsentWork';

import { mirrorInRecord, shownChart } from './shownRecord';

const SAVED_AFTER_MS = 2_000;
const SHOWN_AS_SAVED_MS = 2_000;
const TRIED_AGAIN_MS = 30_000;

/** What stays on the phone until the server has it. */
interface UnsentNote {
  chartId: string;
  column: ChartTextColumn;
  /** What the server held when it was last heard. */
  stored: string;
  text: string;
  /** On its way when the connection was lost: it may have arrived. */
  sent?: string;
}

export interface Note extends UnsentNote {
  status: 'idle' | 'pending' | 'saving' | 'saved' | 'error';
  /** Why the server doesn't take it. Null when it couldn't be asked. */
  refusal: string | null;
}

/** The texts that are being written, also after their editor has closed, until they are stored. */
const notes = createStore<Record<string, Note | undefined>>({});
const inEditor = new Set<string>();
const timers = new Map<string, ReturnType<typeof setTimeout>>();
/** An older save never lands on a newer one. */
const inTurn = createQueues();
let phone: ReturnType<typeof unsentWork<UnsentNote>> | null = null;

const find = (key: string) => notes.current()[key];

export const noteKey = (chartId: string, column: ChartTextColumn) => `${chartId}/${column}`;

/** Undefined when the chart's own text is all there is. */
export function useNote(chartId: string, column: ChartTextColumn): Note | undefined {
  return useStore(notes)[noteKey(chartId, column)];
}

/** Why the server doesn't take the text; null when it couldn't be asked. */
export const refusalOf = (key: string) => find(key)?.refusal ?? null;

/** An editor begins with what is known of the text, which may be old: the server's follows. */
export function openNote(chartId: string, column: ChartTextColumn, text: string): string {
  const key = noteKey(chartId, column);
  inEditor.add(key);
  if (!find(key))
    notes.change({ [key]: { chartId, column, stored: text, text, status: 'idle', refusal: null } });
  refreshNote(key);
  return key;
}

export function closeNote(key: string): void {
  inEditor.delete(key);
  if (isUnsent(find(key))) void sendNote(key);
  else forget(key);
}

/** Adds at the end of a text, whether its editor is still open or not. */
export async function addToNote(
  chartId: string,
  column: ChartTextColumn,
  addition: string,
  between = ' ',
): Promise<void> {
  const key = noteKey(chartId, column);
  const isOpen = inEditor.has(key);
  if (!isOpen) {
    openNote(chartId, column, '');
    await inTurn(key, async () => {});
  }
  const text = find(key)?.text.trim();
  writeNote(key, text ? text + between + addition : addition);
  if (!isOpen) closeNote(key);
}

export function writeNote(key: string, text: string): void {
  change(key, { text, status: 'pending', refusal: null });
  sendLater(key, SAVED_AFTER_MS);
}

/** Stores the text as it is now. False when it couldn't be. */
export function sendNote(key: string): Promise<boolean> {
  callOff(key);
  return inTurn(key, async () => {
    if (!find(key)) return true;
    change(key, { status: 'saving' });
    try {
      await store(key);
      settle(key);
      return true;
    } catch (error) {
      fail(key, error);
      return false;
    }
  });
}

/** Takes over what others have written in it. */
export function refreshNote(key: string): void {
  void inTurn(key, async () => {
    await hear(key).catch(() => {});
    if (isUnsent(find(key)) && !timers.has(key)) sendLater(key, SAVED_AFTER_MS);
  });
}

/** A text that the editor has sent or heard before is no news. */
export function isNewsFor(key: string, text: unknown): boolean {
  const note = find(key);
  return (text ?? '') !== note?.stored && text !== note?.sent;
}

export function sendNotes(): void {
  for (const [key, note] of Object.entries(notes.current())) if (isUnsent(note)) void sendNote(key);
}

/** Begins with what this writer has left unsent on this phone. Call what it returns once they are gone. */
export function followNotes(writer: AccountId): () => void {
  const own = (phone = unsentWork<UnsentNote>(writer, 'note'));
  void own.readAll().then((unsent) => {
    if (phone !== own) return;
    for (const [key, note] of unsent) {
      const open = find(key);
      // Somebody may write already.
      const text = open ? mergeTexts(open.stored, open.text, note.text).text : note.text;
      notes.change({ [key]: { ...note, text, status: 'pending', refusal: null } });
    }
    sendNotes();
  });
  return () => {
    phone = null;
    Object.keys(notes.current()).forEach(forget);
  };
}

async function store(key: string): Promise<void> {
  if (find(key)?.sent !== undefined) await hear(key);
  for (let note = find(key); isUnsent(note); note = find(key)) {
    const { chartId, column, text, stored } = note;
    change(key, { sent: text });
    try {
      const now = await saveChartText(chartId, column, text, stored);
      take(key, text, now);
      await mirrorInRecord(chartId, (record) => ({
        ...record,
        chart: patchedChart(record.chart, { [column]: now }),
      }));
      return;
    } catch (error) {
      if (codeOf(error) !== TEXT_CHANGED) throw error;
      take(key, stored, await fetchChartText(chartId, column));
    }
  }
}

async function hear(key: string): Promise<void> {
  const asked = find(key);
  if (!asked) return;
  const theirs = await fetchChartText(asked.chartId, asked.column);
  const { stored, sent = stored } = find(key) ?? asked;
  const [before = stored] = [stored, sent]
    .filter((text) => theirs.startsWith(text))
    .sort((one, other) => other.length - one.length);
  take(key, before, theirs);
}

/** The server holds their text, which began as `before`. What has been typed since stays. */
function take(key: string, before: string, theirs: string): void {
  const note = find(key);
  if (!note) return;
  const { text, isDoubled } = mergeTexts(before, note.text, theirs);
  change(key, { stored: theirs, text, sent: undefined });
  if (isDoubled) tellDoubled(note);
}

function settle(key: string): void {
  const note = find(key);
  if (!note) return;
  // Somebody has gone on writing, and the next save waits.
  if (isUnsent(note)) return change(key, { status: 'pending' });
  if (!inEditor.has(key)) return forget(key);
  change(key, { status: 'saved' });
  setTimeout(() => find(key)?.status === 'saved' && change(key, { status: 'idle' }), SHOWN_AS_SAVED_MS);
}

function fail(key: string, error: unknown): void {
  console.warn('[NarrativeEditor]', messageOf(error));
  if (!find(key)) return;
  if (isRefused(error)) {
    const refusal = explainError(error, 'The server does not take this text.');
    change(key, { status: 'error', refusal, sent: undefined });
  } else {
    change(key, { status: 'error', refusal: null });
    sendLater(key, TRIED_AGAIN_MS);
  }
}

function change(key: string, changes: Partial<Note>): void {
  const before = find(key);
  if (!before) return;
  const note = { ...before, ...changes };
  notes.change({ [key]: note });
  const { chartId, column, stored, text, sent } = note;
  if (isUnsent(note)) phone?.keep(key, { chartId, column, stored, text, sent });
  else if (isUnsent(before)) phone?.drop(key);
}

function forget(key: string): void {
  callOff(key);
  notes.change({ [key]: undefined });
}

function callOff(key: string): void {
  clearTimeout(timers.get(key));
  timers.delete(key);
}

function sendLater(key: string, ms: number): void {
  callOff(key);
  timers.set(
    key,
    setTimeout(() => void sendNote(key), ms),
  );
}

function isUnsent(note: Note | undefined): note is Note {
  return note !== undefined && note.text !== note.stored;
}

function codeOf(error: unknown): unknown {
  return (error as { code?: unknown } | null)?.code;
}

function tellDoubled({ chartId, column }: Note): void {
  const patient = shownChart(chartId)?.patientRecord || 'a patient';
  showAlert(
    'Please read this note again',
    `Somebody else has rewritten the same sentence in the ${column.replaceAll('_', ' ')} of ${patient}. Both versions are in the text now.`,
  );
}
