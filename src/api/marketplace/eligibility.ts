import { isBefore } from '@/lib/time/instants';

/** Whether the provider holds all required roles. */
export function checkRoleEligibility(
  role: string | undefined,
  authorizedRoles: string[],
  requiredRoles: string[] | undefined,
): boolean {
  const held = [role, ...authorizedRoles].filter(Boolean);
  return (requiredRoles ?? []).every((required) => held.includes(required));
}

/** If the provider has authorized regions, these count instead of the home state. */
export function checkRegionEligibility(
  homeState: string | undefined,
  authorizedRegions: string[] | undefined,
  venueState: string | undefined,
): boolean {
  if (!venueState) return true;
  return authorizedRegions?.length ? authorizedRegions.includes(venueState) : homeState === venueState;
}

export function checkDivisionEligibility(
  division: string | undefined,
  eventDivisions: string[] | undefined,
): boolean {
  return !eventDivisions?.length || (division !== undefined && eventDivisions.includes(division));
}

interface Times {
  startDate: string;
  endDate: string;
}

/** Shifts don't overlap if one begins when the other ends. */
export function shiftsOverlap(startA: string, endA: string, startB: string, endB: string): boolean {
  return isBefore(startA, endB) && isBefore(startB, endA);
}

/** The first of `myShifts` that overlaps the shift. */
export function hasScheduleConflict<Own extends Times>(shift: Times, myShifts: readonly Own[]): Own | null {
  return (
    myShifts.find((own) => shiftsOverlap(shift.startDate, shift.endDate, own.startDate, own.endDate)) ?? null
  );
}

export interface Qualifications {
  role?: string;
  authorizedRoles?: string[];
  homeState?: string;
  authorizedRegions?: string[];
  division?: string;
}

export function isQualifiedForShift(
  shift: Times & { requiredRoles?: string[]; venueState?: string; eventDivisions?: string[] },
  profile: Qualifications,
  myShifts: readonly Times[],
): boolean {
  return (
    checkRoleEligibility(profile.role, profile.authorizedRoles ?? [], shift.requiredRoles) &&
    checkRegionEligibility(profile.homeState, profile.authorizedRegions, shift.venueState) &&
    checkDivisionEligibility(profile.division, shift.eventDivisions) &&
    !hasScheduleConflict(shift, myShifts)
  );
}
