import {
  documentAddress,
  formatTrainingDay,
  isExpired,
  trainingsOf,
  updateTrainingVerification,
  type Training,
} from '@/api/trainings';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { IconButton } from '@/components/basics/IconButton';
import { Section } from '@/components/basics/SectionTitle';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { useSending } from '@/components/forms/useSending';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { attempt } from '@/services/attempt';
import { HAS_LEGACY_SERVICE } from '@/services/config';
import { openBeside } from '@/services/openBeside';

/** The trainings that somebody has filed. */
export function TrainingReviews({ title, userId }: { title: string; userId: string }) {
  const loaded = useLoaded(trainingsOf(userId));
  const { data: trainings } = loaded;
  const pending = trainings?.filter(({ verified }) => !verified).length ?? 0;
  return (
    <Section title={title} action={pending > 0 && <Badge tone="warning" label={`${pending} pending`} />}>
      {trainings?.length ? (
        trainings.map((training) => (
          <TrainingReviewCard key={training.id} training={training} userId={userId} />
        ))
      ) : (
        <NotLoaded
          {...loaded}
          empty={<EmptyState icon="school-outline" title="No training records submitted" />}
        />
      )}
    </Section>
  );
}

interface TrainingProps {
  training: Training;
  userId: string;
}

function TrainingReviewCard({ training, userId }: TrainingProps) {
  const { trainingType, issuingState, expirationDate, documentUrl } = training;
  const room = useTextRoom(130);
  return (
    <Card>
      <Row wrap gap="sm">
        <Column gap={2} style={room}>
          <Text weight="semiBold">{trainingType || 'Unknown'}</Text>
          <Text size="label" color="textSecondary">
            {`${issuingState ? `${issuingState} · ` : ''}Expires ${formatTrainingDay(expirationDate)}`}
          </Text>
        </Column>
        <Verdict training={training} userId={userId} />
      </Row>
      {documentUrl && (
        <TextButton
          label="Document attached"
          onPress={() =>
            void attempt(() => openBeside(documentAddress(documentUrl)), {
              failureTitle: 'Document unavailable',
              failureMessage: 'Could not open document',
            })
          }
        />
      )}
    </Card>
  );
}

/** Verifies or rejects a training. Where there is an older back end, that takes a sign-in there. Nobody decides about their own. */
function Verdict({ training, userId }: TrainingProps) {
  const { id, trainingType, verified } = training;
  const { user, userProfile } = useAuth();
  const canVerify = (!HAS_LEGACY_SERVICE || Boolean(user?.token)) && userProfile?.id !== userId;
  const { isSending, run } = useSending();
  const decide = (isVerified: boolean) =>
    run(
      () =>
        showAtOnce(
          trainingsOf(userId),
          (all) => all.map((one) => (one.id === id ? { ...one, verified: isVerified } : one)),
          () => updateTrainingVerification(id, isVerified),
        ),
      { failureTitle: 'Error', failureMessage: 'Failed to update training verification.' },
    );
  if (verified && isExpired(training))
    return <Badge icon="alert-circle" tone="trainingExpired" label="Expired" />;
  if (verified) return <Badge icon="checkmark-circle" tone="success" label="Verified" />;
  if (!canVerify) return <Badge tone="warning" label="Pending" />;
  if (isSending) return <Spinner label="Saving" />;
  return (
    <Row gap="xs">
      <IconButton
        icon="checkmark"
        label={`Verify ${trainingType}`}
        color="success"
        background="card"
        onPress={() => void decide(true)}
      />
      <IconButton
        icon="close"
        label={`Reject ${trainingType}`}
        color="destructive"
        background="card"
        onPress={() => void decide(false)}
      />
    </Row>
  );
}
