import { useState } from 'react';
import { ScrollView } from 'react-native';

import { generateFlagdown, type ArrivalMode } from '@/api/crew/flagdown';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import type { FlagdownContext } from '@/contexts/crew/useFlagdownContext';
import type { LegacyUserId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import { spacing } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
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
  if (!context) return null;
  return (
    <DarkSheet visible={visible} onRequestClose={report.onClose}>
      <Report context={context} {...report} />
    </DarkSheet>
  );
}

function Report({ context, onClose, onSuccess, userId, userInitials }: ReportProps) {
  const fix = usePositionFix();
  const { position } = fix;
  const [step, setStep] = useState<'confirm' | 'arrival'>('confirm');
  const [arrivalMode, setArrivalMode] = useState<ArrivalMode>('sent');
  const [companions, setCompanions] = useState<LegacyUserId[]>([]);
  const [phase, setPhase] = useState<'describing' | 'creating' | null>(null);

  async function create() {
    if (!position || phase) return;
    setPhase('describing');
    try {
      const incident = await generateFlagdown({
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
      onSuccess(incident);
      onClose();
    } catch {
      showAlert('Error', 'Could not create the flag-down. Check your connection and try again.');
    }
    setPhase(null);
  }

  return (
    <>
      <Row padX="md">
        <Column fill align="start">
          <TextButton label="Cancel" onPress={onClose} />
        </Column>
        <Text size="heading" weight="bold" heading={1}>
          Flag Down
        </Text>
        <Column fill />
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
            phase={phase}
            onBack={() => setStep('confirm')}
            onCreate={() => void create()}
          />
        ) : (
          <ConfirmStep context={context} fix={fix} onConfirm={() => setStep('arrival')} />
        )}
      </ScrollView>
    </>
  );
}
