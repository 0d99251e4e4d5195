import type { ProtocolEvent } from '@/api/charts/protocolSessions';
import type { IconName } from '@/components/basics/Icon';
import { pad2 } from '@/lib/time/time24';

export type StepType = keyof typeof STEPS;

export interface ProtocolStep extends ProtocolEvent {
  type: StepType;
}

interface StepLooks {
  label: string;
  color: `#${string}`;
  icon: IconName;
  /** The step as a sentence for the chart's notes. */
  tell: (detail: string) => string;
}

const named = (sentence: string, name: string) => (detail: string) =>
  detail ? `${sentence} ${name}: ${detail}.` : sentence;

export const STEPS = {
  cpr_started: {
    label: 'CPR Started',
    color: '#ef4444',
    icon: 'heart',
    tell: () => 'CPR initiated. Compressions begun at scene.',
  },
  cpr_resumed: {
    label: 'CPR Resumed',
    color: '#ef4444',
    icon: 'heart',
    tell: () => 'CPR resumed after pause.',
  },
  cpr_paused: {
    label: 'CPR Paused',
    color: '#f59e0b',
    icon: 'pause-circle',
    tell: () => 'CPR paused for rhythm check / pulse check.',
  },
  rhythm_check: {
    label: 'Rhythm Check',
    color: '#3b82f6',
    icon: 'pulse',
    tell: named('Rhythm check performed.', 'Rhythm'),
  },
  shock_delivered: {
    label: 'Shock Delivered',
    color: '#f59e0b',
    icon: 'flash',
    tell: () => 'Defibrillation shock delivered.',
  },
  epi_given: {
    label: 'Epi Given',
    color: '#22c55e',
    icon: 'medkit',
    tell: () => 'Epinephrine 1 mg IV/IO administered.',
  },
  airway_placed: {
    label: 'Airway Placed',
    color: '#8b5cf6',
    icon: 'git-merge',
    tell: named('Advanced airway placed.', 'Type'),
  },
  rosc: {
    label: 'ROSC',
    color: '#22c55e',
    icon: 'checkmark-circle',
    tell: () => 'ROSC achieved. Spontaneous circulation confirmed. CPR discontinued.',
  },
  vital_check: {
    label: 'Vital Check',
    color: '#3b82f6',
    icon: 'bar-chart',
    tell: (detail) => `Vital signs reassessed.${detail && ` ${detail}`}`,
  },
  note: { label: 'Note', color: '#6b7280', icon: 'document-text', tell: (detail) => detail },
} satisfies Record<string, StepLooks>;

export const looksOf = (type: StepType): StepLooks => STEPS[type];

/** Such as 01:05, or 120:00 after two hours. */
export function formatElapsed(seconds: number): string {
  return `${pad2(seconds / 60)}:${pad2(seconds % 60)}`;
}

/** The logged steps as text for the chart's notes. */
export function buildAutoNarrative(steps: readonly ProtocolStep[]): string {
  if (steps.length === 0) return '';
  const lines = steps.map(
    ({ type, elapsedSeconds, detail = '' }) =>
      `[${formatElapsed(elapsedSeconds)}] ${looksOf(type).tell(detail)}`,
  );
  return ['Cardiac Arrest Protocol activated.', '', ...lines, '', 'Protocol concluded.'].join('\n');
}
