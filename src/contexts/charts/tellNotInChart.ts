import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { waitingAlerts } from '@/services/alertQueue';
import { navigationRef } from '@/services/navigation';
import { mayChange } from '@/services/viewedPerson';
import { endsWithSession } from '@/services/waitingQuestions';

import { shownChart } from './shownRecord';

/** Since somebody has signed in or the app has started. */
const told = new Set<string>();
// A sign-out also closes what nobody could read behind the lock.
endsWithSession(() => told.clear());

/**
 * The server doesn't take what somebody has documented, and they have gone on to the next patient: nothing else would lead
 * them back. Each record is told of once, and several of a chart together. Whoever only looks on documents nothing.
 */
export function tellNotInChart(id: string, chartId: string, error: unknown): void {
  const what = `Some of what you documented for ${nameOf(chartId)} is still only on this phone.`;
  tellRefusal('Not in the chart', what, id, chartId, error);
}

/** It shows in the chart again. */
export function tellNotDeleted(id: string, chartId: string, error: unknown): void {
  const what = `Something you deleted is still in the chart of ${nameOf(chartId)}.`;
  tellRefusal('Not deleted', what, id, chartId, error);
}

function tellRefusal(title: string, what: string, id: string, chartId: string, error: unknown): void {
  if (!mayChange() || told.has(id)) return;
  told.add(id);
  const message = `${what} ${explainError(error, 'The server rejected it.')}`;
  if (waitingAlerts().some((alert) => alert.message === message)) return;
  showAlert(title, message, [{ text: 'Later', style: 'cancel' }, openChart(chartId)]);
}

/** Their corrections stay: which of two values is right, only a reader knows. `treatment` is empty for vital signs. */
export function tellOvertaken(chartId: string, treatment: string, corrections: string[]): void {
  const what = `A colleague has already corrected this for ${nameOf(chartId)}. The chart keeps their version:`;
  const lines = [what, treatment, ...corrections].filter(Boolean);
  showAlert('Corrected by a colleague', lines.join('\n'), [
    { text: 'Close', style: 'cancel' },
    openChart(chartId),
  ]);
}

/** Nothing can bring it back but another one, while the patient is still there. */
export function tellLostPhoto(chartId: string, reason: string): void {
  const message = `A photo of ${nameOf(chartId)} was not uploaded, and ${reason}. Please take it again if you can.`;
  showAlert('Photo lost', message, [{ text: 'Close', style: 'cancel' }, openChart(chartId)]);
}

const nameOf = (chartId: string) => shownChart(chartId)?.patientRecord || 'a patient';

const openChart = (chartId: string) => ({
  text: 'Open chart',
  onPress: () => navigationRef.navigate('ChartDetail', { chartId }),
});
