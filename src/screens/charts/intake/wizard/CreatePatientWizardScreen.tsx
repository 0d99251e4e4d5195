/*
 * Runs the intake as a row of steps that read and write one form, then makes a chart of it and
 * opens that chart. Moving on needs complete answers and, for a patient seen earlier, the time of
 * that sighting. The first step can also move on by itself after a short delay, which a corrected
 * arrival answer or a change of step cancels. While the chart is being made, an overlay covers the
 * steps and the buttons are disabled.
 */
import { useEffect, useRef, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { prefetchChiefComplaintData } from '@/api/charts/complaints';
import { isClinicalLead } from '@/api/charts/rules/clinicalLead';
import { isStepComplete } from '@/api/charts/rules/intakeForm';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { LoadingState } from '@/components/states/LoadingState';
import { StepsScreen } from '@/components/steps/StepsScreen';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { ChartRoutes } from '@/screens/charts/routes';

import { formatSeenAt } from '../missed/SeenAtQuestion';

import { AllergiesStep } from './AllergiesStep';
import { AssessmentStep } from './AssessmentStep';
import { ContactArrivalStep } from './ContactArrivalStep';
import { DemographicsStep } from './DemographicsStep';
import { ReviewCreateStep } from './ReviewCreateStep';
import { LAST_STEP, STEP_TITLES } from './steps';
import { useCreateChart } from './useCreateChart';
import { useIntakeForm } from './useIntakeForm';

/** Asks for a new patient step by step, and makes a chart of the answers. */
export function CreatePatientWizardScreen({
  route,
  navigation,
}: ScreenProps<ChartRoutes, 'CreatePatientWizard'>) {
  // Opened without an event, the id is '', which the steps take as "no event" and which also hides
  // the Skip Triage button.
  const { eventId = '', eventName, seenAround, timeZone } = route.params ?? {};
  const { user, userProfile } = useAuth();
  const form = useIntakeForm(route.params);
  // `replace` puts the chart in this screen's place, so that going back from it doesn't lead into
  // the finished wizard.
  const { isCreating, createChart, skipTriage } = useCreateChart(form, eventId, (chartId) =>
    navigation.replace('ChartDetail', { chartId }),
  );
  const { data, step, update, goTo } = form;
  const advance = useAutoAdvance(step, goTo);

  useBlockAutoReload();
  const userId = user?.userId;
  useEffect(() => prefetchChiefComplaintData(userId), [userId]);

  // False only while a patient seen earlier has no time yet. Next, Skip Triage and the automatic
  // advance all wait for it.
  const isDated = !seenAround || data.seenAt !== '';
  const isLastStep = step === LAST_STEP;
  const maySkip = step === 0 && eventId !== '' && isClinicalLead(userProfile);
  return (
    <StepsScreen
      titles={STEP_TITLES}
      step={step}
      onStep={goTo}
      isBusy={isCreating}
      overlay={isCreating && <CreatingOverlay />}
      footer={() =>
        isLastStep ? (
          <Button
            label={isCreating ? 'Creating...' : 'Create Chart'}
            disabled={isCreating}
            onPress={() => void createChart()}
          />
        ) : (
          <Row gap="sm" align="stretch">
            {maySkip && (
              <Wide>
                <Button
                  kind="secondary"
                  label="Skip Triage"
                  disabled={isCreating || !isDated}
                  onPress={skipTriage}
                />
              </Wide>
            )}
            <Wide>
              <Button
                label="Next"
                disabled={isCreating || !isDated || !isStepComplete(data, step)}
                onPress={() => goTo(step + 1)}
              />
            </Wide>
          </Row>
        )
      }
    >
      <ContactArrivalStep
        data={data}
        onUpdate={(changes) => {
          // A corrected answer may lead to more questions in this step.
          if ('arrivalMethod' in changes) advance.cancel();
          update(changes);
        }}
        eventId={eventId}
        // With a bad signal, the user's unit may only be known when the crew has gone on to a later step.
        onAutoAdvance={() => step === 0 && isDated && advance.start()}
        missed={{ seenAround, timeZone }}
      />
      <AssessmentStep data={data} onUpdate={update} />
      <DemographicsStep data={data} onUpdate={update} onTakePhoto={() => void form.takePhoto()} />
      <AllergiesStep data={data} onUpdate={update} />
      <ReviewCreateStep
        data={data}
        onUpdate={update}
        eventName={eventName}
        seenAt={formatSeenAt(data.seenAt, timeZone)}
      />
    </StepsScreen>
  );
}

/**
 * Gives the footer buttons equal shares of the row. Without Skip Triage, Next takes the full
 * width.
 */
const Wide = (props: { children: ReactNode }) => <View style={{ flex: 1 }} {...props} />;

const CreatingOverlay = () => (
  <Column background="background" style={[StyleSheet.absoluteFill, { opacity: 0.85 }]}>
    <LoadingState label="Creating patient chart..." />
  </Column>
);

const ADVANCE_AFTER_MS = 400;

/** Leaves a step by itself, with time to see what was chosen. */
function useAutoAdvance(step: number, goTo: (step: number) => void) {
  // A ref keeps the timer's id across renders, so a later render can still cancel a timer that an
  // earlier one started.
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const cancel = () => clearTimeout(timer.current);
  // Also drops the timer when the step changes by other means or the screen goes away. The target
  // is fixed at the start: a timer begun in step 0 goes to step 1, so without this a user who had
  // quickly gone on to step 2 would be pulled back.
  useEffect(() => () => clearTimeout(timer.current), [step]);
  return {
    start() {
      // Two quick answers leave a single timer, and the 400 ms count from the later one.
      cancel();
      timer.current = setTimeout(() => goTo(step + 1), ADVANCE_AFTER_MS);
    },
    cancel,
  };
}
