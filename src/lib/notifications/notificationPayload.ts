import { notificationKinds, type PayloadField } from './kinds';

/** What a notification says about itself, as texts, so that the app can show it and open the screen it is about. */
export type NotificationPayload = Partial<Record<PayloadField, string>>;

const FIELDS = new Set<PayloadField>(['type', 'subtype', 'screen']);
for (const { fields } of notificationKinds.values()) fields.forEach((field) => FIELDS.add(field));

/** Reads what a push or a stored notice carries. Anything but a text counts as missing. */
export function payloadOf(data: unknown): NotificationPayload {
  const values = (data ?? {}) as Record<string, unknown>;
  return Object.fromEntries(
    [...FIELDS].flatMap((field) => {
      const value = values[field];
      return typeof value === 'string' ? [[field, value]] : [];
    }),
  );
}

/** A push or a local notification. */
export interface PushMessage {
  title: string;
  body: string;
  data: NotificationPayload;
}
