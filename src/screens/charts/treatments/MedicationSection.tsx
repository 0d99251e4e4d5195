/*
 * Edits the medicine, dose and route of a treatment entry, and links a dose given by IV to the
 * access it went through. The entry belongs to the parent: everything here is written with
 * `change` as a set of fields, and only the open sheet and a few hints are local state. Choosing a
 * medicine can go on to set its route, and the route IV goes on to the choice of a site. If no
 * access is documented yet, a second form can be opened for it, and the site sheet appears on
 * return.
 */
import { StackActions, useIsFocused, useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { getMedicationByName, type Medication } from '@/api/charts/medications';
import { doseFor, doseUnits, isUnusualDose, MEDICATION_ROUTES, presetDoses } from '@/api/charts/rules/doses';
import { timeOfNewCare } from '@/api/charts/rules/momentOfCare';
import type { Treatment } from '@/api/charts/treatments';
import { Column } from '@/components/basics/Box';
import { useMedications } from '@/components/charts/MedAutocomplete';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { useChart } from '@/contexts/charts/ChartProvider';
import { askFirst } from '@/services/ask';
import { serverTime } from '@/services/serverClock';
import { colors, spacing } from '@/theme/tokens';
import { Remark } from '@/components/states/Remark';

import { useMomentOf } from '../entry/useMomentOf';
import { ChoiceRow, ChoiceSheet } from './ChoiceSheet';
import { MedicationSearch } from './MedicationSearch';
import { IV_INSERTED, withIvLink } from './treatmentEntry';
import { dosagePicker } from './dosagePicker';
import type { TypeFieldsProps } from './TypeFields';

/** Which medicine, how much of it, and how it was given. */
export function MedicationSection({ entry, change, errorOf }: TypeFieldsProps) {
  const { medName, medDose, medDoseUnit, medRoute, notes } = entry;
  const record = useChart();
  const momentOf = useMomentOf();
  const accesses = record.treatments.filter(({ treatmentType }) => treatmentType === IV_INSERTED);
  // A single value, so the search and the two sheets can't be opened together through it.
  const [open, setOpen] = useState<'search' | 'route' | 'site' | null>(null);
  // Stays true once set; the hint goes away because it also needs an empty dose.
  const [isDoseAskedAgain, askForDoseAgain] = useState(false);
  const onTheWay = useAccessOnTheWay(accesses.length);
  useMedications();
  const medication = getMedicationByName(medName, 'als');
  const routes = routesOf(medication);
  const openDosage = useDosagePicker(entry, medication, change);

  // Forgetting is part of closing: the site sheet also shows while `onTheWay.isThere` holds, so
  // resetting `open` alone would leave it up.
  function close() {
    setOpen(null);
    onTheWay.forget();
  }

  // A route that doesn't begin with "IV", the empty one included, takes the link to an access out
  // of the notes. Only the exact route "IV" goes on to ask for the site. Closing comes first, as
  // it would otherwise undo the opening of the site sheet.
  function applyRoute(route: string) {
    close();
    const isByIv = route.startsWith('IV');
    change({ medRoute: route, ...(!isByIv && { notes: withIvLink(notes, accesses, null) }) });
    if (route !== 'IV') return;
    if (accesses.length > 0) return setOpen('site');
    askFirst(
      'IV Access Required',
      'No IV access documented for this patient. Would you like to document IV access first?',
      { yes: 'Document IV Access', no: 'Skip', then: onTheWay.document },
    );
  }

  // The dose is asked for again if `doseFor` gives another one than was entered. A medicine with a
  // single route gets it at once, along with the question about the IV site. With several, a route
  // that the new medicine doesn't have is cleared, and one that it has is kept.
  function choose(chosen: Medication) {
    close();
    const dose = doseFor(chosen, entry);
    change({ medName: chosen.name, ...dose });
    if (dose.medDose !== medDose) askForDoseAgain(true);
    const given = routesOf(chosen);
    if (given.length === 1) applyRoute(given[0]!);
    else if (medRoute && !given.includes(medRoute)) applyRoute('');
  }

  // An entry at 10:00 linked to an IV placed at 10:05 gets a new time, but only if the user hasn't
  // given the time; a given time is left as it is. A time that can't be parsed compares as false
  // and changes nothing.
  function linkAccess(access: Treatment) {
    close();
    // Nothing is given through an IV before that is placed.
    const isEarlier = !entry.isTimeGiven && Date.parse(entry.performedAt) < Date.parse(access.performedAt);
    change({
      notes: withIvLink(notes, accesses, access),
      ...(isEarlier && { performedAt: timeOfNewCare(record, serverTime()) }),
    });
  }

  // The range is in the medicine's own unit, so a dose in another unit isn't judged. If no
  // medicine is found, the units can't be equal, which is why `medication!` holds below.
  const isUnusual =
    medDoseUnit === medication?.doseUnit && isUnusualDose(medDose, medication?.doseRange, medRoute);
  const doseWarning = isUnusual
    ? `Typical dose: ${medication!.doseRange} — confirm?`
    : isDoseAskedAgain && medDose === '' && `Enter the dose of ${medName} again`;
  return (
    <Column gap="sm">
      <EditableRow
        label="Medication"
        icon="medical-outline"
        placeholder="Tap to search medications..."
        value={medName}
        onPress={() => setOpen('search')}
        {...errorOf('medName')}
      />
      <EditableRow
        label="Dose"
        icon="flask-outline"
        placeholder="Tap to select dose..."
        value={medDose && `${medDose} ${medDoseUnit}`.trim()}
        onPress={openDosage}
      />
      {doseWarning && (
        <Remark isStrong aria-live="polite" icon="warning" color="alert" style={{ marginBottom: spacing.sm }}>
          {doseWarning}
        </Remark>
      )}
      <EditableRow
        label="Route"
        icon="swap-horizontal-outline"
        placeholder="Tap to select route..."
        value={medRoute}
        onPress={() => (routes.length === 1 ? applyRoute(routes[0]!) : setOpen('route'))}
      />

      <MedicationSearch visible={open === 'search'} onChoose={choose} onClose={close} />
      <ChoiceSheet title="Select Route" visible={open === 'route'} onClose={close}>
        {routes.map((route) => (
          <ChoiceRow
            key={route}
            label={route}
            isChosen={route === medRoute}
            color={route === medRoute ? colors.hvBlue : undefined}
            onPress={() => applyRoute(route)}
          />
        ))}
      </ChoiceSheet>
      <ChoiceSheet title="Select IV Site" visible={open === 'site' || onTheWay.isThere} onClose={close}>
        {accesses.map((access) => (
          <ChoiceRow
            key={access.id}
            icon="git-branch-outline"
            label={access.ivSite ?? 'Unknown site'}
            hint={`${access.ivGauge ?? ''} — ${momentOf(access.performedAt)}`.trim()}
            onPress={() => linkAccess(access)}
          />
        ))}
        <ChoiceRow
          icon="add"
          label="Document New IV Access"
          color={colors.hvRed}
          onPress={() => {
            // Must come before `document`: closing forgets the count that `document` stores, and
            // the new IV would go unnoticed.
            close();
            onTheWay.document();
          }}
        />
      </ChoiceSheet>
    </Column>
  );
}

/**
 * An unknown medicine, or one with no routes listed, offers the general list.
 */
const routesOf = (medication: Medication | undefined) =>
  medication?.routes.length ? medication.routes : MEDICATION_ROUTES;

/** Asks for the dose in the medicine's unit, unless the entered dose has a unit that isn't used for it. */
function useDosagePicker(
  { medDose, medDoseUnit }: TypeFieldsProps['entry'],
  medication: Medication | undefined,
  change: TypeFieldsProps['change'],
): () => void {
  // The first unit is the one the picker opens with, and the others can be switched to there. An
  // entered unit outside this list is kept instead, without presets, since those are in the
  // medicine's unit.
  const [usualUnit, ...others] = doseUnits(medication?.doseUnit ?? '');
  const isForeign = medDose !== '' && medDoseUnit !== '' && ![usualUnit, ...others].includes(medDoseUnit);
  const unit = isForeign ? medDoseUnit : usualUnit!;
  const pick = usePicker(dosagePicker, 'medDose', (result) => {
    // A dose in another unit than the picker was given names its own.
    const [dose = '', otherUnit] = result.split(' ');
    // "0.5 mg" gives 0.5 and "mg"; "50" has no second part and takes `unit`.
    change({ medDose: dose, medDoseUnit: otherUnit ?? unit });
  });
  return () =>
    pick({
      title: medication ? `${medication.name} Dose` : 'Select Dose',
      currentDose: others.includes(medDoseUnit) ? `${medDose} ${medDoseUnit}` : medDose,
      unit,
      presets: JSON.stringify(medication && !isForeign ? presetDoses(medication) : []),
    });
}

/** Opens a form for a new IV over this form, and tells when the IV has been documented. */
function useAccessOnTheWay(count: number) {
  // The count of accesses is noted when the form opens, and a higher one later means that an IV
  // was added: 1 before and 2 now. Focus is required because this form stays mounted under the new
  // one, and the sheet would otherwise open while that is still in front. Returning without a new
  // IV leaves the count equal and the sheet shut.
  const { dispatch } = useNavigation();
  const { chart } = useChart();
  const isFocused = useIsFocused();
  const [countBefore, setCountBefore] = useState<number | null>(null);
  return {
    isThere: isFocused && countBefore !== null && count > countBefore,
    forget: () => setCountBefore(null),
    document() {
      if (!chart) return;
      setCountBefore(count);
      // Pushed, since that stacks a new screen even if one with this name is already open.
      dispatch(StackActions.push('AddTreatment', { chartId: chart.id, preselectedType: IV_INSERTED }));
    },
  };
}
