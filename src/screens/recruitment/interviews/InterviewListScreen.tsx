import { useState } from 'react';

import { rememberCandidate } from '@/api/recruitment/candidates';
import { formatDayHeading, formatSlotTimeRange } from '@/api/recruitment/formats';
import {
  cancelInterview,
  markNoShow,
  upcomingInterviews,
  type UpcomingInterview,
} from '@/api/recruitment/interviews';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { IconButton } from '@/components/basics/IconButton';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { Touchable } from '@/components/basics/Touchable';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatPhoneNumber, normalizePhoneE164 } from '@/lib/text/phoneNumber';
import { useNow } from '@/lib/time/useNow';
import { attempt } from '@/services/attempt';
import { dial } from '@/services/dial';
import { openBeside } from '@/services/openBeside';
import { spacing } from '@/theme/tokens';

import { forRecruiters } from '../access';
import { askAboutNoShow } from '../askAboutNoShow';
import { askToCancel } from '../askToCancel';
import type { RecruitmentRoutes } from '../routes';

type ListProps = ScreenProps<RecruitmentRoutes, 'RecruitmentInterviews'>;

export const InterviewListScreen = forRecruiters(InterviewListContent);

/** The booked interviews of all recruiters, day by day. */
function InterviewListContent({ navigation }: ListProps) {
  const interviews = useLoaded(upcomingInterviews);
  const columns = useColumns({ most: 2 });
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Interviews" onBack={navigation.goBack} />}
    >
      <LoadedList
        {...interviews}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        isDense
        keyOf={({ id }) => id}
        headingOf={({ startTime }) => formatDayHeading(startTime)}
        renderItem={(interview) => <InterviewCard interview={interview} navigation={navigation} />}
        failedTitle="Could not load interviews."
        empty={
          <EmptyState
            icon="videocam-off-outline"
            title="No upcoming interviews"
            message="Schedule interviews from a candidate's detail page."
          />
        }
      />
    </Screen>
  );
}

interface InterviewCardProps {
  interview: UpcomingInterview;
  navigation: ListProps['navigation'];
}

function InterviewCard({ interview, navigation }: InterviewCardProps) {
  const { id, candidateId, startTime, endTime, candidateName, candidatePosition, interviewer } = interview;
  const now = useNow();
  const hasBegun = Date.parse(startTime) <= now;
  const isOver = Date.parse(endTime ?? startTime) <= now;
  const [isBusy, setBusy] = useState(false);

  async function run(task: () => Promise<void>) {
    setBusy(true);
    await attempt(task, { failureTitle: 'Not done', failureMessage: 'Something went wrong.' });
    setBusy(false);
  }
  function open() {
    if (candidateName) rememberCandidate({ id: candidateId, fullName: candidateName });
    navigation.navigate('RecruitmentCandidateDetail', { candidateId });
  }
  return (
    <Card gap={0} style={{ paddingBottom: spacing.xs }}>
      <Touchable disabled={isBusy} onPress={open}>
        <Row wrap gap="sm">
          <Text size="action" weight="semiBold">
            {endTime ? formatSlotTimeRange(startTime, endTime) : '—'}
          </Text>
          {hasBegun &&
            (isOver ? (
              <Badge label="Needs an outcome" tone="warning" />
            ) : (
              <Badge label="Now" tone="success" />
            ))}
        </Row>
        <Text color="textSecondary">
          {`${candidateName || 'Unknown candidate'}${candidatePosition ? ` · ${candidatePosition}` : ''}`}
        </Text>
        {interviewer && <Text color="textSecondary">{`Interviewer: ${interviewer}`}</Text>}
      </Touchable>
      {isBusy ? (
        <Spinner style={{ minHeight: 48 }} />
      ) : (
        <Actions
          interview={interview}
          onComplete={() =>
            navigation.navigate('RecruitmentInterviewOutcome', {
              interviewId: id,
              candidateId,
              candidateName: candidateName ?? undefined,
              hasEmail: Boolean(interview.candidateEmail),
            })
          }
          onRun={(task) => void run(task)}
        />
      )}
    </Card>
  );
}

interface ActionsProps {
  interview: UpcomingInterview;
  onComplete: () => void;
  onRun: (task: () => Promise<void>) => void;
}

function Actions({ interview, onComplete, onRun }: ActionsProps) {
  const { id, startTime, googleMeetUrl, candidateName, candidateEmail, candidatePhone } = interview;
  const called = candidateName || 'The candidate';
  return (
    <Row wrap justify="end" gap="sm">
      {googleMeetUrl ? (
        <IconButton
          icon="videocam"
          label={`Join the meeting with ${called}`}
          color="primary"
          onPress={() => void openBeside(googleMeetUrl)}
        />
      ) : (
        <NumberToCall phone={candidatePhone} />
      )}
      <IconButton
        icon="checkmark-circle-outline"
        label={`Complete the interview with ${called}`}
        color="success"
        onPress={onComplete}
      />
      <IconButton
        icon="person-remove-outline"
        label={`${called} didn't come`}
        color="alert"
        onPress={() =>
          askAboutNoShow({ startTime, candidate: candidateName, message: candidateName }, () =>
            onRun(() => markNoShow(id)),
          )
        }
      />
      <IconButton
        icon="close-circle-outline"
        label={`Cancel the interview with ${called}`}
        color="destructive"
        onPress={() => askToCancel(called, candidateEmail, () => onRun(() => cancelInterview(id)))}
      />
    </Row>
  );
}

/** The number at which to call the applicant if the interview has no link for a video call. */
function NumberToCall({ phone }: { phone: string | null }) {
  const number = normalizePhoneE164(phone);
  const place = { marginRight: 'auto' } as const;
  if (!number) {
    return (
      <Text color="textSecondary" style={place}>
        {phone?.trim() || 'No phone number'}
      </Text>
    );
  }
  const shown = formatPhoneNumber(number);
  return (
    <TextButton
      accessibilityRole="link"
      accessibilityLabel={`Call ${shown}`}
      size="body"
      label={shown}
      onPress={() => void dial(number)}
      style={place}
    />
  );
}
