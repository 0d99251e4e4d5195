import { createContext, useContext, useEffect, useMemo, useState, type ReactNode } from 'react';
import { AppState } from 'react-native';

import { slotOf, tentUnitId, type AssignedCadUnit } from '@/api/crew/unit';
import { isUnitOOS } from '@/api/dispatch/vocabulary';
import type { LegacyUserId } from '@/lib/ids';
import { useStore } from '@/lib/state/store';
import { watchAppReturn } from '@/services/appReturn';
import type { Feed } from '@/services/data/live';
import type { CrewUnitRow } from '@/services/location/crewUnit';
import { addNotificationReceivedListener } from '@/services/push/devicePush';
import { hasDataToken } from '@/services/supabaseData';

import { useLive } from '../data/useLive';
import { useAuth } from '../session/AuthProvider';
import { useMayChange } from '../session/ImpersonationProvider';
import { useShift } from '../shifts/ShiftProvider';
import { createCrewTerminal, isOutForNow, type CrewMember, type CrewState } from './crewTerminal';
import { useCrewTracking } from './useCrewTracking';

type Terminal = ReturnType<typeof createCrewTerminal>;

/** What a crew member has to know and do at work. */
export type ActiveAssignment = ReturnType<typeof toAssignment> & Terminal['operations'];

const ActiveAssignmentContext = createContext<ActiveAssignment | null>(null);

const ASKED_EVERY_MS = 15_000;

/** Follows the unit of whoever is checked in. */
export function ActiveAssignmentProvider({ children }: { children: ReactNode }) {
  const [terminal] = useState(createCrewTerminal);
  const state = useStore(terminal);
  const member = useCrewMember();
  useEffect(() => terminal.follow(member), [terminal, member]);
  useLiveUnit(terminal, member, state);
  // An administrator who looks at somebody's app isn't where that crew is.
  const mayChange = useMayChange();
  useCrewTracking(mayChange ? member : null, state.unit?.status ?? null);

  const value = useMemo(() => {
    const assignment = toAssignment(state);
    // An administrator who looks at somebody's app doesn't check the unit's equipment for that crew, either.
    const showReadyUp = assignment.showReadyUp && mayChange;
    return { ...assignment, showReadyUp, ...terminal.operations };
  }, [state, terminal, mayChange]);
  return <ActiveAssignmentContext value={value}>{children}</ActiveAssignmentContext>;
}

export function useActiveAssignment(): ActiveAssignment {
  const value = useContext(ActiveAssignmentContext);
  if (!value) throw new Error('useActiveAssignment must be used within ActiveAssignmentProvider');
  return value;
}

/** The call that the user's unit is on. */
export const useOwnCall = () => useContext(ActiveAssignmentContext)?.incident ?? null;

export const useReadCall = () => useContext(ActiveAssignmentContext)?.readCall;

/** Null while the user isn't at work. */
function useCrewMember(): CrewMember | null {
  const { user } = useAuth();
  const { shiftAtWork } = useShift();
  const userId = user?.userId;
  const initials = user?.firstName.slice(0, 2).toUpperCase() || '??';
  const { shiftId, eventId = null, unitId = null, shiftType } = shiftAtWork ?? {};
  const checkedInAt = shiftAtWork?.clockInTime ?? null;
  const facilityId = shiftAtWork?.facilityId?.trim() || null;
  // Right after an administrator has looked at somebody's app, `shiftAtWork` is still that person's shift.
  const isAtWork = shiftAtWork?.providerId === userId && hasDataToken();
  return useMemo(
    () =>
      isAtWork && userId && shiftId
        ? { userId, initials, shiftId, checkedInAt, eventId, unitId, facilityId, role: shiftType || null }
        : null,
    [isAtWork, userId, initials, shiftId, checkedInAt, eventId, unitId, facilityId, shiftType],
  );
}

