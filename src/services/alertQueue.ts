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

/** Alerts that the app draws itself, one after the other. */
let waiting: QueuedAlert[] = [];
let alertsMade = 0;
const listeners = new Set<() => void>();

export function queueAlert(title: string, message?: string, buttons: AlertButton[] = []): void {
  const shown = buttons.length > 0 ? buttons : [{ text: 'OK' }];
  change([...waiting, { id: ++alertsMade, title, message, buttons: shown }]);
}

export function firstAlert(): QueuedAlert | null {
  return waiting[0] ?? null;
}

/** Closes the alert with one of its buttons. A second tap on its way out does nothing. */
export function answerAlert(alert: QueuedAlert, button: AlertButton): void {
  if (alert !== firstAlert()) return;
  change(waiting.slice(1));
  button.onPress?.();
}

export function watchAlerts(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function change(alerts: QueuedAlert[]): void {
  waiting = alerts;
  listeners.forEach((listener) => listener());
}
