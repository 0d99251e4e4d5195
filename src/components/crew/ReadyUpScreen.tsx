/*
 * Covers its parent with a dark dialog that walks a crew member through sharing their position and
 * marking the unit Available. A single phase picks the page: idle leads to explaining, then
 * requesting, which ends in granted, denied or dismissal. From granted, activating either
 * dismisses the screen or falls back to granted. Unit status and dismissal belong to the
 * assignment context, while the phase and the reason for a refusal live here and are lost on
 * unmount.
 */
import { useState, type ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

import { isUnitInService } from '@/api/dispatch/vocabulary';
import { Spinner } from '@/components/basics/Spinner';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useShiftActions } from '@/contexts/shifts/useShiftActions';
import { formatErrorForUser } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { openAppSettings } from '@/services/device/permissions';
import { NEEDED, type Hindrance } from '@/services/location/hindrance';
import { LocationService } from '@/services/location/LocationService';
import { askToTrack, findHindrance } from '@/services/location/positionUpdates';
import { OriginalColors } from '@/theme/AppSettings';
import { spacing } from '@/theme/tokens';

import { Column, Disc } from '../basics/Box';
import { Button } from '../basics/Button';
import { Text } from '../basics/Text';
import { FocusFollows } from '../screen/FocusFollows';

/**
 * "requesting" and "activating" are the phases of waiting. Their pages have no buttons, so a
 * second press can't start the same work twice.
 */
type ReadyUpPhase = 'idle' | 'explaining' | 'requesting' | 'granted' | 'activating' | 'denied';

/** The error code that means that dispatch has just sent this unit to a call. */
const SENT_TO_CALL = 'P0001';

