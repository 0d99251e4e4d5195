import type { CadUnitRow } from '@/api/dispatch/board';
import {
  BREAKDOWNS,
  CALL_STATUSES,
  isUnitActive,
  isUnitInService,
  isUnitOOS,
  OOS_REASONS,
} from '@/api/dispatch/vocabulary';

import { isFree, LOGGED_OFF } from './unitSections';

/** What a dispatcher can do with a unit follows from this alone. */
export type UnitState = 'logged off' | 'out of service' | 'on a call' | 'free' | 'other';

export function stateOf({ status, active_incident_id }: CadUnitRow): UnitState {
  if (status === LOGGED_OFF) return 'logged off';
  if (isUnitOOS(status)) return 'out of service';
  if (isUnitActive(status) && active_incident_id) return 'on a call';
  return isFree(status) ? 'free' : 'other';
}

/**
 * In service with nobody on it: its crew has gone home, or hasn't come yet. Of a crew that is known only by name, nobody can
 * tell.
 */
export function isLeftAlone(unit: CadUnitRow): boolean {
  const { status, crew_data: crew, crew_names, crew_1, crew_2 } = unit;
  if (!isUnitInService(status)) return false;
  return crew ? !crew.some(({ checked_in }) => checked_in) : !(crew_names || crew_1 || crew_2);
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
