import { formatDay } from '@/lib/time/days';
import { formatShortAge } from '@/lib/time/relativeTime';
import { formatClocks } from '@/lib/time/time24';
import { shortZoneNameAt } from '@/lib/time/zoneTime';

const HOUR = 60 * 60 * 1000;
const DAY = 24 * HOUR;

/** Mar 4, 2025 */
export const formatDateShort = (time: string | null | undefined): string =>
  (time && formatDay(time, 'Jan 5, 2026')) || '—';

/** Tue, Mar 4 */
export const formatDayHeading = (time: string): string => formatDay(time, 'Mon, Jan 5') || '—';

/** The phone's zone at that time, such as EDT; nothing for what is no time. */
export const deviceTzAbbr = (time: string): string =>
  Number.isNaN(Date.parse(time)) ? '' : shortZoneNameAt(time);

/** 09:00 – 10:00 EDT */
export const formatSlotTimeRange = (start: string, end: string): string => formatClocks([start, end]);

/** Tue, Mar 4 · 09:00 – 10:00 EDT */
export const formatSlotFull = (start: string, end: string): string =>
  `${formatDayHeading(start)} · ${formatSlotTimeRange(start, end)}`;

/** 5m ago, and after a week the date. */
export function formatRelativeTime(time: string, now = Date.now()): string {
  return now - Date.parse(time) < 8 * DAY ? formatShortAge(time, now) : formatDateShort(time);
}

/** expires in 5h */
export function formatExpiry(time: string, now = Date.now()): string {
  const left = Date.parse(time) - now;
  if (Number.isNaN(left)) return '';
  if (left <= 0) return 'expired';
  const hours = Math.ceil(left / HOUR);
  return `expires in ${hours < 48 ? `${hours}h` : `${Math.ceil(hours / 24)}d`}`;
}