/** Leads a crew member from the start of the unit's tour to where dispatch sees them and can send them. */
export function ReadyUpScreen({ unitIdSearchable }: { unitIdSearchable: string }) {
  const { user } = useAuth();
  const { activeShift, shiftAtWork } = useShift();
  const { isBusy, undoCheckIn } = useShiftActions(shiftAtWork, 'card');
  const { unitStatus, updateUnitStatus, dismissReadyUp, refresh } = useActiveAssignment();
  const [phase, setPhase] = useState<ReadyUpPhase>('idle');
  // Read only by the denied page. shareLocation sets it before it enters that phase, so the
  // initial value merely satisfies the type.
  const [hindrance, setHindrance] = useState<Hindrance>('not always');
  // An unknown status counts as not available, which keeps the step of going Available in the
  // flow.
  const isAvailable = unitStatus !== null && isUnitInService(unitStatus);

  // Resolves to true only if permission was given, both ids are known and the location service
  // reports a start. It may also reject, which shareLocation treats as a refusal.
  async function startTracking(): Promise<boolean> {
    // The explaining page comes before this call, which is why the request is marked as explained
    // already.
    if (!(await askToTrack({ isExplained: true }))) return false;
    const [userId, shiftId] = [user?.userId, activeShift?.shiftId];
    if (!userId || !shiftId) return false;
    return LocationService.getInstance().startTracking(userId, shiftId);
  }

  // Ends in one of three ways: dismissed if tracking runs and the unit is already available,
  // granted if it runs but the unit isn't, denied otherwise.
  async function shareLocation() {
    setPhase('requesting');
    const isSeen = await startTracking().catch(() => false);
    // When no particular hindrance is found, for example because a shift id was missing, the page
    // falls back to asking for permanent access.
    if (!isSeen) setHindrance((await findHindrance()) ?? 'not always');
    // If a colleague has already marked the unit Available, there is no status left to set, so the
    // granted page is skipped.
    if (isSeen && isAvailable) dismissReadyUp();
    else setPhase(isSeen ? 'granted' : 'denied');
  }

  // Three outcomes matter here. A successful update to a status other than "Start of Shift"
  // dismisses the screen. A failure with the code P0001 dismisses it too, since the unit already
  // has a call. Anything else returns to the granted page, where the button can be pressed again.
  async function goAvailable() {
    setPhase('activating');
    const result = await updateUnitStatus('Available');
    // Dispatch may have started the unit's tour again in the meantime.
    const isReady = result.ok ? result.unit.status !== 'Start of Shift' : result.code === SENT_TO_CALL;
    if (isReady) dismissReadyUp();
    else setPhase('granted');
    // After a success there is nothing to fetch. If the unit came back as "Start of Shift", the
    // granted page simply shows again, without an alert.
    if (result.ok) return;
    // Being sent to a call is a failure of the update but not a problem for the crew, so it raises
    // no alert.
    if (!isReady) {
      const fallback = 'Could not update the unit status. Please try again.';
      showAlert("Dispatch doesn't know yet", formatErrorForUser(result, fallback));
    }
    // Reached after failures only: the status held here may differ from what dispatch has, so it
    // is loaded again.
    await refresh();
  }

  // The elements for each phase are created on every render, but only the one picked by the
  // current phase is mounted. The Record type makes the compiler demand a page for any phase that
  // is added.
  const pages: Record<ReadyUpPhase, ReactNode> = {
    idle: (
      <>
        <Title>{isAvailable ? 'Your unit is Available' : 'Your unit is getting ready'}</Title>
        <Text size="action">
          {isAvailable
            ? 'A crew member already marked the unit Available. Enable your GPS so dispatch can track your position too.'
            : 'Dispatch has activated your unit. Before you can go Available, we need your GPS so dispatch can route calls to you in real time.'}
        </Text>
        <Button label="I'm Ready →" onPress={() => setPhase('explaining')} />
        {/* This screen covers the shift card that usually has this button. */}
        <Button kind="plain" label="Undo Check-In" busy={isBusy} onPress={() => void undoCheckIn()} />
      </>
    ),
    explaining: (
      <>
        <Title>Location access required</Title>
        <Text size="action">
          {'Sentrova needs your location '}
          <Strong>while the app is in the background</Strong>
          {' so dispatch can see your position during the shift.'}
        </Text>
        <Text size="action">
          This tracking only runs while your unit is active. It stops automatically when your unit goes out of
          service.
        </Text>
        <Text size="action">
          {'When prompted, set location to '}
          <Strong>{'"Allow all the time"'}</Strong>.
        </Text>
        <Button label="Continue →" onPress={() => void shareLocation()} />
      </>
    ),
    requesting: <Waiting title="Requesting location…" />,
    granted: (
      <>
        <Text size="hero" weight="bold" align="center" color="success">
          ✓
        </Text>
        <Text weight="bold" align="center" color="success" capitals>
          GPS Active
        </Text>
        <Title>{"You're ready."}</Title>
        <Text size="action">
          Your location is being shared with dispatch. Mark the unit Available when your crew is set.
        </Text>
        <Button kind="go" label="Go Available" onPress={() => void goAvailable()} />
      </>
    ),
    activating: <Waiting title="Going Available…" />,
    denied: (
      <>
        <Disc size={56} border="destructive" style={{ alignSelf: 'center' }}>
          <Text size="hero" weight="bold" color="destructive">
            !
          </Text>
        </Disc>
        <Title>Location access needed</Title>
        <Text size="action">
          {'Field unit tracking requires '}
          <Strong>{NEEDED[hindrance]}</Strong>
          {hindrance === 'not always' && ' location access'}
          {". You won't be able to go Available until this is set."}
        </Text>
        {hindrance !== 'switched off' && <Button label="Open Settings" onPress={openAppSettings} />}
        <Button kind="secondary" label="Try again" onPress={() => setPhase('idle')} />
        <Button kind="plain" label="Not now" onPress={dismissReadyUp} />
      </>
    ),
  };

  return (
    <OriginalColors mode="dark">
      <Column
        role="dialog"
        aria-modal
        aria-label="Ready up"
        style={[StyleSheet.absoluteFill, { backgroundColor: 'rgba(0,0,0,0.97)' }]}
      >
        <FocusFollows part={phase}>
          <ScrollView contentContainerStyle={{ flexGrow: 1, justifyContent: 'center', padding: spacing.md }}>
            <Column maxWidth={480} pad="lg" gap="md" background="card" border radius="lg">
              <Text weight="bold" color="textQuiet">{`Unit ${unitIdSearchable}`}</Text>
              {pages[phase]}
            </Column>
          </ScrollView>
        </FocusFollows>
      </Column>
    </OriginalColors>
  );
}

function Title({ children }: { children: string }) {
  return (
    <Text size="headline" weight="bold" heading={1}>
      {children}
    </Text>
  );
}

function Strong({ children }: { children: string }) {
  return (
    <Text size="action" weight="bold">
      {children}
    </Text>
  );
}

/**
 * Shared by the two phases that wait for an answer.
 */
function Waiting({ title }: { title: string }) {
  return (
    <>
      <Title>{title}</Title>
      <Spinner size="large" color="textPrimary" />
    </>
  );
}
