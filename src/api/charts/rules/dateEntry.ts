import { pad2 } from '@/lib/time/time24';

export const FIRST_BIRTH_YEAR = 1920;

export function daysInMonth(year: number, month: number): number {
  return new Date(Date.UTC(year, month, 0)).getUTCDate();
}

/** 1990-12-31; null for a day that no calendar has. */
export function toIsoDate(year: number, month: number, day: number): string | null {
  const exists = month >= 1 && month <= 12 && day >= 1 && day <= daysInMonth(year, month);
  return exists ? `${year}-${pad2(month)}-${pad2(day)}` : null;
}

export interface CalendarDate {
  year: number;
  month: number;
  day: number;
}

/** Null if the text is no date from 1920 until the end of this year. */
export function parseIsoDob(text: string): CalendarDate | null {
  const [year = 0, month = 0, day = 0] = text.split('-').map(Number);
  const isInRange = year >= FIRST_BIRTH_YEAR && year <= new Date().getFullYear();
  return isInRange && toIsoDate(year, month, day) === text ? { year, month, day } : null;
}

/** What somebody types as 12311990 reads 12/31/1990. */
export function maskTypedDate(typed: string): string {
  const digits = typed.replace(/\D/g, '').slice(0, 8);
  return [digits.slice(0, 2), digits.slice(2, 4), digits.slice(4)].filter(Boolean).join('/');
}

/** The date of birth that was typed; undefined until it is complete, null if it can't be one. */
export function readTypedDob(typed: string): string | null | undefined {
  const digits = typed.replace(/\D/g, '');
  if (digits.length < 8) return undefined;
  const iso = `${digits.slice(4, 8)}-${digits.slice(0, 2)}-${digits.slice(2, 4)}`;
  return parseIsoDob(iso) && iso;
}
