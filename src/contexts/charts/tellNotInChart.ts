import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { waitingAlerts } from '@/services/alertQueue';
import { navigationRef } from '@/services/navigation';
import { mayChange } from '@/services/viewedPerson';
import { endsWithSession } from '@/services/waitingQuestions';

import { shownChart } from './shownRecord';

/** The entries whose refusal the user has been told of, since they signed in or the app started. */
const told = new Set<string>();
// A sign-out also closes alerts that nobody could read behind the app's lock, so their entries are told of again.
endsWithSession(() => told.clear());

/**
 * Tells a user that the server has rejected something they documented. They may have gone on to the next patient, and
 * nothing else would lead them back. An administrator who sees the app as somebody else isn't told.
 */
export function tellNotInChart(id: string, chartId: string, error: unknown): void {
  const what = `Some of what you documented for ${nameOf(chartId)} is still only on this phone.`;
  tellRefusal('Not in the chart', what, id, chartId, error);
}

/** Tells a user that the server has rejected a deletion. The deleted entry shows in the chart again. */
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

/**
 * Tells a user that a colleague has corrected the same values first. The colleague's corrections stay, since only a reader
 * can say which value is right. `treatment` is empty for vital signs.
 */
export function tellOvertaken(chartId: string, treatment: string, corrections: string[]): void {
  const what = `A colleague has already corrected this for ${nameOf(chartId)}. The chart keeps their version:`;
  const lines = [what, treatment, ...corrections].filter(Boolean);
  showAlert('Corrected by a colleague', lines.join('\n'), [
    { text: 'Close', style: 'cancel' },
    openChart(chartId),
  ]);
}

/** Tells a user that a photo is lost, so that they can take another one while the patient is still there. */
export function tellLostPhoto(chartId: string, reason: string): void {
  const message = `A photo of ${nameOf(chartId)} was not uploaded, and ${reason}. Please take it again if you can.`;
  showAlert('Photo lost', message, [{ text: 'Close', style: 'cancel' }, openChart(chartId)]);
}

const nameOf = (chartId: string) => shownChart(chartId)?.patientRecord || 'a patient';

const openChart = (chartId: string) => ({
  text: 'Open chart',
  onPress: () => navigationRef.navigate('ChartDetail', { chartId }),
});
