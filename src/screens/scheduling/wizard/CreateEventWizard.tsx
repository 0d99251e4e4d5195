import { useState } from 'react';
import { View } from 'react-native';

import { Row } from '../../../components/basics/Box';
import { Button } from '../../../components/basics/Button';
import { useLeaveGuard } from '../../../components/forms/useLeaveGuard';
import { FRAME_WIDTHS } from '../../../components/screen/frameWidths';
import { Screen } from '../../../components/screen/Screen';
import { ScreenHeader } from '../../../components/screen/ScreenHeader';
import { Guarded } from '../../../components/states/Guarded';
import { StepDots } from '../../../components/steps/StepDots';
import { StepPager } from '../../../components/steps/StepPager';
import { useSettledTaps } from '../../../components/steps/useSettledTaps';
import { useSystemBack } from '../../../components/steps/useSystemBack';
import { useBlockAutoReload } from '../../../contexts/useBlockAutoReload';
import type { ScreenProps } from '../../../lib/navigation/routes';
import type { SchedulingRoutes } from '../routes';

import { DateTimeStep } from './DateTimeStep';
import { EventDetailsStep } from './EventDetailsStep';
import { ProjectLinkStep } from './ProjectLinkStep';
import { ReviewCreateStep } from './ReviewCreateStep';
import { useCreateEvent } from './useCreateEvent';
import { useEventDraft } from './useEventDraft';

const STEP_TITLES = ['Link Project', 'Event Details', 'Date & Time', 'Review & Create'] as const;
const LAST_STEP = STEP_TITLES.length - 1;

type Props = ScreenProps<SchedulingRoutes, 'CreateEvent'>;

/** Makes an event step by step, with the shifts that a client's project asks for. */
export function CreateEventWizard(props: Props) {
  return (
    <Guarded
      feature="event creation"
      message="You do not have permission to create events."
      test={({ scheduling }) => scheduling}
    >
      <Wizard {...props} />
    </Guarded>
  );
}

function Wizard({ navigation }: Props) {
  const [step, setStep] = useState(0);
  const form = useEventDraft();
  const { draft, division, dates, update } = form;
  const leave = useLeaveGuard(form.hasWork);
  const { isCreating, create } = useCreateEvent(form, () => leave(navigation.goBack));
  useBlockAutoReload(form.hasWork);

  function goBack() {
    if (isCreating) return;
    if (step > 0) setStep(step - 1);
    else navigation.goBack();
  }
  useSystemBack(step > 0 || isCreating, goBack);

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <>
          <ScreenHeader
            title={STEP_TITLES[step]}
            centered
            onBack={goBack}
            rightIcon="close"
            rightLabel="Close"
            rightDisabled={isCreating}
            onRightPress={navigation.goBack}
          />
          <StepDots step={step} count={STEP_TITLES.length} marksCurrentOnly />
        </>
      }
      footer={
        <Row gap="sm" align="stretch" style={useSettledTaps(step)}>
          <View style={{ flex: 1 }}>
            <Button kind="secondary" label="Back" disabled={isCreating} onPress={goBack} />
          </View>
          <View style={{ flex: 1 }}>
            {step < LAST_STEP && <Button label="Next" onPress={() => setStep(step + 1)} />}
          </View>
        </Row>
      }
    >
      <StepPager step={step}>
        <ProjectLinkStep
          onProjectLinked={(project, days) => {
            form.linkProject(project, days);
            setStep(1);
          }}
          onSkip={() => {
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
          onCreate={() => void create()}
        />
      </StepPager>
    </Screen>
  );
}
