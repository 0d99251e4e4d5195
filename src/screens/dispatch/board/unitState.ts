import type { CadUnitRow } from '@/api/dispatch/board';
import { BREAKDOWNS, hasReached, isUnitActive, isUnitOOS, OOS_REASONS } from '@/api/dispatch/vocabulary';

import { isFree, LOGGED_OFF } from './unitSections';

/** Decides what a dispatcher can do with a unit. */
export type UnitState = 'logged off' | 'out of service' | 'on a call' | 'free' | 'other';

export function stateOf({ status, active_incident_id }: CadUnitRow): UnitState {
  if (status === LOGGED_OFF) return 'logged off';
  if (isUnitOOS(status)) return 'out of service';
  if (isUnitActive(status) && active_incident_id) return 'on a call';
  return isFree(status) ? 'free' : 'other';
}

/** Whether a unit with this status has reached its patient and isn't free again. */
export const isWithPatient = (status: string) => hasReached(status, 'Patient Contact');

/** A tent's crew on standby stays so, whatever dispatchers do, until somebody from the tent goes out to a patient. */
export const isResting = ({ status }: CadUnitRow) => status === 'OOS - Tent Standby';

interface Offer {
  activates: boolean;
  goesAvailable: boolean;
  /** Whether the unit can go on to the next stage of its call. */
  steps: boolean;
  clears: boolean;
  assigns: boolean;
  goesToMeal: boolean;
  /** The reasons for which the unit can go out of service. Null if it can't. */
  goesOut: readonly string[] | null;
  logsOff: boolean;
}

export function actionsFor(unit: CadUnitRow): Offer {
  const state = stateOf(unit);
  const isIdle = state === 'out of service' || state === 'free' || state === 'other';
  return {
    activates: state === 'logged off',
    goesAvailable: state === 'out of service' || unit.status === 'Start of Shift',
    steps: state === 'on a call',
    clears: state === 'on a call' && unit.status !== 'Transporting',
    assigns: isIdle || state === 'on a call',
    goesToMeal: isIdle,
    goesOut: state === 'on a call' ? BREAKDOWNS : state === 'free' || state === 'other' ? OOS_REASONS : null,
    logsOff: state === 'free' || state === 'out of service',
  };
}
