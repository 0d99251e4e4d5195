import { serverTime } from '@/services/serverClock';

import { progressOf, type Shift } from './shift';

/** How far a shift has come, as its page shows it. */
export type EventPagePhase = 'upcoming' | 'confirmed' | 'en_route' | 'active' | 'completed';

export type EventSectionKey =
  | 'Summary'
  | 'Map'
  | 'SiteMap'
  | 'Reporting'
  | 'Venue'
  | 'NavLauncher'
  | 'ActionBar'
  | 'PatientTracking'
  | 'Bingo'
  | 'QRBanding'
  | 'Dispatch'
  | 'EventLog'
  | 'CrewTurnout'
  | 'CheckOut';

export interface EventPageState {
  phase: EventPagePhase;
  unlocked: readonly EventSectionKey[];
  /** Shown, but closed for now. */
  locked: readonly EventSectionKey[];
}

interface PhaseInput {
  clockIn?: string;
  clockOut?: string;
  status?: string;
  confirmed?: boolean;
}

const ALWAYS: readonly EventSectionKey[] = [
  'Summary',
  'Map',
  'SiteMap',
  'Reporting',
  'Venue',
  'NavLauncher',
  'ActionBar',
];

export const UNLOCKED_BY_PHASE: Readonly<Record<EventPagePhase, readonly EventSectionKey[]>> = {
  upcoming: ALWAYS,
  confirmed: ALWAYS,
  en_route: ALWAYS,
  active: [
    ...ALWAYS,
    'PatientTracking',
    'Bingo',
    'QRBanding',
    'Dispatch',
    'EventLog',
    'CrewTurnout',
    'CheckOut',
  ],
  completed: [...ALWAYS, 'PatientTracking', 'EventLog'],
};

export const LOCKED_BY_PHASE: Readonly<Record<EventPagePhase, readonly EventSectionKey[]>> = {
  upcoming: ['PatientTracking'],
  confirmed: ['PatientTracking'],
  en_route: ['PatientTracking'],
  active: [],
  completed: [],
};

const stateIn = (phase: EventPagePhase): EventPageState => ({
  phase,
  unlocked: UNLOCKED_BY_PHASE[phase],
  locked: LOCKED_BY_PHASE[phase],
});

/** Made once for each phase, so that the page gets the same object for as long as the phase lasts. */
const STATES: Record<EventPagePhase, EventPageState> = {
  upcoming: stateIn('upcoming'),
  confirmed: stateIn('confirmed'),
  en_route: stateIn('en_route'),
  active: stateIn('active'),
  completed: stateIn('completed'),
};
const WITHOUT_SHIFT: EventPageState = { phase: 'upcoming', unlocked: [], locked: [] };

export function deriveEventPagePhase({ clockIn, clockOut, status, confirmed }: PhaseInput): EventPagePhase {
  if (clockIn) return clockOut ? 'completed' : 'active';
  if (status === 'in_route' || status === 'En Route') return 'en_route';
  return confirmed || status === 'Confirmed' ? 'confirmed' : 'upcoming';
}

export function useEventPageState(shift: Shift | null | undefined): EventPageState {
  if (!shift) return WITHOUT_SHIFT;
  const { clockInTime, clockOutTime, status, confirmed } = shift;
  return STATES[deriveEventPagePhase({ clockIn: clockInTime, clockOut: clockOutTime, status, confirmed })];
}

/** Takes over what a read tells of a shift, but no step back: the read may not know the latest progress yet. */
export function mergeShiftForward(current: Shift | null | undefined, fresh: Shift): Shift {
  if (!current) return fresh;
  const clockInTime = current.clockInTime || fresh.clockInTime;
  const clockOutTime = current.clockOutTime || fresh.clockOutTime;
  const enrouteTime = current.enrouteTime || fresh.enrouteTime;
  return {
    ...fresh,
    clockInTime,
    clockOutTime,
    enrouteTime,
    inRoute: Boolean(enrouteTime),
    confirmed: current.confirmed || fresh.confirmed,
    confirmedAt: current.confirmedAt || fresh.confirmedAt,
    timesheetId: current.timesheetId || fresh.timesheetId,
    status: progressOf({ clock_in: clockInTime, clock_out: clockOutTime, enroute: enrouteTime }),
  };
}

const SHARE_WORKED_BEFORE_CHECK_OUT = 0.6;

/** The page offers the check-out once most of the shift is worked. Before that it only lets people leave early. */
export function isCheckOutDue(
  { startDate, endDate }: Pick<Shift, 'startDate' | 'endDate'>,
  now = serverTime(),
) {
  const start = Date.parse(startDate);
  const length = Date.parse(endDate) - start;
  return now >= start + (length > 0 ? length * SHARE_WORKED_BEFORE_CHECK_OUT : 0);
}
