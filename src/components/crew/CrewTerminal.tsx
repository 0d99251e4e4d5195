import { useEffect, useState } from 'react';

import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useIsTracking } from '@/contexts/crew/useCrewTracking';
import { useMayChange } from '@/contexts/session/ImpersonationProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';

import { CrewGPSBanner, isUnseenByDispatch } from '../shifts/CrewGPSBanner';

import { ActiveIncidentSheet } from './incident/ActiveIncidentSheet';
import { FieldPatient } from './patient/FieldPatient';
import { ReadyUpScreen } from './ReadyUpScreen';

/** What lies above the tabs for somebody at work on a unit. */
export function CrewTerminal() {
  const { showReadyUp, unitIdSearchable, unitStatus, isSheetOpen, setSheetOpen } = useActiveAssignment();
  const isReadyUpShown = useIsReadyUpShown();
  const { isCheckedIn } = useShift();
  const isTracking = useIsTracking();
  // An administrator who sees the app as this crew member has no position to share.
  const mayChange = useMayChange();
  const isUnseen = useLasting(
    isUnseenByDispatch({ isCheckedIn: isCheckedIn && mayChange, isTracking, unitStatus, showReadyUp }),
  );
  return (
    <>
      {isReadyUpShown && unitIdSearchable && <ReadyUpScreen unitIdSearchable={unitIdSearchable} />}
      {isUnseen && <CrewGPSBanner />}
      <ActiveIncidentSheet visible={isSheetOpen} onClose={() => setSheetOpen(false)} />
      <FieldPatient />
    </>
  );
}

/** Whether the screen that gets a crew ready covers the tabs. */
export function useIsReadyUpShown(): boolean {
  const { showReadyUp, unitIdSearchable } = useActiveAssignment();
  return Boolean(showReadyUp && unitIdSearchable);
}

const LASTS_MS = 3_000;

/**
 * Whether a condition has held for a few seconds. A warning about missing tracking can wait that long: if the user has
 * allowed tracking, it starts by itself.
 */
function useLasting(holds: boolean): boolean {
  const [hasLasted, setLasted] = useState(false);
  useEffect(() => {
    if (!holds) return;
    const timer = setTimeout(() => setLasted(true), LASTS_MS);
    return () => {
      clearTimeout(timer);
      setLasted(false);
    };
  }, [holds]);
  return holds && hasLasted;
}
