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

/** Alerts that the app draws itself. As on a phone, a new alert covers those that still wait for an answer. */
const queue = createStore({ waiting: [] as QueuedAlert[], onlyShown: null as readonly string[] | null });
let alertsMade = 0;

export const watchAlerts = queue.subscribe;

/**
 * While the app is locked, shows only alerts with these titles, such as the question before a sign-out: whoever holds the
 * phone may not be its user. Call the returned function when the app is unlocked.
 */
export function holdAlerts(exceptFor: readonly string[]): () => void {
  queue.change({ onlyShown: exceptFor });
  return () => queue.change({ onlyShown: null });
}

export const onlyShownAlert = () => queue.current().onlyShown;

export const shownAlerts = (waiting: QueuedAlert[], onlyShown: readonly string[] | null) =>
  waiting.filter(({ title }) => onlyShown?.includes(title) ?? true);

export const isAlertShown = () => shownAlerts(waitingAlerts(), onlyShownAlert()).length > 0;

/** How long alerts stay muted. Code that was waiting for an answer goes on at once, so this is long enough. */
const MUTED_MS = 100;
let mutedUntil = 0;

/**
 * Shows no alerts for a moment: whatever ends now was begun by somebody who has signed out, and doesn't concern the next
 * person.
 */
export function muteAlerts(): void {
  mutedUntil = performance.now() + MUTED_MS;
}

let session = {};

/**
 * For a task that may take long. Call the returned function when the task ends, before anybody is told how: it mutes alerts
 * if the user has signed out since.
 */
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

/** Closes all alerts as if "Cancel" had been tapped: whoever asked may hold up something else until there is an answer. */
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

/** Closes the alert with one of its buttons. A second tap while the alert disappears does nothing. */
export function answerAlert(alert: QueuedAlert, button: AlertButton): void {
  const waiting = waitingAlerts();
  if (!waiting.includes(alert)) return;
  queue.change({ waiting: waiting.filter((other) => other !== alert) });
  button.onPress?.();
}
