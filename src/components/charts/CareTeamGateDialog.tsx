import { useState } from 'react';

import { addToCareTeam } from '@/api/charts/careTeam';
import { notifyCareTeamAdded } from '@/api/notifications/notices';
import type { AuthUser } from '@/api/session/authUser';
import { useAuth } from '@/contexts/session/AuthProvider';

import { Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { useSending } from '../forms/useSending';
import { Dialog } from '../overlays/Dialog';
import { ErrorBanner } from '../states/ErrorBanner';
import { useJoinQuestion } from './careTeamGate';

interface CareTeamGateDialogProps {
  visible: boolean;
  chartId: string;
  patientName?: string;
  /** Once the user is on the care team. */
  onConfirm: () => void;
  onCancel: () => void;
}

/** Draws what `askToJoin` asks. It stands once, above all screens. */
export function CareTeamGateHost() {
  const { user } = useAuth();
  const question = useJoinQuestion();
  if (!question || question.userId !== user?.userId) return null;
  const { chartId, patientName, answer } = question;
  return (
    <CareTeamGateDialog
      key={chartId}
      visible
      chartId={chartId}
      patientName={patientName}
      onConfirm={() => answer(true)}
      onCancel={() => answer(false)}
    />
  );
}

/** Warns that whoever joins a patient's care team is told about the patient. */
export function CareTeamGateDialog({ visible, ...gate }: CareTeamGateDialogProps) {
  return visible && <Gate {...gate} />;
}

function Gate({ chartId, patientName, onConfirm, onCancel }: Omit<CareTeamGateDialogProps, 'visible'>) {
  const { user } = useAuth();
  const [failure, setFailure] = useState<string | null>(null);
  const { isSending: isJoining, run } = useSending();
  const cancel = () => !isJoining && onCancel();

  function join({ userId, firstName }: AuthUser) {
    setFailure(null);
    return run(() => addToCareTeam(chartId, userId), {
      failureMessage: "You couldn't be added to the care team. Please try again.",
      tell: (_, message) => setFailure(message),
      then() {
        const actorName = firstName || 'A provider';
        void notifyCareTeamAdded({ addedUserId: userId, actorId: userId, actorName, chartId, patientName });
        onConfirm();
      },
    });
  }

  return (
    <Dialog title="PHI Disclosure Warning" onClose={cancel}>
      <Row gap="md">
        <IconDisc icon="shield-outline" color="alert" size={64} />
        {patientName ? <Text fill size="heading" weight="semiBold">{`Patient: ${patientName}`}</Text> : null}
      </Row>
      <Text color="textSecondary">
        You will be added to the patient&apos;s care team. PHI will be disclosed. This may subject you to
        subpoenas should litigation arise from this patient&apos;s care or treatment.
      </Text>
      <Text weight="semiBold">Only proceed if you are actually part of the patient care team.</Text>
      <Text color="textSecondary">Joining is logged with your name.</Text>
      <ErrorBanner message={failure} />
      <Button kind="secondary" label="Cancel" disabled={isJoining} onPress={cancel} />
      <Button
        kind="caution"
        label="I Understand, Proceed"
        busy={isJoining}
        onPress={() => user && void join(user)}
      />
    </Dialog>
  );
}
