/*
 * Walks a user through giving one person a radio, medical equipment, a vehicle and a narcotics
 * kit, then lets them confirm it all. `useTurnoutForm` owns the person, the entered values and the
 * witness; the panels get them as props and report changes back through `update` and `setWitness`.
 * The step index lives here, but the form hook can move it too, when a draft comes back. A save
 * may end in a request for the next person, which starts the wizard afresh.
 */
import { useState, type ReactElement } from 'react';

import { reviewOf } from '@/api/turnout/equipment';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { NotLoaded } from '@/components/states/NotLoaded';
import { StepPanel } from '@/components/steps/StepPanel';
import { StepButtons } from '@/components/steps/StepButtons';
import { StepsScreen } from '@/components/steps/StepsScreen';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { FieldOpsRoutes } from '../../routes';
import { forCrewTurnout } from '../access';
import { missingOf } from '../WitnessFields';
import { CrewMemberStep } from './CrewMemberStep';
import { MedicalEquipmentStep, RadioStep, VehicleStep } from './equipmentSteps';
import { NarcoticsStep } from './NarcoticsStep';
import { ReviewStep } from './ReviewStep';
import { useTurnoutForm } from './useTurnoutForm';

type Props = ScreenProps<FieldOpsRoutes, 'CrewTurnoutWizard'>;

/** Gives somebody equipment, or changes what they have. */
export const CrewTurnoutWizardScreen = forCrewTurnout(function Rounds(props: Props) {
  // Used as the key of `Wizard`. A new number makes React throw the old wizard away with its step,
  // entries and witness, so the next person starts without them.
  const [round, setRound] = useState(0);
  return <Wizard key={round} {...props} onNextPerson={() => setRound(round + 1)} />;
});

interface Step {
  title: string;
  panel: ReactElement;
  /** Whether nothing is given in this step, so that its button says "Skip". */
  isSkipped?: boolean;
}

function Wizard({ route: { params }, navigation, onNextPerson }: Props & { onNextPerson: () => void }) {
  const ownId = useAuth().user?.userId ?? '';
  const [step, setStep] = useState(0);
  const form = useTurnoutForm({ params, navigation, onNextPerson, onStep: setStep });
  const { person, held, values, witness, givesKit, update } = form;

  // A kit that goes out now is listed with the witness entered here. Otherwise the name on the
  // saved record is used.
  const items = reviewOf(values, givesKit ? witness?.name : held.data?.narcoticsWitnessName);
  // `held.data` is undefined until the record is loaded and null when the person has none, so null
  // shows the panel and undefined shows `NotLoaded`. The last step leaves out the name line
  // because the review shows the person itself.
  const steps: Step[] = [
    {
      title: 'Radio',
      panel: <RadioStep values={values} onUpdate={update} />,
    },
    {
      title: 'Medical Equipment',
      panel: <MedicalEquipmentStep values={values} onUpdate={update} />,
    },
    {
      title: 'Vehicle Assignment',
      panel: <VehicleStep values={values} unit={person?.unitIdSearchable} onUpdate={update} />,
      isSkipped: !values.vehicleId && !values.careLevel,
    },
    {
      title: 'Narcotics',
      panel: (
        <NarcoticsStep
          held={held.data}
          isGiven={givesKit}
          witness={witness}
          onUpdate={update}
          onWitness={form.setWitness}
          excludeIds={[ownId, person?.id ?? '']}
        />
      ),
      isSkipped: !values.narcoticsKit,
    },
    {
      title: 'Review & Confirm',
      panel: <ReviewStep person={person} items={items} />,
    },
  ].map(({ panel, ...rest }, index, { length }) => ({
    ...rest,
    panel: (
      <StepPanel>
        {/* Names the person, also for users who come back to a form that they began an hour ago. */}
        {person && index < length - 1 && (
          <Text size="title" weight="semiBold">{`For ${person.fullName}`}</Text>
        )}
        {held.data !== undefined ? panel : <NotLoaded {...held} />}
      </StepPanel>
    ),
  }));
  // Added after the wrapping above, since no record can be loaded before somebody is chosen and
  // `NotLoaded` would hide the list. It moves the other steps up by one: Radio is step 0 with a
  // given person and step 1 without.
  if (!params.person) {
    steps.unshift({
      title: 'Select Crew Member',
      panel: (
        <CrewMemberStep
          eventId={params.eventId}
          tour={params.tour}
          onSelect={(chosen) => form.choose(chosen, () => setStep(1))}
        />
      ),
    });
  }

  const isChoosing = !params.person && step === 0;
  const isLast = step === steps.length - 1;
  const hasRecord = Boolean(held.data);
  // An active record with an empty review means that the user has cleared everything the person
  // holds. That blocks the save and points to “Return”.
  const isTakenBack = items.length === 0 && held.data?.status === 'active';
  // The first reason that applies wins. With no kit going out, the last branch gives false, so
  // nothing is missing.
  const missing = isTakenBack
    ? 'To return everything, use “Return”.'
    : form.isNothingOut
      ? 'Everything was returned. Enter what is going out now, including the vehicle.'
      : givesKit && missingOf(witness);
  return (
    <StepsScreen
      titles={steps.map(({ title }) => title)}
      step={step}
      onStep={setStep}
      isBusy={form.isSending}
      footer={(goBack) =>
        isChoosing ? null : isLast ? (
          <Button
            icon={hasRecord ? 'create-outline' : 'checkmark-circle-outline'}
            label={hasRecord ? 'Update Equipment' : 'Issue Equipment'}
            busy={form.isSending}
            disabled={items.length === 0 || Boolean(missing)}
            missing={missing}
            onPress={() => void form.save()}
          />
        ) : (
          <StepButtons goBack={goBack}>
            <Button
              label={steps[step]!.isSkipped ? 'Skip' : 'Next'}
              disabled={held.data === undefined}
              onPress={() => setStep(step + 1)}
            />
          </StepButtons>
        )
      }
    >
      {steps.map(({ panel }) => panel)}
    </StepsScreen>
  );
}
