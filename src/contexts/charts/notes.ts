import { fetchChartText, saveChartText, TEXT_CHANGED, type ChartTextColumn } from '@/api/charts/chart';
import { patchedChart } from '@/api/charts/rules/chartPatch';
import { useStore } from '@/lib/state/store';
import { showAlert } from '@/services/alert';

import { isUnsent, writtenTexts, type Answer, type WrittenText } from '../data/writtenTexts';
import { mirrorInRecord, shownChart } from './shownRecord';
import { tellNotInChart } from './tellNotInChart';

const SHOWN_AS_SAVED_MS = 2_000;

export type Note = WrittenText & { isLate?: boolean };

/** The charts' texts that are being written. They stay here after their editor has closed, until they are stored. */
export const notes = writtenTexts({
  kind: 'note',
  savedAfterMs: 2_000,
  tag: '[NarrativeEditor]',
  save,
  read: (key) => fetchChartText(...placeOf(key)),
  onSaved(key) {
    if (!editors.has(key)) return notes.forget(key);
    const settle = () => notes.find(key)?.status === 'saved' && notes.change(key, { status: 'idle' });
    setTimeout(settle, SHOWN_AS_SAVED_MS);
  },
  onDoubled: tellDoubled,
  onRefused(key, error) {
    if (!editors.has(key)) tellNotInChart(key, placeOf(key)[0], error);
  },
});
/** By text, how many editors are open on this phone. */
const editors = new Map<string, number>();

export const { send: sendNote, write: writeNote } = notes;

export const noteKey = (chartId: string, column: ChartTextColumn) => `${chartId}/${column}`;
const placeOf = (key: string) => key.split('/') as [chartId: string, column: ChartTextColumn];

/** The text as it is being written on this phone. Undefined if the chart's own text is all there is. */
export function useNote(chartId: string, column: ChartTextColumn): Note | undefined {
  const key = noteKey(chartId, column);
  const isLate = useStore(notes.late)[key];
  const note = notes.useAll()[key];
  return note && { ...note, isLate };
}

/** Why the server has rejected the text. Null if it hasn't. */
export const refusalOf = (key: string) => notes.find(key)?.refusal ?? null;

/**
 * `text`, which may be old, shows in the editor while the server's is being loaded. A text that is being written already
 * stays as it is.
 */
export function openNote(chartId: string, column: ChartTextColumn, text: string): string {
  const key = noteKey(chartId, column);
  editors.set(key, (editors.get(key) ?? 0) + 1);
  if (!notes.find(key)) notes.open(key, text);
  refreshNote(key);
  return key;
}

export function closeNote(key: string): void {
  const left = (editors.get(key) ?? 1) - 1;
  if (left > 0) editors.set(key, left);
  else editors.delete(key);
  if (isUnsent(notes.find(key))) void sendNote(key);
  else if (left === 0) notes.forget(key);
}

/** Adds at the end of a text, whether its editor is open or not, unless its writer signs out before that. */
export async function addToNote(
  chartId: string,
  column: ChartTextColumn,
  addition: string,
  between = ' ',
): Promise<void> {
  const writer = notes.writer();
  const key = openNote(chartId, column, '');
  await notes.refresh(key);
  if (notes.writer() === writer) {
    const text = notes.find(key)?.text.trim();
    writeNote(key, text ? text + between + addition : addition);
  }
  closeNote(key);
}

/** Takes over what others have written in the text. */
export const refreshNote = (key: string) => void notes.refresh(key);

/** Whether a text from the server differs from what the editor last sent and received. */
export function isNewsFor(key: string, text: unknown): boolean {
  const note = notes.find(key);
  return (text ?? '') !== note?.stored && text !== note?.sent;
}

async function save(key: string, text: string, stored: string): Promise<Answer> {
  const [chartId, column] = placeOf(key);
  try {
    const now = await saveChartText(chartId, column, text, stored);
    await mirrorInRecord(chartId, (record) => ({
      ...record,
      chart: patchedChart(record.chart, { [column]: now }),
    }));
    return { before: text, now };
  } catch (error) {
    if ((error as { code?: unknown } | null)?.code !== TEXT_CHANGED) throw error;
    return { before: stored, now: await fetchChartText(chartId, column) };
  }
}

function tellDoubled(key: string): void {
  const [chartId, column] = placeOf(key);
  const patient = shownChart(chartId)?.patientRecord || 'a patient';
  showAlert(
    'Please read this note again',
    `Somebody else has rewritten the same sentence in the ${column.replaceAll('_', ' ')} of ${patient}. Both versions are in the text now.`,
  );
}
