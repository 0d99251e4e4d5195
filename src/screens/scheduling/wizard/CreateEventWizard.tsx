/*
 * Walks a scheduler through the steps of creating an event, all of which work on one draft. The
 * draft, its division and its dates come from useEventDraft, the steps change them through the
 * functions of that hook, and the last step gets `create` from useCreateEvent. Only the index of
 * the current step is kept here.
 */
import { useState } from 'react';

import { Button } from '@/components/basics/Button';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { guardedFor } from '@/components/states/Guarded';
import { StepButtons } from '@/components/steps/StepButtons';
import { StepsScreen } from '@/components/steps/StepsScreen';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { SchedulingRoutes } from '../routes';

import { DateTimeStep } from './DateTimeStep';
import { EventDetailsStep } from './EventDetailsStep';
import { ProjectLinkStep } from './ProjectLinkStep';
import { ReviewCreateStep } from './ReviewCreateStep';
import { useCreateEvent } from './useCreateEvent';
import { useEventDraft } from './useEventDraft';

/**
 * The order must match that of the steps inside StepsScreen below: index 0 is ProjectLinkStep and
 * index 3 is ReviewCreateStep.
 */
const STEP_TITLES = ['Link Project', 'Event Details', 'Date & Time', 'Review & Create'] as const;
/**
 * Four titles make this 3. "Next" is left out there, as the review step is given `create` itself.
 */
const LAST_STEP = STEP_TITLES.length - 1;

type Props = ScreenProps<SchedulingRoutes, 'CreateEvent'>;

/** Creates an event step by step, from a client's project if there is one. */
export const CreateEventWizard = guardedFor({
  feature: 'event creation',
  message: 'You do not have permission to create events.',
  // `Wizard` can be passed on here, above its own code, because function declarations are hoisted.
  test: ({ scheduling }) => scheduling,
})(Wizard);

function Wizard({ navigation }: Props) {
  const [step, setStep] = useState(0);
  const form = useEventDraft(() => setStep(1));
  const { draft, division, dates, update } = form;
  const { isCreating, create } = useCreateEvent(form, navigation.goBack);

  return (
    <StepsScreen
      titles={STEP_TITLES}
      step={step}
      onStep={setStep}
      isBusy={isCreating}
      marksCurrentOnly
      maxWidth={FRAME_WIDTHS.wide}
      footer={(goBack) => (
        <StepButtons goBack={goBack} isBusy={isCreating}>
          {step < LAST_STEP && <Button label="Next" onPress={() => setStep(step + 1)} />}
        </StepButtons>
      )}
    >
      <ProjectLinkStep
        onProjectLinked={(project, days) => {
          // The step is raised to at least 1 afterwards: 0 becomes 1, while 2 stays 2.
          form.linkProject(project, days);
          // A user who went on while the project was being loaded stays at their step.
          setStep((current) => Math.max(current, 1));
        }}
        onSkip={() => {
          // Skipping after a project was linked takes the link back. Without a linked project,
          // linkProject isn't called at all.
          if (draft.linkedProject) form.linkProject(null);
          setStep(1);
        }}
      />
      <EventDetailsStep draft={draft} onUpdate={update} />
      <DateTimeStep draft={draft} dates={dates} onPick={form.pickDate} />
      <ReviewCreateStep
        draft={draft}
        division={division}
        dates={dates}
        onShiftSuggestionsChange={(shiftSuggestions) => update({ shiftSuggestions })}
        isCreating={isCreating}
        onCreate={create}
      />
    </StepsScreen>
  );
}
