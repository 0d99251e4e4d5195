import type { CadIncidentRow, CadUnitRow, CrewDataEntry } from '@/api/dispatch/board';
import { cleanIncidentLocation, hasReached, isUnitOOS } from '@/api/dispatch/vocabulary';
import { formatNextShift, formatShiftEnd } from '@/components/dispatch/unitTimes';
import { serverTime } from '@/services/serverClock';

export const LOGGED_OFF = 'OOS - Logged Off';

export const isFree = (status: string) => status === 'Available' || status === 'Start of Shift';

export const withoutOOS = (status: string) => status.replace(/^OOS - /, '');

interface UnitCardLines {
  primary: string;
  /** May be empty. */
  secondary: string;
}

type Call = Pick<CadIncidentRow, 'status' | 'incident_num' | 'location'>;

export function getUnitCardLines(unit: CadUnitRow, now = serverTime(), call?: Call): UnitCardLines {
  const { status, post } = unit;
  if (status === LOGGED_OFF) {
    return {
      primary: 'Logged Off',
      secondary: formatDueCrew(unit, now) || formatNextShift(unit.next_shift_start, now),
    };
  }
  if (isFree(status)) {
    return { primary: post || status, secondary: formatShiftEnd(unit.shift_end, now) || status };
  }
  if (isUnitOOS(status)) return { primary: withoutOOS(status), secondary: post ?? '' };
  if (call) return { primary: status, secondary: titleOnUnit(status, call) };
  return { primary: status, secondary: unit.active_incident_id ? 'Incident assigned' : (post ?? '') };
}

/** The unit's call, and its place until the unit leaves there with the patient. Nobody is at the unit's post. */
function titleOnUnit(status: string, { status: state, incident_num: number, location }: Call): string {
  if (state === 'Completed') return 'Incident closed';
  const isThere = !hasReached(status, 'Transporting');
  return [`#${number}`, isThere && location && cleanIncidentLocation(location)].filter(Boolean).join(' · ');
}

/** The crew members who have checked in, or should have. */
function formatDueCrew({ crew_data: crew }: CadUnitRow, now: number): string {
  const isLate = ({ shift_start: start, shift_end: end }: CrewDataEntry) =>
    Date.parse(start ?? '') <= now && now < Date.parse(end ?? '');
  const due = crew?.filter((member) => member.checked_in || isLate(member)) ?? [];
  const names = due.map(({ name }) => name).join(', ');
  return names && !due.some(({ checked_in }) => checked_in) ? `${names} · Nobody checked in` : names;
}

interface UnitSection {
  title: string;
  data: CadUnitRow[];
}

/** Units at work come first, and empty sections are left out. */
export function groupUnitSections(units: readonly CadUnitRow[], now = serverTime()): UnitSection[] {
  const active: CadUnitRow[] = [];
  const available: CadUnitRow[] = [];
  const outOfService: CadUnitRow[] = [];
  const loggedOff: CadUnitRow[] = [];
  for (const unit of units) {
    if (unit.status === LOGGED_OFF) loggedOff.push(unit);
    else if (isUnitOOS(unit.status)) outOfService.push(unit);
    else if (isFree(unit.status)) available.push(unit);
    else active.push(unit);
  }
  const nextShift = (unit: CadUnitRow) =>
    formatDueCrew(unit, now) ? now : Date.parse(unit.next_shift_start ?? '') || Infinity;
  loggedOff.sort((a, b) => (nextShift(a) === nextShift(b) ? 0 : nextShift(a) - nextShift(b)));

  return [
    { title: 'ACTIVE', data: active },
    { title: 'AVAILABLE', data: available },
    { title: 'OOS', data: outOfService },
    { title: 'LOGGED OFF', data: loggedOff },
  ].filter(({ data }) => data.length > 0);
}
