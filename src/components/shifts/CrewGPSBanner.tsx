import { useEffect, useState } from 'react';
import { View } from 'react-native';

import { isUnitInService } from '@/api/dispatch/vocabulary';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHeaderState, useHeaderStore } from '@/contexts/shell/HeaderProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { whileSeen } from '@/lib/whileSeen';
import { openAppSettings } from '@/services/device/permissions';
import { NEEDED, type Hindrance } from '@/services/location/hindrance';
import { LocationService } from '@/services/location/LocationService';
import { findHindrance } from '@/services/location/positionUpdates';
import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Button } from '../basics/Button';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

interface Crew {
  isCheckedIn: boolean;
  isTracking: boolean;
  /** The status of the crew member's unit, if they have one. */
  unitStatus: string | null;
  /** The crew is being asked whether it is ready. */
  showReadyUp: boolean;
}

/** Whether dispatch should see a crew member and can't. */
export function isUnseenByDispatch({ isCheckedIn, isTracking, unitStatus, showReadyUp }: Crew): boolean {
  const isInService = unitStatus !== null && isUnitInService(unitStatus);
  return isCheckedIn && !isTracking && isInService && !showReadyUp;
}

/** Tells crew members that dispatch can't see them, and lets them turn on tracking. It floats above the tab bar. */
export function CrewGPSBanner() {
  const { user } = useAuth();
  const { activeShift } = useShift();
  const bottom = useHeaderState(({ tabBarHeight }) => tabBarHeight) + spacing.sm;
  const borderLeftColor = useColor('alert');
  const [state, setState] = useState<'off' | 'working' | Hindrance | 'started'>('off');

  async function handleEnable() {
    const [userId, shiftId] = [user?.userId, activeShift?.shiftId];
    if (!userId || !shiftId) return;
    setState('working');
    // `startTracking` asks for the permissions itself.
    const isStarted = await LocationService.getInstance()
      .startTracking(userId, shiftId)
      .catch(() => false);
    setState(isStarted ? 'started' : ((await findHindrance()) ?? 'not always'));
  }

  const header = useHeaderStore();
  const isShown = state !== 'started';
  // Screens leave room for the banner, or it would cover their end. When the banner goes, they get the room back.
  useEffect(() => (isShown ? () => header.change({ bannerHeight: 0 }) : undefined), [header, isShown]);

  if (!isShown) return null;
  return (
    <View
      onLayout={whileSeen(({ height }) => header.change({ bannerHeight: height + spacing.sm }))}
      pointerEvents="box-none"
      style={{ position: 'absolute', left: spacing.md, right: spacing.md, bottom }}
    >
      <Column
        aria-live="polite"
        background="card"
        border
        radius="md"
        pad="md"
        gap="sm"
        maxWidth={480}
        style={{ borderLeftWidth: 5, borderLeftColor }}
      >
        {state === 'off' || state === 'working' ? (
          <Text>{"Dispatch can't see your position yet."}</Text>
        ) : (
          <Text>
            {'GPS needs '}
            <Text weight="bold">{NEEDED[state]}</Text>
            {' to track your unit.'}
          </Text>
        )}
        {state === 'not always' || state === 'approximate' ? (
          <Button label="Open Settings" onPress={openAppSettings} />
        ) : (
          <Button
            label={state === 'working' ? 'Enabling…' : 'Enable GPS →'}
            disabled={state === 'working'}
            onPress={() => void handleEnable()}
          />
        )}
      </Column>
    </View>
  );
}
