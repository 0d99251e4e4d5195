import { useState } from 'react';

import {
  candidateFile,
  knownCandidate,
  rejectCandidate,
  resolveCandidateDocUrl,
  type CandidateDetail,
  type CandidateFile,
  type KnownCandidate,
} from '@/api/recruitment/candidates';
import { formatDateShort } from '@/api/recruitment/formats';
import { AnswerButton } from '@/components/basics/AnswerButton';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';
import { useIsTextLarge } from '@/components/basics/useTextRoom';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { openOver } from '@/services/openOver';
import { inkOn } from '@/theme/ink';
import { tint } from '@/theme/tint';

import { forRecruiters } from '../access';
import { CandidateCard } from '../CandidateCard';
import { ONBOARD_TEAL } from '../looks';
import type { RecruitmentRoutes } from '../routes';
import { StatusBadge } from '../StatusBadge';
import { ActivityPart } from './ActivityPart';
import { FactsCard } from './FactsCard';
import { InterviewPart } from './InterviewPart';

export type FileNavigation = ScreenProps<RecruitmentRoutes, 'RecruitmentCandidateDetail'>['navigation'];

/** Runs one action of the file at a time, and tells the user if it fails. `running` names the current one. */
export interface FileActions {
  running: string | null;
  run: (action: string, task: () => Promise<unknown>) => void;
}

export const CandidateDetailScreen = forRecruiters(CandidateDetailContent);

