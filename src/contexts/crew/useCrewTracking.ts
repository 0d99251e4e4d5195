import { useEffect, useSyncExternalStore } from 'react';

import { isUnitOOS } from '@/api/dispatch/vocabulary';
import { messageOf } from '@/lib/text/errorText';
import { watchReturnFromSettings } from '@/services/device/permissions';
import { LocationService } from '@/services/location/LocationService';

import type { CrewMember } from './crewTerminal';

/** In these statuses the unit is on a call, and dispatch follows it closely. */
const HOT = ['Assigned', 'En Route', 'On Scene', 'Patient Contact', 'Ext Patient Care', 'Transporting'];

/**
 * Reports the crew member's position as often as the unit's status asks for, if the user has allowed that before. Without a
 * member, it changes nothing.
 */
export function useCrewTracking(member: CrewMember | null, unitStatus: string | null): void {
  const { userId, shiftId } = member ?? {};
  const mode = unitStatus && HOT.includes(unitStatus) ? 'hot' : 'idle';
  useEffect(() => {
    if (!userId) return;
    void LocationService.getInstance()
      .setTrackingMode(mode)
      .catch(() => {});
  }, [userId, mode]);

  const isInService = unitStatus !== null && !isUnitOOS(unitStatus);
  useEffect(() => {
    if (!userId || !shiftId || !isInService) return;
    const location = LocationService.getInstance();
    const ensure = () => location.ensureTracking(userId, shiftId).catch(() => false);
    void ensure();
    return watchReturnFromSettings(() => void location.recoverIfNeeded(shiftId).then(ensure));
  }, [userId, shiftId, isInService]);

  const isLoggedOff = member !== null && unitStatus === 'OOS - Logged Off';
  useEffect(() => {
    if (!isLoggedOff) return;
    LocationService.getInstance()
      .stopTracking()
      .catch((error) => console.warn('[MDT] Failed to stop tracking on OOS Logged Off:', messageOf(error)));
  }, [isLoggedOff]);
}

/** Whether dispatch is told where this phone is. */
export function useIsTracking(): boolean {
  return useSyncExternalStore(subscribe, isTracking, isTracking);
}

const subscribe = (onChange: () => void) => LocationService.getInstance().addTrackingListener(onChange);
const isTracking = () => LocationService.getInstance().getStatus().isTracking;
