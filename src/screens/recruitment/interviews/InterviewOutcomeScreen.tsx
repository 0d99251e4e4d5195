import { useState } from 'react';

import { rejectCandidate } from '@/api/recruitment/candidates';
import { completeInterview, type InterviewOutcome } from '@/api/recruitment/interviews';
import { Column } from '@/components/basics/Box';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { FormField } from '@/components/fields/FormField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { explainError } from '@/lib/text/errorText';

import type { RecruitmentRoutes } from '../routes';

interface Option {
  outcome: InterviewOutcome;
  label: string;
  description: string;
  color: ColorValue;
}

const INTERVIEW_OUTCOME_OPTIONS: readonly Option[] = [
  {
    outcome: 'ready_for_onboard',
    label: 'Ready for Onboard',
    description: 'Move the candidate forward — their status becomes Ready for Onboard.',
    color: 'success',
  },
  {
    outcome: 'rejected',
    label: 'Reject',
    description: 'The candidate moves to Rejected.',
    color: 'destructive',
  },
  {
    outcome: 'undecided',
    label: 'Decide later',
    description: 'Just record the interview as completed — status stays as-is.',
    color: 'textMuted',
  },
];

interface Entry {
  notes: string;
  outcome?: InterviewOutcome;
  sendsEmail: boolean;
}

export function InterviewOutcomeScreen({
  route,
  navigation,
}: ScreenProps<RecruitmentRoutes, 'RecruitmentInterviewOutcome'>) {
  const { interviewId, candidateId, candidateName, hasEmail } = route.params;
  const [entry, setEntry] = useState<Entry>({ notes: '', sendsEmail: false });
  const { notes, outcome, sendsEmail } = entry;
  const change = (changes: Partial<Entry>) => setEntry((held) => ({ ...held, ...changes }));

  const { save, isSending } = useSave(
    async () => {
      if (!outcome) return false;
      // Replaces an outcome that an earlier try may have recorded.
      await completeInterview(interviewId, outcome, notes);
      if (outcome === 'rejected') await reject(candidateId, sendsEmail && hasEmail);
    },
    {
      entry: [entry, setEntry],
      draftKey: `outcome of ${interviewId}`,
      failureMessage: 'Could not save the outcome.',
      then: navigation.goBack,
    },
  );

  return (
    <Screen
      header={
        <ScreenHeader
          title="Complete Interview"
          onBack={navigation.goBack}
          rightLabel="Save"
          rightDisabled={!outcome}
          rightBusy={isSending}
          onRightPress={() => void save()}
        />
      }
    >
      {candidateName && (
        <Text size="heading" weight="semiBold">
          {candidateName}
        </Text>
      )}
      <FormFields isSaving={isSending}>
        <FormField
          ref={useFocusOnOpen()}
          label="Interview notes"
          hidesLabel
          multiline
          placeholder="Interview notes (optional) — strengths, concerns, next steps…"
          value={notes}
          onChangeText={(text) => change({ notes: text })}
        />
        <Section title="Outcome">
          <Column gap="sm" role="radiogroup" aria-label="Outcome">
            {INTERVIEW_OUTCOME_OPTIONS.map((option) => (
              <Column key={option.outcome} gap="sm">
                <ChoiceCard
                  title={option.label}
                  hint={option.description}
                  color={option.color}
                  isChosen={option.outcome === outcome}
                  onPress={() => change({ outcome: option.outcome })}
                />
                {option.outcome === 'rejected' && outcome === 'rejected' && (
                  <SwitchRow
                    title={
                      hasEmail ? 'Send the rejection email' : 'Rejection email unavailable — no email address'
                    }
                    value={hasEmail && sendsEmail}
                    disabled={!hasEmail}
                    onValueChange={(value) => change({ sendsEmail: value })}
                  />
                )}
              </Column>
            ))}
          </Column>
        </Section>
      </FormFields>
    </Screen>
  );
}

async function reject(candidateId: string, sendsEmail: boolean): Promise<void> {
  try {
    await rejectCandidate(candidateId, sendsEmail);
  } catch (error) {
    const reason = explainError(error, 'Could not save the outcome.');
    throw Object.assign(
      new Error(
        `The interview was marked completed, but rejecting the candidate failed — retry, or reject from their file. ${reason}`,
        { cause: error },
      ),
      { title: 'Not rejected' },
    );
  }
}
