// What the home page shows of an event while somebody works there.

interface ActionInput {
  isCheckedIn: boolean;
  hasCharting: boolean;
  /** The event runs the dispatch board. */
  eventUseCad: boolean;
  dispatchConsole: boolean;
  unitId: string | null;
  /** Whether the user's shift has a unit that the server hasn't told of yet. */
  isUnitAwaited: boolean;
  facilityName: string | null;
  unitStatus: string | null;
  hasActiveIncident: boolean;
  isOos: boolean;
}

export interface DashboardActionFlags {
  showWalkIn: boolean;
  showReceive: boolean;
  showFlagDown: boolean;
  showCreateIncident: boolean;
}

/** The facility whose crew takes the calls itself. */
const TAKES_CALLS = 'RIDARU';

export function dashboardActions(crew: ActionInput): DashboardActionFlags {
  const { isCheckedIn, eventUseCad, unitId, facilityName, hasActiveIncident } = crew;
  const isInTent = !unitId && Boolean(facilityName);
  const isFree = unitId ? crew.unitStatus === 'Available' : isInTent && !crew.isOos;
  return {
    showWalkIn: isCheckedIn && !unitId && !crew.isUnitAwaited && crew.hasCharting,
    showReceive: isCheckedIn && isInTent && eventUseCad && crew.hasCharting,
    showFlagDown: isCheckedIn && eventUseCad && !hasActiveIncident && isFree,
    showCreateIncident:
      isCheckedIn &&
      facilityName?.trim().toUpperCase() === TAKES_CALLS &&
      eventUseCad &&
      crew.dispatchConsole,
  };
}

export type DashboardVariant = 'field' | 'facility' | 'minimal';

interface Assignment {
  hasUnit: boolean;
  currentPost: boolean;
  hasActiveIncident: boolean;
  hasFacility: boolean;
}

export function selectDashboardVariant(assignment: Assignment): DashboardVariant {
  if (assignment.hasUnit || assignment.currentPost || assignment.hasActiveIncident) return 'field';
  return assignment.hasFacility ? 'facility' : 'minimal';
}

/** How long before the scheduled end people are reminded to check out. */
const CHECKOUT_WINDOW_MS = 15 * 60_000;

/** Stays true after the shift's end. */
export function isCheckoutDue(
  { status, endDate }: { status: string; endDate: string },
  now: number,
): boolean {
  return status === 'checked_in' && now >= Date.parse(endDate) - CHECKOUT_WINDOW_MS;
}
