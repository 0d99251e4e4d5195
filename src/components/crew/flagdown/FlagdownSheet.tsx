/*
 * Leads through the two steps of a flag-down and sends the report. The inner component owns what
 * the steps share: the position, the arrival mode, the companions and the progress of sending.
 * Confirming opens the arrival step, and its create button runs `save`, which sends everything
 * together. After success the parent gets the incident first, then the sheet is closed.
 */
import { useState } from 'react';
import { ScrollView } from 'react-native';

import { generateFlagdown, type ArrivalMode } from '@/api/crew/flagdown';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import type { FlagdownContext } from '@/contexts/crew/useFlagdownContext';
import type { LegacyUserId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import { spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { useSave } from '@/components/forms/useSave';
import { TextButton } from '@/components/basics/TextButton';

import { DarkSheet } from '../DarkSheet';
import { ArrivalStep } from './ArrivalStep';
import { ConfirmStep } from './ConfirmStep';
import { usePositionFix } from './usePositionFix';

interface FlagdownSheetProps extends Omit<ReportProps, 'context'> {
  visible: boolean;
  context: FlagdownContext | null;
}

interface ReportProps {
  onClose: () => void;
  onSuccess: (incident: ActiveIncident) => void;
  context: FlagdownContext;
  userId: LegacyUserId;
  userInitials: string;
}

/** Reports a patient who has stopped the crew. */
export function FlagdownSheet({ visible, context, ...report }: FlagdownSheetProps) {
  // The context may be null only up to here. The form below relies on having one, and without it
  // nothing is shown even if `visible` is true.
  if (!context) return null;
  return (
    <DarkSheet visible={visible} onRequestClose={report.onClose}>
      <Report context={context} {...report} />
    </DarkSheet>
  );
}

/**
 * The text is the same whatever went wrong, so `explain` takes no argument.
 */
const FAILURE = {
  explain: () => ({
    title: 'Error',
    message: 'Could not create the flag-down. Check your connection and try again.',
  }),
};

function Report({ context, onClose, onSuccess, userId, userInitials }: ReportProps) {
  // Taken here and not in the confirm step, so that moving between the steps doesn't start a new
  // search for the position.
  const fix = usePositionFix();
  const { position } = fix;
  const isLarge = useIsTextLarge();
  const [step, setStep] = useState<'confirm' | 'arrival'>('confirm');
  const [arrivalMode, setArrivalMode] = useState<ArrivalMode>('sent');
  const [companions, setCompanions] = useState<LegacyUserId[]>([]);
  // Set by the request through `onPhase`. It is passed on only while sending, so a value left over
  // from a failed attempt isn't shown afterwards.
  const [phase, setPhase] = useState<'describing' | 'creating'>('describing');
  const { save, isSending } = useSave(
    async (id) => {
      // The create button exists only once there is a position, so this chiefly narrows the type
      // for the lines below. Nothing has been sent at this point.
      if (!position) return false;
      // `id` comes from `useSave`, and an unchanged entry that is sent again carries the same one.
      // A field report names its unit, a tent report its facility and the companions, so
      // companions are never sent for a unit.
      const incident = await generateFlagdown({
        id,
        eventId: context.eventId,
        userId,
        userInitials,
        latitude: position.lat,
        longitude: position.lng,
        arrivalMode,
        ...(context.kind === 'field'
          ? { unitBubbleId: context.unitBubbleId }
          : { facilityBubbleId: context.facilityBubbleId, additionalCrew: companions }),
        onPhase: setPhase,
      });
      // The incident is handed over before the sheet closes, and the alert comes last, so that it
      // doesn't depend on the sheet being open.
      onSuccess(incident);
      onClose();
      // No unit is on this call yet: the tent's unit is out with somebody else, or dispatch has just sent the crew to
      // another call. The crew must read that on whatever screen they are by now.
      if (incident.status === 'Pending') {
        showAlert(
          'Patient reported',
          `Call #${incident.incidentNum} is with dispatch. No unit is on it yet.`,
        );
      }
    },
    {
      // The position isn't part of the entry. It changes all the time, and the report is still about the same patient.
      entry: [{ arrivalMode, companions }],
      hasChanges: false,
      draftKey: `flagdown:${context.eventId}`,
      ...FAILURE,
    },
  );

  // The title stands in the middle, unless the text is too large for that.
  const side = { flexGrow: 1, flexBasis: isLarge ? 'auto' : 0 } as const;
  // The empty column balances the one with Cancel: with a basis of 0 and equal growth, both sides
  // get the same width. With large text the basis is "auto", so Cancel first gets the room that
  // its label needs.
  return (
    <>
      <Row padX="md">
        <Column align="start" style={side}>
          <TextButton label="Cancel" onPress={onClose} />
        </Column>
        <Text size="heading" weight="bold" heading={1}>
          Flag Down
        </Text>
        <Column style={side} />
      </Row>
      <ScrollView contentContainerStyle={{ padding: spacing.md }}>
        {step === 'arrival' && position ? (
          <ArrivalStep
            context={context}
            userId={userId}
            position={position}
            mode={arrivalMode}
            onModeChange={setArrivalMode}
            companions={companions}
            onCompanionsChange={setCompanions}
            phase={isSending ? phase : null}
            onBack={() => setStep('confirm')}
            onCreate={() => void save()}
          />
        ) : (
          <ConfirmStep context={context} fix={fix} onConfirm={() => setStep('arrival')} />
        )}
      </ScrollView>
    </>
  );
}
