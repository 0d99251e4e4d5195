import type { Project } from '@/api/projects/projects';
import { formatDay, type DayForm } from '@/lib/time/days';

const PROJECT_COLORS: Record<string, string> = {
  published: 'accent',
  confirmed: 'accent',
  'in progress': 'alert',
  new: 'textSecondary',
  covered: 'success',
  'service issue': 'destructive',
};
const PAYMENT_COLORS: Record<string, string> = {
  'invoice sent': 'accent',
  'quote sent': 'textMuted',
  paid: 'success',
};

export const projectTone = (status: string) => PROJECT_COLORS[status.toLowerCase()] ?? 'neutral';
export const paymentTone = (status: string) => PAYMENT_COLORS[status.toLowerCase()] ?? 'neutral';

/** A day of the calendar is the same one everywhere. */
export function formatCalendarDay(day: string, form: DayForm): string {
  return formatDay(`${day.slice(0, 10)}T12:00:00Z`, form, 'UTC') || day;
}

export function dateRange({ startDate, endDate }: Pick<Project, 'startDate' | 'endDate'>): string {
  if (!startDate) return '';
  const days = endDate && endDate !== startDate ? [startDate, endDate] : [startDate];
  return days.map((day) => formatCalendarDay(day, 'Jan 5')).join(' – ');
}
