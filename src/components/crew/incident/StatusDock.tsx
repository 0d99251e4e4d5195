/*
 * Shows the unit's status with one button for the step that follows, and beside it the code button
 * once the unit has arrived. The status and call from the assignment context give the next step;
 * pressing the button sends that step, and a failure leads to an alert and a refresh. A button
 * whose step has just changed stays disabled for a moment, which `settled` keeps track of. While
 * the code flow asks for the patient's sex, that question takes the place of the whole dock.
 */
import { useEffect, useState } from 'react';
import { useWindowDimensions, View } from 'react-native';

import { getUnitStatusColor, getUnitStatusTextColor } from '@/api/dispatch/vocabulary';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { formatErrorForUser } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { inkOn } from '@/theme/ink';
import { radii, spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { feel } from '@/services/device/feel';

import { SexChoice, ShowCodeButton } from '../patient/TransferDock';
import { useShowCode } from '../patient/useShowCode';
import { nextUnitStatus } from './incidentTexts';

/**
 * How long the button can't be pressed after the unit's status has changed. A finger may still be on its way to the button
 * for the step before.
 */
const SETTLES_MS = 1_000;

/** On a phone turned on its side the button stands beside the status, so that the call keeps its room. */
const BESIDE_BELOW = 420;

interface StatusDockProps {
  /** Closes the sheet, and then calls `open`. */
  leaveFor: (open: () => void) => void;
}

/** The unit's status, and the one step that comes next. A unit that has arrived hands its patient over here. */
export function StatusDock({ leaveFor }: StatusDockProps) {
  const { incident, unitStatus, unitIdSearchable, isUpdatingStatus, updateUnitStatus, refresh } =
    useActiveAssignment();
  const { userProfile } = useAuth();
  const status = unitStatus ?? 'Available';
  // "On Scene" leads to "Patient Contact", for example. A missing unit status is treated as
  // "Available".
  const next = nextUnitStatus(status, incident);
  const { width, height, fontScale } = useWindowDimensions();
  // The width is divided by the font scale because large text needs more room. A window of 844 by
  // 390 puts the button beside the status at scale 1, but at scale 2.1 only about 402 is left and
  // the two are stacked.
  const isLow = height < BESIDE_BELOW && width / fontScale > BESIDE_BELOW;
  // Starts equal to `next`, so a dock that has just opened can be used without a wait.
  const [settled, setSettled] = useState(next);
  // Worked out during rendering, so the button is disabled in the very render that brings a new
  // step. An effect would leave a short gap in which the old press could count.
  const isReady = !isUpdatingStatus && settled === next;
  const code = useShowCode(leaveFor);
  // The wait starts only when no update is running, and the cleanup restarts it if the step
  // changes again. After a failed update that leaves `next` as it was, `settled` still matches and
  // the button is ready at once.
  useEffect(() => {
    if (isUpdatingStatus) return;
    const timer = setTimeout(() => setSettled(next), SETTLES_MS);
    return () => clearTimeout(timer);
  }, [next, isUpdatingStatus]);

  async function step() {
    // On Android a finger that is already down still presses.
    if (!isReady) return;
    const result = await updateUnitStatus(next);
    feel(result.ok ? 'success' : 'error');
    if (result.ok) return;
    // This code gets a message of its own that tells the crew what they can do. Other failures go
    // through the general error text with a fallback.
    if (result.code === '23514') {
      showAlert(
        'Status change blocked',
        'This unit has no active call, so it cannot be set to an on-call status. Set it to Available, or wait for a call to be assigned.',
      );
    } else {
      const fallback = 'Could not update the unit status. Please try again.';
      showAlert('Status not updated', formatErrorForUser(result, fallback));
    }
    // Reached only after a failure, since success returns above. The status held here may be
    // outdated, and the next step is derived from it.
    await refresh();
  }

  // Stands below the hooks, so their order stays the same and the wait goes on while the question
  // is open.
  if (code.step === 'asksSex') return <SexChoice onChoose={code.createWith} onCancel={code.cancel} />;
  return (
    <Column background="surface" border>
      <Column
        pad={isLow ? 'sm' : 'md'}
        gap="sm"
        maxWidth={FRAME_WIDTHS.text}
        style={isLow && { flexDirection: 'row', alignItems: 'center' }}
      >
        <Row gap="sm" style={isLow && { flex: 1 }}>
          <View
            style={{ width: 12, height: 12, borderRadius: 6, backgroundColor: getUnitStatusColor(status) }}
          />
          <Column fill>
            <Text size="caption" weight="bold" color="textQuiet">
              YOUR UNIT
            </Text>
            <Text size="action" weight="semiBold" aria-live="polite">
              {[status, unitIdSearchable].filter(Boolean).join(' · ')}
            </Text>
          </Column>
        </Row>
        <Row gap="sm" align="stretch" style={isLow && { flex: 2 }}>
          <Column fill>
            <StepButton status={next} disabled={!isReady} onPress={() => void step()} />
          </Column>
          {status === 'Arrival' && userProfile?.charting !== false && (
            <Column fill>
              <ShowCodeButton isBusy={code.step === 'busy'} onPress={() => void code.showCode()} />
            </Column>
          )}
        </Row>
      </Column>
    </Column>
  );
}

interface StepButtonProps {
  status: string;
  disabled: boolean;
  onPress: () => void;
}

/**
 * Here `status` is the step the button leads to, not the unit's present one, so the button wears
 * the colour the unit is about to get.
 */
function StepButton({ status, ...rest }: StepButtonProps) {
  const backgroundColor = getUnitStatusColor(status);
  return (
    <Touchable
      accessibilityLabel={status}
      style={{ flexGrow: 1, minHeight: 64, borderRadius: radii.md, padding: spacing.sm, backgroundColor }}
      {...rest}
    >
      <Text
        size="title"
        weight="bold"
        align="center"
        color={inkOn(backgroundColor, getUnitStatusTextColor(status))}
      >
        {status}
      </Text>
    </Touchable>
  );
}
