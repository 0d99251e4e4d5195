import { useState } from 'react';

import { isExpired, trainingsOf, type Training } from '@/api/trainings';
import { resolveStateDisplay } from '@/api/usStates';
import type { UserProfile } from '@/api/userProfile';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { SectionCard } from '@/components/screen/SectionCard';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { OldDataLine } from '@/components/states/OldDataLine';
import { useLoaded } from '@/contexts/data/useLoaded';

import { AddTrainingModal } from './AddTrainingModal';

/** The roles in which the user may work, and the user's certificates. */
export function TrainingTab({ profile }: { profile: UserProfile }) {
  const [isAdding, setAdding] = useState(false);
  return (
    <Column gap="md">
      <Roles profile={profile} />
      <Trainings userId={profile.id} />
      <Button icon="add" label="Add New Training" onPress={() => setAdding(true)} />
      <AddTrainingModal visible={isAdding} onClose={() => setAdding(false)} />
    </Column>
  );
}

function Roles({ profile: { role, approvedRoles } }: { profile: UserProfile }) {
  return (
    <SectionCard
      title="My Roles"
      subtitle="Your assigned roles determine which shifts you can be scheduled for."
    >
      {role ? (
        <>
          <RoleRow label="Primary" roles={[role]} />
          {approvedRoles.length > 0 && <RoleRow label="Approved" roles={approvedRoles} />}
        </>
      ) : (
        <EmptyState icon="briefcase-outline" title="No role assigned yet. Contact your supervisor." />
      )}
    </SectionCard>
  );
}

function RoleRow({ label, roles }: { label: string; roles: string[] }) {
  return (
    <Column gap="xs">
      <Text capitals size="caption" weight="semiBold" color="textSecondary">
        {label}
      </Text>
      <Row wrap gap="sm">
        {roles.map((role) => (
          <Badge key={role} icon="shield-checkmark" tone="primary" label={role} />
        ))}
      </Row>
    </Column>
  );
}

function Trainings({ userId }: { userId: string }) {
  const loaded = useLoaded(trainingsOf(userId));
  const { data: trainings, oldSince } = loaded;
  return (
    <SectionCard
      title="My Trainings"
      subtitle="Keep all certifications, licenses, and training current. Add trainings below for automated expiration notifications."
    >
      <OldDataLine since={oldSince} />
      {trainings?.length ? (
        trainings.map((training) => <TrainingCard key={training.id} training={training} />)
      ) : (
        <NotLoaded
          {...loaded}
          empty={
            <EmptyState
              icon="school-outline"
              title="No trainings added yet"
              message="Add your certifications to get started"
            />
          }
        />
      )}
    </SectionCard>
  );
}

function TrainingCard({ training }: { training: Training }) {
  const { trainingType, issuingState, expirationDate, verified } = training;
  return (
    <Card isRow wrap background="card" gap="md">
      <TextRoom gap={2}>
        <Text weight="semiBold">{trainingType}</Text>
        <Text size="label" color="textSecondary">
          {resolveStateDisplay(issuingState)}
        </Text>
        <Text size="label">{`Valid Through: ${writeShortDay(expirationDate)}`}</Text>
      </TextRoom>
      {verified &&
        (isExpired(training) ? (
          <Badge isFilled capitals icon="alert-circle" tone="trainingExpired" label="Expired" />
        ) : (
          <Badge isFilled icon="checkmark-circle" tone="trainingValid" label="VERIFIED" />
        ))}
    </Card>
  );
}

/** Such as 7/04/26. It is the day that was typed, in whatever time zone the phone is. */
function writeShortDay(day: string): string {
  const [, year, month, date] = /^\d\d(\d\d)-(\d\d)-(\d\d)/.exec(day) ?? [];
  return year ? `${Number(month)}/${date}/${year}` : day || 'N/A';
}