/** The file of one application. */
function CandidateDetailContent({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentCandidateDetail'>) {
  const { candidateId } = route.params;
  const loaded = useLoaded(candidateFile(candidateId));
  const { data: file } = loaded;
  const known = file?.candidate ?? (file === undefined ? knownCandidate(candidateId) : undefined);
  return (
    <Screen
      {...loaded}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Candidate" onBack={navigation.goBack} />}
    >
      {known && <Heading candidate={known} />}
      {file ? (
        <File file={file} navigation={navigation} />
      ) : (
        <NotLoaded
          {...loaded}
          failedTitle="Could not load this candidate."
          empty={<EmptyState icon="person-outline" title="Candidate not found." />}
        />
      )}
    </Screen>
  );
}

function Heading({ candidate: { fullName, status } }: { candidate: KnownCandidate }) {
  return (
    <Row wrap gap="sm" justify="between">
      <Text shrink size="headline" weight="bold" heading={1}>
        {fullName || 'Unnamed candidate'}
      </Text>
      {status !== undefined && <StatusBadge status={status} />}
    </Row>
  );
}

interface PartProps {
  file: CandidateFile;
  navigation: FileNavigation;
}

function File({ file, navigation }: PartProps) {
  const { isSending, run } = useSending();
  const [action, setAction] = useState<string | null>(null);
  const actions: FileActions = {
    running: isSending ? action : null,
    run(name, task) {
      setAction(name);
      void run(task, { failureTitle: 'Not done', failureMessage: 'Something went wrong.' });
    },
  };
  const { candidate, otherApplications } = file;
  const { id, status, onboardedUserId } = candidate;
  const isTextLarge = useIsTextLarge();
  return (
    <>
      <Columns most={2}>
        <Column gap="md">
          <FactsCard candidate={candidate} />
          <Documents candidate={candidate} actions={actions} />
          {otherApplications.length > 0 && (
            <Section title={`Other applications (${otherApplications.length})`}>
              {otherApplications.map((other) => (
                <CandidateCard key={other.id} candidate={other} />
              ))}
            </Section>
          )}
        </Column>
        <Column gap="md">
          <RowGroup title="Status">
            <ListRow
              title="Change"
              // If the text is large, the status goes below the word "Change", which has no room beside it.
              {...{ [isTextLarge ? 'badge' : 'left']: <StatusBadge status={status} /> }}
              disabled={isSending}
              onPress={() =>
                navigation.navigate('RecruitmentStatusPicker', {
                  candidateId: id,
                  currentStatus: status ?? '',
                  hasAccount: onboardedUserId !== null,
                })
              }
            />
          </RowGroup>
          <InterviewPart file={file} actions={actions} navigation={navigation} />
          <Onboarding candidate={candidate} isBusy={isSending} navigation={navigation} />
          <Rejection file={file} actions={actions} />
        </Column>
      </Columns>
      <ActivityPart
        activity={file.activity}
        onAddNote={
          isSending ? undefined : () => navigation.navigate('RecruitmentNoteEditor', { candidateId: id })
        }
      />
    </>
  );
}

interface DocumentsProps {
  candidate: CandidateDetail;
  actions: FileActions;
}

function Documents({ candidate: { resume, certLic }, actions: { running, run } }: DocumentsProps) {
  const documents = [
    ['View Resume', resume],
    ['View Cert/License', certLic],
  ] as const;
  if (!resume && !certLic) return null;
  return (
    <Section title="Documents">
      {documents.map(
        ([label, reference]) =>
          reference && (
            <Button
              key={label}
              kind="secondary"
              icon="document-text-outline"
              label={label}
              busy={running === label}
              disabled={running !== null && running !== label}
              onPress={() => run(label, () => openOver(resolveCandidateDocUrl(reference)))}
            />
          ),
      )}
    </Section>
  );
}

interface OnboardingProps {
  candidate: CandidateDetail;
  isBusy: boolean;
  navigation: FileNavigation;
}

function Onboarding({ candidate, isBusy, navigation }: OnboardingProps) {
  const ink = useStatusInk(ONBOARD_TEAL);
  const isReady = candidate.status === 'Ready for Onboard';
  if (candidate.onboardedUserId) {
    const { welcomeEmailSentAt } = candidate;
    return (
      <Section title="Onboarding">
        <Card isRow background={tint(ONBOARD_TEAL, '20')} border={ONBOARD_TEAL}>
          <Icon name="checkmark-circle" color={ink} />
          <Column fill>
            <Text weight="semiBold">Staff account created</Text>
            {welcomeEmailSentAt && (
              <Text size="label" color="textSecondary">
                {`Welcome email sent ${formatDateShort(welcomeEmailSentAt)}`}
              </Text>
            )}
          </Column>
        </Card>
      </Section>
    );
  }
  const { id: candidateId, firstName, lastName, email, phone, homeState } = candidate;
  return (
    <Section title="Onboarding">
      <Row>
        <AnswerButton
          label="Create staff account"
          icon="person-add-outline"
          line={ONBOARD_TEAL}
          fill={isReady ? ONBOARD_TEAL : undefined}
          ink={isReady ? (inkOn(ONBOARD_TEAL, '#FFFFFF') as `#${string}`) : ink}
          disabled={isBusy}
          onPress={() =>
            navigation.navigate('RecruitmentOnboard', {
              candidateId,
              firstName: firstName ?? undefined,
              lastName: lastName ?? undefined,
              email: email ?? undefined,
              phone: phone ?? undefined,
              state: homeState ?? undefined,
            })
          }
        />
      </Row>
    </Section>
  );
}

interface RejectionProps {
  file: CandidateFile;
  actions: FileActions;
}

function Rejection({ file, actions: { running, run } }: RejectionProps) {
  const { id, fullName, email, status, rejectionEmailSentAt } = file.candidate;
  const now = useServerNow();
  if (status === 'Rejected') {
    const isStillExpected = file.interviews.some(
      (interview) => interview.status === 'cancelled' && Date.parse(interview.startTime ?? '') > now,
    );
    return (
      <>
        <Text color="textSecondary">
          {rejectionEmailSentAt
            ? `Rejected — rejection email sent ${formatDateShort(rejectionEmailSentAt)}`
            : 'Rejected — no rejection email sent'}
        </Text>
        {isStillExpected && !email?.trim() && (
          <Text>Their interview was cancelled. There is no email address: please call them.</Text>
        )}
      </>
    );
  }
  function ask() {
    const reject = (sendsEmail: boolean) => () => run('reject', () => rejectCandidate(id, sendsEmail));
    showAlert(`Reject ${fullName || 'this candidate'}?`, 'Choose whether to also send the rejection email.', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Reject', style: 'destructive', onPress: reject(false) },
      { text: 'Reject + send email', style: 'destructive', onPress: reject(true) },
    ]);
  }
  return (
    <Button
      kind="destructive"
      label="Reject candidate"
      busy={running === 'reject'}
      disabled={running !== null && running !== 'reject'}
      onPress={ask}
    />
  );
}
