/*
 * Turns a project's statuses into tones for badges and its start and end into a short text.
 * Statuses are looked up in lower case, so the tables' keys must be too; an unknown one is
 * "neutral".
 */
import type { Project } from '@/api/projects/projects';
import { formatCalendarDay } from '@/lib/time/days';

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

/**
 * An end equal to the start is shown once, as a single day. Without a start the result is "", even
 * if there is an end.
 */
export function dateRange({ startDate, endDate }: Pick<Project, 'startDate' | 'endDate'>): string {
  if (!startDate) return '';
  const days = endDate && endDate !== startDate ? [startDate, endDate] : [startDate];
  return days.map((day) => formatCalendarDay(day, 'Jan 5')).join(' – ');
}
