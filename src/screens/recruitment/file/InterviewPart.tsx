import type { CandidateFile } from '@/api/recruitment/candidates';
import { formatExpiry, formatSlotFull } from '@/api/recruitment/formats';
import { cancelAvailabilityRequest, cancelInterview, markNoShow } from '@/api/recruitment/interviews';
import { AnswerButton } from '@/components/basics/AnswerButton';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { countOf } from '@/lib/text/countOf';
import { askFirst } from '@/services/ask';
import { openBeside } from '@/services/openBeside';

import { askAboutNoShow } from '../askAboutNoShow';
import { askToCancel } from '../askToCancel';
import type { FileActions, FileNavigation } from './CandidateDetailScreen';

interface InterviewPartProps {
  file: CandidateFile;
  actions: FileActions;
  navigation: FileNavigation;
}

/** The candidate's booked interview, or the times that were offered, or the ways to arrange an interview. */
export function InterviewPart(props: InterviewPartProps) {
  const { interviews, request } = props.file;
  return (
    <Section title="Interview">
      {interviews.some(isBooked) ? (
        <Booked {...props} />
      ) : request ? (
        <Offered {...props} />
      ) : (
        <Open {...props} />
      )}
    </Section>
  );
}

const isBooked = ({ status }: CandidateFile['interviews'][number]) => status === 'scheduled';

function Booked({ file, actions: { running, run }, navigation }: InterviewPartProps) {
  const { id, startTime, endTime, googleMeetUrl, interviewer } = file.interviews.find(isBooked)!;
  const { id: candidateId, fullName, email } = file.candidate;
  const isBusy = running !== null;
  return (
    <Card>
      <Text size="action" weight="semiBold">
        {startTime && endTime ? formatSlotFull(startTime, endTime) : 'Scheduled'}
      </Text>
      {interviewer && <Text color="textSecondary">{`Interviewer: ${interviewer}`}</Text>}
      {googleMeetUrl && (
        <Button
          icon="videocam"
          label="Open Meet link"
          disabled={isBusy}
          onPress={() => void openBeside(googleMeetUrl)}
        />
      )}
      <Row wrap gap="sm">
        <AnswerButton
          label="Mark completed"
          ink="success"
          line="success"
          disabled={isBusy}
          onPress={() =>
            navigation.navigate('RecruitmentInterviewOutcome', {
              interviewId: id,
              candidateId,
              candidateName: fullName || undefined,
              hasEmail: Boolean(email),
            })
          }
        />
        <AnswerButton
          label="No-show"
          ink="alert"
          line="alert"
          busy={running === 'no-show'}
          disabled={isBusy}
          onPress={() =>
            askAboutNoShow({ startTime, candidate: fullName }, () => run('no-show', () => markNoShow(id)))
          }
        />
        <AnswerButton
          label="Cancel"
          accessibilityLabel="Cancel interview"
          ink="destructive"
          line="destructive"
          busy={running === 'cancel'}
          disabled={isBusy}
          onPress={() => askToCancel('The candidate', email, () => run('cancel', () => cancelInterview(id)))}
        />
      </Row>
    </Card>
  );
}

function Offered({ file, actions: { running, run }, navigation }: InterviewPartProps) {
  const { id, slotCount, expiresAt } = file.request!;
  const { id: candidateId, fullName: candidateName } = file.candidate;
  return (
    <Card>
      <Text size="action" weight="semiBold">
        Awaiting candidate booking
      </Text>
      <Text size="label" color="textSecondary">
        {`${countOf(slotCount, 'slot')} offered · ${formatExpiry(expiresAt)}`}
      </Text>
      <Row wrap gap="sm">
        <AnswerButton
          label="Withdraw"
          ink="destructive"
          line="destructive"
          busy={running === 'withdraw'}
          disabled={running !== null}
          onPress={() =>
            askFirst(
              'Withdraw availability request?',
              'The booking link already emailed to the candidate will stop working.',
              {
                yes: 'Withdraw',
                no: 'Keep it',
                isDestructive: true,
                then: () => run('withdraw', () => withdraw(id)),
              },
            )
          }
        />
        <AnswerButton
          label="Resend with new slots"
          ink="primary"
          line="primary"
          disabled={running !== null}
          onPress={() =>
            navigation.navigate('RecruitmentRequestInterview', {
              candidateId,
              candidateName,
              mode: 'request',
            })
          }
        />
      </Row>
    </Card>
  );
}

async function withdraw(requestId: string): Promise<void> {
  if (!(await cancelAvailabilityRequest(requestId))) {
    throw new Error('The candidate has already booked one of these times.');
  }
}

function Open({ file, actions: { running }, navigation }: InterviewPartProps) {
  const { id: candidateId, fullName: candidateName } = file.candidate;
  const arrange = (mode: 'request' | 'direct') => () =>
    navigation.navigate('RecruitmentRequestInterview', { candidateId, candidateName, mode });
  return (
    <>
      <Button
        kind="secondary"
        icon="mail-outline"
        label="Request availability by email"
        disabled={running !== null}
        onPress={arrange('request')}
      />
      <Button
        kind="secondary"
        icon="calendar-outline"
        label="Schedule directly"
        disabled={running !== null}
        onPress={arrange('direct')}
      />
    </>
  );
}
