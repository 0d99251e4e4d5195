export { createSupabaseClient, type HostedClient, type HostedClientOptions } from './client';
export {
  fetchEventSettingsAudit,
  updateEventSettings,
  type EventSettingsAuditEntry,
  type EventSettingsResult,
  type EventSettingsUpdate,
} from './eventSettings';
export { LOCAL_BACKEND_URL, LOCAL_PUBLIC_KEY } from './localBackend';
export { DEFAULT_MEDIA, NOTICE_CHOICES, type NoticeChoices, type ShiftOutcome } from './noticeChoices';
export * from './shiftRules';
export { READING_PROCEDURES, type Database, type Json } from './database.types';
