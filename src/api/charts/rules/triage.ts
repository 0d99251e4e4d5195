/** In the order in which they are offered. */
export const TRIAGE_LEVELS = ['green', 'yellow', 'red', 'blue', 'purple'] as const;

export type TriageLevel = (typeof TRIAGE_LEVELS)[number];

export const TRIAGE_COLORS: Record<TriageLevel, `#${string}`> = {
  green: '#22c55e',
  yellow: '#f59e0b',
  red: '#ef4444',
  blue: '#3b82f6',
  purple: '#a855f7',
};

export const TRIAGE_LABELS: Record<TriageLevel, string> = {
  green: 'Green',
  yellow: 'Yellow',
  red: 'Red',
  blue: 'Blue',
  purple: 'Purple',
};

/** Null for a patient without triage, or with a level of an older system. */
export function triageLevelOf(stored: string | null | undefined): TriageLevel | null {
  return TRIAGE_LEVELS.find((level) => level === stored) ?? null;
}
