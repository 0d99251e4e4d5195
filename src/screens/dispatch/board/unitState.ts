import type { CadUnitRow } from '@/api/dispatch/board';
import { BREAKDOWNS, CALL_STATUSES, isUnitActive, isUnitOOS, OOS_REASONS } from '@/api/dispatch/vocabulary';

import { isFree, LOGGED_OFF } from './unitSections';

/** What a dispatcher can do with a unit follows from this alone. */
export type UnitState = 'logged off' | 'out of service' | 'on a call' | 'free' | 'other';

export function stateOf({ status, active_incident_id }: CadUnitRow): UnitState {
  if (status === LOGGED_OFF) return 'logged off';
  if (isUnitOOS(status)) return 'out of service';
  if (isUnitActive(status) && active_incident_id) return 'on a call';
  return isFree(status) ? 'free' : 'other';
}

/** From the first contact until the unit is free again. */
export const isWithPatient = (status: string) =>
  CALL_STATUSES.indexOf(status) >= CALL_STATUSES.indexOf('Patient Contact');

/** Of a tent: it stays so, whatever a dispatcher wants, until somebody from there goes out to a patient. */
export const isResting = ({ status }: CadUnitRow) => status === 'OOS - Tent Standby';

interface Offer {
  activates: boolean;
  goesAvailable: boolean;
  /** Steps through the call. */
  steps: boolean;
  clears: boolean;
  assigns: boolean;
  /** For one of these reasons. */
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
    assigns: isIdle,
    goesOut: state === 'on a call' ? BREAKDOWNS : state === 'free' || state === 'other' ? OOS_REASONS : null,
    logsOff: state === 'free' || state === 'out of service',
  };
}
