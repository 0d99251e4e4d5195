import { createStore } from '../lib/store';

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
const queue = createStore<{ waiting: QueuedAlert[] }>({ waiting: [] });
let alertsMade = 0;

export const watchAlerts = queue.subscribe;

export function queueAlert(title: string, message?: string, buttons: AlertButton[] = []): void {
  const shown = buttons.length > 0 ? buttons : [{ text: 'OK' }];
  const alert = { id: ++alertsMade, title, message, buttons: shown };
  queue.change({ waiting: [...queue.current().waiting, alert] });
}

export function firstAlert(): QueuedAlert | null {
  return queue.current().waiting[0] ?? null;
}

/** Closes the alert with one of its buttons. A second tap on its way out does nothing. */
export function answerAlert(alert: QueuedAlert, button: AlertButton): void {
  if (alert !== firstAlert()) return;
  queue.change({ waiting: queue.current().waiting.slice(1) });
  button.onPress?.();
}
