import { createStore } from '../lib/state/store';

import { endsWithSession } from './waitingQuestions';

export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface QueuedAlert {
  id: number;
  title: string;
  message?: string;
  buttons: AlertButton[];
}

/** Alerts that the app draws itself. As on a phone, a new one lies on those that wait for their answer. */
const queue = createStore({ waiting: [] as QueuedAlert[], onlyShown: null as readonly string[] | null });
let alertsMade = 0;

export const watchAlerts = queue.subscribe;

/**
 * While the app is locked, whoever holds the phone reads and answers no alert but those that lead out, which have these
 * titles. Call what it returns when the app is open again.
 */
export function holdAlerts(exceptFor: readonly string[]): () => void {
  queue.change({ onlyShown: exceptFor });
  return () => queue.change({ onlyShown: null });
}

export const onlyShownAlert = () => queue.current().onlyShown;

export const shownAlerts = (waiting: QueuedAlert[], onlyShown: readonly string[] | null) =>
  waiting.filter(({ title }) => onlyShown?.includes(title) ?? true);

export const isAlertShown = () => shownAlerts(waitingAlerts(), onlyShownAlert()).length > 0;

/** Long enough for what follows on an answer at once. */
const MUTED_MS = 100;
let mutedUntil = 0;

/** What comes to an end now was begun by somebody who has signed out, and isn't for the next person. */
export function muteAlerts(): void {
  mutedUntil = performance.now() + MUTED_MS;
}

let session = {};

/** For what may end long after it was begun: call what it returns before anybody is told how it ended. */
export function muteForOthers(): () => void {
  const begunIn = session;
  return () => {
    if (session !== begunIn) muteAlerts();
  };
}

const areAlertsMuted = () => performance.now() < mutedUntil;

export function queueAlert(title: string, message?: string, buttons: AlertButton[] = []): void {
  if (areAlertsMuted()) return leaveAlert(buttons);
  const shown = buttons.length > 0 ? buttons : [{ text: 'OK' }];
  const alert = { id: ++alertsMade, title, message, buttons: shown };
  queue.change({ waiting: [...queue.current().waiting, alert] });
}

export const waitingAlerts = () => queue.current().waiting;

/** Each takes its way out: what asked may hold up something else until it has an answer. */
export function dropAlerts(): void {
  const dropped = waitingAlerts();
  if (dropped.length > 0) queue.change({ waiting: [] });
  dropped.forEach(({ buttons }) => leaveAlert(buttons));
}
const leaveAlert = (buttons: AlertButton[]) => buttons.find(({ style }) => style === 'cancel')?.onPress?.();
endsWithSession(() => {
  session = {};
  muteAlerts();
  dropAlerts();
});

/** Closes the alert with one of its buttons. A second tap on its way out does nothing. */
export function answerAlert(alert: QueuedAlert, button: AlertButton): void {
  const waiting = waitingAlerts();
  if (!waiting.includes(alert)) return;
  queue.change({ waiting: waiting.filter((other) => other !== alert) });
  button.onPress?.();
}
