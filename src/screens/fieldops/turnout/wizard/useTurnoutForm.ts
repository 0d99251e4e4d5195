/*
 * Holds the state of the turnout wizard and saves it. What the user enters is kept apart from the
 * loaded record: `values` lays the entries over the record for display, while `changesOf` compares
 * the two to get what is sent. A save is followed by a count of the unit's crew without equipment,
 * and `leadOn` uses it to leave or to offer the next person. `useSave` also gets the whole entry,
 * so that a draft brings back person, fields and witness together.
 */
import { useState } from 'react';

import { eventCrews, type UnitTour } from '@/api/turnout/crews';
import { changesOf, formOf, reviewOf, type TurnoutFormData } from '@/api/turnout/equipment';
import { equippedOf, tourOf } from '@/api/turnout/roster';
import {
  fetchEventTurnouts,
  lookAgainAtTurnouts,
  providerTurnout,
  saveTurnout,
} from '@/api/turnout/turnouts';
import { useSave } from '@/components/forms/useSave';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { LegacyUserId } from '@/lib/ids';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';

import type { FieldOpsRoutes } from '../../routes';
import { signedNow, stillThere, type Witness } from '../WitnessFields';

/** Whom the equipment is for. */
export interface TurnoutCrewMember {
  id: LegacyUserId;
  fullName: string;
  role?: string;
  unitIdSearchable?: string;
}

interface Entry {
  person: TurnoutCrewMember | null;
  /** Only what the user has entered. The rest is what the person has, also if a colleague changes that meanwhile. */
  entered: Partial<TurnoutFormData>;
  witness: Witness | null;
}

interface Options extends Pick<ScreenProps<FieldOpsRoutes, 'CrewTurnoutWizard'>, 'navigation'> {
  params: FieldOpsRoutes['CrewTurnoutWizard'];
  /** Called to equip the next member of the crew. */
  onNextPerson: () => void;
  onStep: (step: number) => void;
}

export function useTurnoutForm({ params, navigation, onNextPerson, onStep }: Options) {
  const { eventId, tour: tourId } = params;
  const [entry, setEntry] = useState<Entry>({ person: params.person ?? null, entered: {}, witness: null });
  const { person, entered, witness } = entry;
  const held = useLoaded(person && providerTurnout(eventId, person.id));
  const crews = useLoaded(tourId ? eventCrews(eventId) : null);

  const tour = tourId ? crews.data && tourOf(crews.data.tours, tourId) : undefined;

  const changes = changesOf(entered, held.data);
  const givesKit = changes.narcoticsKit === true;
  const hasChanges = Object.keys(changes).length > 0;
  // Lays the changes over an empty form, not over the returned record. A returned record with
  // nothing entered gives an empty review and so true; the first entry that the review lists turns
  // it false.
  const isNothingOut =
    held.data?.status === 'returned' && reviewOf({ ...formOf(null), ...changes }, null).length === 0;

  const form = useSave(
    async (requestId) => {
      // Undefined means not loaded, and without the record the changes can't be told, so nothing
      // is sent. Null passes: the person has no record yet.
      if (!person || held.data === undefined) return false;
      const signed = givesKit ? signedNow(witness) : undefined;
      try {
        await saveTurnout(person.id, changes, { requestId, eventId, witness: signed });
      } catch (error) {
        lookAgainAtTurnouts();
        // Passed on, because a swallowed error would look like a finished save to `useSave`.
        throw error;
      }
      return whoIsLeft(eventId, tour);
    },
    {
      entry: [
        entry,
        (draft) => {
          // A draft without entered fields is ignored, so a person who was chosen but given
          // nothing is not brought back.
          if (Object.keys(draft.entered).length === 0) return;
          setEntry({ ...draft, witness: stillThere(draft.witness) });
          // Step 1 is the radio step when the crew list comes first. With a person in the params,
          // the radio step is step 0 and needs no move.
          if (!params.person) onStep(1);
        },
        (first) => {
          setEntry(first);
          onStep(0);
        },
      ],
      hasChanges,
      draftKey: ['turnout', eventId, params.person?.id ?? tourId].join(':'),
      isNew: true,
      failureTitle: 'Save Failed',
      failureMessage: 'An unexpected error occurred.',
      then: (left) => leadOn(left, navigation.goBack, onNextPerson),
    },
  );

  /** Chooses the person to equip. What was entered for somebody else is thrown away, after a question. */
  function choose(chosen: TurnoutCrewMember, then: () => void) {
    // Choosing the same person again keeps the entries. For another one, “Keep editing” goes on
    // with the person chosen before, and “Discard” starts with empty entries.
    const isSame = chosen.id === person?.id;
    const start = () => {
      if (!isSame) setEntry({ person: chosen, entered: {}, witness: null });
      then();
    };
    if (isSame || !hasChanges) return start();
    showAlert('Discard changes?', `What you have entered for ${person?.fullName} is not saved yet.`, [
      { text: 'Keep editing', style: 'cancel', onPress: then },
      { text: 'Discard', style: 'destructive', onPress: start },
    ]);
  }

  return {
    person,
    held,
    /** What the person will have. */
    values: { ...formOf(held.data), ...entered },
    witness,
    /** Whether a narcotics kit goes out now, which needs a witness. */
    givesKit,
    /** Whether everything is back and nothing goes out again. */
    isNothingOut,
    // Builds on the state before it, so two calls in one press, such as fields and then witness,
    // don't overwrite each other.
    update: (fields: Partial<TurnoutFormData>) =>
      setEntry((before) => ({ ...before, entered: { ...before.entered, ...fields } })),
    setWitness: (next: Witness | null) => setEntry((before) => ({ ...before, witness: next })),
    choose,
    save: form.save,
    isSending: form.isSending,
  };
}

interface CrewLeft {
  count: number;
  unit: string;
}

/**
 * How many of the unit's crew still need equipment. Null without a unit, or if the count fails: the turnout is saved in any
 * case.
 */
async function whoIsLeft(eventId: string, tour: UnitTour | undefined): Promise<CrewLeft | null> {
  if (!tour) return null;
  try {
    const equipped = equippedOf(await fetchEventTurnouts(eventId));
    const left = tour.crew.filter(({ providerId }) => !equipped.has(providerId));
    return { count: left.length, unit: tour.unitIdSearchable };
  } catch {
    return null;
  }
}

function leadOn(left: CrewLeft | null, leave: () => void, goOn: () => void): void {
  const title = 'Equipment Issued';
  // Covers both null, where the count is unknown, and 0, where all are equipped. The two get
  // different messages.
  if (!left?.count) {
    leave();
    showAlert(title, left ? 'All crew on this unit are now equipped.' : 'Turnout record saved.');
    return;
  }
  const rest = left.count > 1 ? 'crew members' : 'crew member';
  const need = left.count > 1 ? 'need' : 'needs';
  showAlert(title, `Turnout saved. ${left.count} more ${rest} on ${left.unit} still ${need} equipment.`, [
    { text: 'Done', style: 'cancel', onPress: leave },
    { text: 'Continue', onPress: goOn },
  ]);
}