function useLiveUnit(terminal: Terminal, member: CrewMember | null, { unit, failed }: CrewState): void {
  const { refresh } = terminal.operations;
  const row = (table: string, filter: string): Feed[] => [{ table, event: 'UPDATE', filter }];
  const userId = member?.userId;
  const tentId = member?.facilityId;
  const unitId = unit?.id;
  const incidentId = unit?.activeIncidentId;
  useLive(
    userId
      ? { name: `facility-shift:${userId}`, feeds: row('shifts', `provider=eq.${userId}`), reload: refresh }
      : null,
  );
  const isUnitLive = useLive(
    unitId
      ? {
          name: `mdt:${unitId}`,
          feeds: row('cad_units', `id=eq.${unitId}`),
          onEvent: (change) => change.row && void terminal.takeUnitRow(change.row),
          reload: refresh,
        }
      : tentId
        ? {
            name: `tent-unit:${tentId}`,
            feeds: row('cad_units', `bubble_id=eq.${tentUnitId(tentId)}`),
            // The tent's unit may be out with other colleagues.
            onEvent: (change) =>
              slotOf(change.row as CrewUnitRow, [member.userId, member.shiftId]) && void refresh(),
            reload: refresh,
          }
        : null,
  );
  const isIncidentLive = useLive(
    incidentId
      ? {
          name: `mdt-incident:${incidentId}`,
          feeds: row('cad_incidents', `id=eq.${incidentId}`),
          onEvent: (change) => change.row && terminal.takeIncidentRow(change.row),
          reload: refresh,
        }
      : null,
  );
  const isLive = isUnitLive && (isIncidentLive || !incidentId);

  useEffect(() => {
    // The phone hasn't heard of changes from before the live connection stood.
    if (isLive) void refresh();
  }, [isLive, refresh]);
  useEffect(() => {
    if (!userId || (isLive && !failed)) return;
    const timer = setInterval(() => {
      if (AppState.currentState === 'active') void refresh();
    }, ASKED_EVERY_MS);
    return () => clearInterval(timer);
  }, [userId, isLive, failed, refresh]);
  useEffect(() => watchAppReturn(terminal.showWaitingAlerts), [terminal]);
  useEffect(() => {
    const pushes = addNotificationReceivedListener(({ data }) => {
      if (data.type === 'incident_assigned')
        void terminal.hearOfCall(data.incidentNum ?? '', data.subtype === 'relief');
    });
    return () => pushes.remove();
  }, [terminal]);
}

function toAssignment({ unit: told, ownStep, incident, showReadyUp, ...state }: CrewState) {
  const unit = told && ownStep ? { ...told, status: ownStep.status } : told;
  return {
    ...state,
    ...unitFields(unit),
    isUpdatingStatus: ownStep !== null,
    // A crew isn't asked to get ready while it has a call or is out of service.
    showReadyUp: showReadyUp && !unit?.activeIncidentId && !(unit && isUnitOOS(unit.status)),
    incident,
    hasActiveIncident: incident !== null,
  };
}

function unitFields(unit: AssignedCadUnit | null) {
  return {
    /** The hosted row's id. */
    unitId: unit?.id ?? null,
    /** The legacy id. */
    unitBubbleId: unit?.bubbleId ?? null,
    /** The call sign. */
    unitIdSearchable: unit?.unitIdSearchable || null,
    unitStatus: unit?.status ?? null,
    unitType: unit?.unitType ?? null,
    eventId: unit?.eventId || null,
    currentPost: unit?.post?.trim() || null,
    /** The crew members who have checked in. Where that isn't known, everybody on the crew. */
    unitCrew: (unit?.crewData?.flatMap((member) => (member.checked_in ? member.bubble_user_id : [])) ??
      [unit?.crew1, unit?.crew2].filter((member) => !!member)) as LegacyUserId[],
    oosReason: unit?.oosReason ?? null,
    oosLocation: unit?.oosLocation ?? null,
    oosNotes: unit?.oosNotes ?? null,
    statusChangedAt: unit?.statusChangedAt ?? null,
    isOos: unit !== null && isOutForNow(unit.status),
  };
}
