/*
 * Offers up to three large buttons, each of which opens a screen for the event of the given shift.
 * Which ones appear is decided by the caller's flags alone; nothing is checked again here. Every
 * button passes the event's id along, so without an event nothing is drawn.
 */
import { useNavigation } from '@react-navigation/native';

import type { Shift } from '@/api/shifts/shift';
import { AnswerButton } from '@/components/basics/AnswerButton';
import { Row } from '@/components/basics/Box';
import { colors } from '@/theme/tokens';

import type { DashboardActionFlags } from './rules';

interface EventActionsProps {
  shift: Shift;
  flags: DashboardActionFlags;
  /**
   * Null when no tent is known. The receiving screen then gets undefined, as if the parameter had
   * been left out.
   */
  facilityName: string | null;
}

/** Buttons with which people who stay in one place take in patients and calls. */
export function EventActions({ shift, flags, facilityName }: EventActionsProps) {
  const { navigate } = useNavigation();
  const { eventId, eventName } = shift;
  // Also narrows eventId to a string for the press handlers below.
  if (!eventId) return null;
  return (
    <Row wrap gap="sm" align="stretch">
      {flags.showWalkIn && (
        <AnswerButton
          icon="person-add"
          label="Add a Walk-In"
          ink={colors.white}
          fill={colors.hvRed}
          onPress={() => navigate('ChartIntakeMode', { eventId, eventName })}
        />
      )}
      {flags.showReceive && (
        <AnswerButton
          icon="qr-code"
          label="Receive"
          accessibilityLabel="Receive a patient from a unit"
          ink={colors.white}
          fill={colors.hvBlue}
          onPress={() => navigate('ReceiveFromUnit', { eventId, facilityName: facilityName ?? undefined })}
        />
      )}
      {flags.showCreateIncident && (
        <AnswerButton
          icon="add-circle"
          label="Create New Incident"
          ink={colors.white}
          fill={colors.hvNavyBlue}
          onPress={() => navigate('DispatchLite', { eventId, eventName, initialAction: 'new_incident' })}
        />
      )}
    </Row>
  );
}
