/*
 * Loads the survey of an event, shows its questions and sends the answers. The outer screen
 * handles loading and failure, and draws Questions once the campaign is there, so that part can
 * rely on having it. Questions holds the answers and the keys still missing. Submitting first
 * checks for gaps: it either marks them and scrolls to the first, or saves and then leaves the
 * screen.
 */
import { useContext, useRef, useState } from 'react';
import type { View } from 'react-native';

import {
  missingAnswers,
  openSurveys,
  submitResponse,
  surveyCampaign,
  type AARAnswer,
  type AARAnswers,
  type AARCampaign,
  type AARParticipation,
} from '@/api/support/surveys';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Divider } from '@/components/basics/Divider';
import { Text } from '@/components/basics/Text';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ScrollToContext } from '@/components/screen/scrollTo';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Notice } from '@/components/states/Notice';
import { dueBy } from '@/components/support/EventFeedbackCard';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { messageOf } from '@/lib/text/errorText';

import type { SupportRoutes } from '../routes';
import { QuestionBlock } from './QuestionBlock';

type Props = ScreenProps<SupportRoutes, 'AARSurvey'>;

/** The survey after an event. Unfinished answers are kept on the phone. */
export function AARSurveyScreen({ route, navigation }: Props) {
  const { campaignId, participantId, eventName } = route.params;
  const loaded = useLoaded(surveyCampaign(campaignId));
  const { data: campaign } = loaded;
  // Null stands both for a campaign that has not loaded and for one without a deadline.
  const due = dueBy(campaign?.deadline ?? null);
  return (
    <Screen header={<ScreenHeader title="Event Feedback" onBack={navigation.goBack} />}>
      {campaign ? (
        <>
          <Column gap="sm">
            <Text size="headline" weight="bold" heading={2}>
              {eventName}
            </Text>
            {due && (
              <Text weight="medium" color="alert">
                {due}
              </Text>
            )}
            <Text color="textSecondary">
              Your feedback helps improve future events. Takes about 3–5 minutes.
            </Text>
          </Column>
          <Divider inset={0} />
          <Questions campaign={campaign} participantId={participantId} onSent={navigation.goBack} />
        </>
      ) : (
        <NotLoaded
          {...loaded}
          failedTitle="Failed to load survey. Please try again."
          failedMessage="Check your connection."
          empty={<Notice icon="alert-circle-outline" title="Survey not found" />}
        />
      )}
    </Screen>
  );
}

interface QuestionsProps {
  campaign: AARCampaign;
  participantId: string;
  onSent: () => void;
}

const FAILED = 'Failed to submit feedback. Your answers have been saved locally — try again later.';

/**
 * Looks at the start of the error's code: P0001 matches, for example. An error without a code, or
 * null, becomes the text "undefined" and does not match, so the user gets the general message.
 */
const isRefusal = (error: unknown) => /^(P0|42501)/.test(String((error as { code?: unknown } | null)?.code));

function Questions({ campaign, participantId, onSent }: QuestionsProps) {
  const { questions } = campaign;
  // May be missing. The answers are then sent directly, without the list of open surveys being
  // touched.
  const writer = useAuth().user?.chatUserId;
  // Answers by question key. A question without an entry is shown with an empty answer.
  const [answers, setAnswers] = useState<AARAnswers>({});
  const [missing, setMissing] = useState<readonly string[]>([]);
  // The drawn block of each question, kept so that submit can scroll to it. It is a ref because
  // changing it need not redraw anything. React passes null when a block goes away, so a key can
  // be present without a view.
  const blocks = useRef(new Map<string, View | null>());
  const scrollTo = useContext(ScrollToContext);
  const send = () => submitResponse(participantId, campaign.id, answers);
  // Leaves this participation out of the open surveys, which is how the list should look once the
  // answers are in.
  const others = (open: AARParticipation[]) => open.filter(({ id }) => id !== participantId);
  const { save, isSending } = useSave(
    () => (writer ? showAtOnce(openSurveys(writer), others, send) : send()),
    {
      entry: [answers, setAnswers],
      // The user can leave without a question, since the answers are kept as a draft.
      hasChanges: false,
      draftKey: `survey ${participantId}`,
      failureTitle: 'Error',
      // If the server refuses the answers, its own message tells the user why.
      explain: (error) => ({ message: isRefusal(error) ? messageOf(error) : FAILED }),
      // A text in the result means that the answers were not taken. It is shown as the message
      // under "Already Answered" and is not treated as a failure.
      success: (notTaken) =>
        notTaken ? ['Already Answered', notTaken] : ['Thank You', 'Your feedback has been submitted.'],
      then: onSent,
    },
  );

  function change(key: string, changes: AARAnswer) {
    // Merges into the question's held answer, so changing one part of it keeps the others.
    // Spreading a missing answer adds nothing, so the first change needs no special case.
    setAnswers((held) => ({ ...held, [key]: { ...held[key], ...changes } }));
    // Any change removes the mark, even if the answer is still incomplete. The next submit checks
    // again.
    setMissing((held) => held.filter((other) => other !== key));
  }

  function submit() {
    // The check runs afresh on each press, and setting its result also clears old marks when
    // nothing is missing.
    const keys = missingAnswers(questions, answers);
    setMissing(keys);
    const first = blocks.current.get(keys[0] ?? '');
    // Saves only when no answer is missing. Otherwise the marks are set, and the scrolling is
    // skipped if the first question has no view.
    if (keys.length === 0) void save();
    else if (first) scrollTo(first);
  }

  return (
    <>
      <FormFields isSaving={isSending}>
        {questions.map((question) => (
          <QuestionBlock
            key={question.key}
            ref={(block) => void blocks.current.set(question.key, block)}
            question={question}
            answer={answers[question.key] ?? {}}
            isMissing={missing.includes(question.key)}
            onChange={(changes) => change(question.key, changes)}
          />
        ))}
      </FormFields>
      <Button label="Submit Feedback" busy={isSending} onPress={submit} />
    </>
  );
}
