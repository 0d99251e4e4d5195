/*
 * Lists an event's facilities or units and hands the chosen one back to the opener. The mode
 * selects which of the two is loaded, the wording and the form for adding a place. A tap, clearing
 * and a finished form all end in choose, which answers assignmentPicker under the opener's
 * fieldKey and leads back. A newly added place is therefore chosen without another tap.
 */
import { fieldUnits } from '@/api/dispatch/units';
import { eventFacilities } from '@/api/facilities';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { answer, usePicker } from '@/components/editors/usePicker';
import { ChoiceList } from '@/components/lists/ChoiceList';
import {
  assignmentPicker,
  facilityForm,
  unitForm,
  type AssignmentResult,
} from '@/components/scheduling/placePickers';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';
import { colors } from '@/theme/tokens';

import type { SchedulingRoutes } from '../routes';

/**
 * Looked up by mode, so a new mode needs an entry here. The modes unit and operations load the
 * same units and differ in wording and in the mode handed back.
 */
const TEXTS = {
  facility: {
    title: 'Select Facility',
    add: 'Add a new facility',
    empty: 'No medical facilities set up for this event yet.',
  },
  unit: {
    title: 'Select Unit',
    add: 'Add a new unit',
    empty: 'No units set up for this event yet.',
  },
  operations: {
    title: 'Select Operations Unit',
    add: 'Add a new operations unit',
    empty: 'No operations units set up for this event yet.',
  },
};

/**
 * The shape that facilities and units are both reduced to, so the list and choose needn't know
 * which kind they handle.
 */
interface Place {
  id: string;
  label: string;
  subtitle?: string;
}

/** Chooses the tent or the unit in which a shift is worked. */
export function AssignmentPickerScreen({
  route,
  navigation,
}: ScreenProps<SchedulingRoutes, 'AssignmentPicker'>) {
  // Without a selectedId no entry is marked and the clear button is left out.
  const { mode, eventId, fieldKey, selectedId } = route.params;
  const texts = TEXTS[mode];
  const places = usePlaces(mode, eventId);
  // Tapping a tent gives, for example, { mode: 'facility', id: 'north', label: 'North Tent' }.
  // Clearing goes the same way with an empty id and label, so the opener receives an answer and
  // can tell it from a plain return.
  const choose = ({ id, label }: Place) =>
    answer(navigation, assignmentPicker, fieldKey, { mode, id, label });
  // Both pickers are set up in every mode, because hooks must run in the same order on each
  // render; the press decides which one opens. Their different keys keep the two answers apart.
  const addFacility = usePicker(facilityForm, 'newFacility', choose);
  const addUnit = usePicker(unitForm, 'newUnit', choose);

  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title={texts.title} onBack={navigation.goBack} />}
    >
      <ChoiceList
        {...places}
        columns={useColumns()}
        maxWidth={FRAME_WIDTHS.wide}
        failedTitle="Failed to load list."
        keyOf={({ id }) => id}
        choiceOf={({ label, subtitle }) => ({ title: label, hint: subtitle })}
        isChosen={({ id }) => id === selectedId}
        onChoose={choose}
        empty={
          <EmptyState icon={mode === 'facility' ? 'medkit-outline' : 'car-outline'} title={texts.empty} />
        }
        footer={
          selectedId ? (
            <Button
              kind="destructive"
              icon="close-circle-outline"
              label="Clear assignment"
              onPress={() => choose({ id: '', label: '' })}
            />
          ) : undefined
        }
      >
        <TouchableCard onPress={() => (mode === 'facility' ? addFacility : addUnit)({ eventId })}>
          <Row gap={12}>
            <Icon name="add-circle" color={colors.hvRed} />
            <Text fill weight="semiBold">
              {texts.add}
            </Text>
            <Icon name="chevron-forward" color="textQuiet" />
          </Row>
        </TouchableCard>
      </ChoiceList>
    </Screen>
  );
}

/**
 * Returns the loading state of the list in use, with its data mapped to places. While nothing is
 * loaded the data stays undefined, which is distinct from an empty list.
 */
function usePlaces(mode: AssignmentResult['mode'], eventId: string) {
  const isFacility = mode === 'facility';
  // Both hooks run on each render, and the list that the mode doesn't need gets null in place of a
  // query.
  const facilities = useLoaded(isFacility ? eventFacilities(eventId) : null);
  const units = useLoaded(isFacility ? null : fieldUnits(eventId));
  if (isFacility) {
    // A facility without a name is left out, as there would be nothing to show on its card.
    const named = facilities.data?.filter(({ facilityName }) => facilityName);
    return {
      ...facilities,
      data: named?.map(({ id, facilityName }): Place => ({ id, label: facilityName })),
    };
  }
  return {
    ...units,
    data: units.data?.map(({ id, unitIdSearchable, unitType }): Place => {
      // Unlike a facility, a unit without a name stays selectable. The substitute label is also
      // what choose hands back for it.
      return { id, label: unitIdSearchable || '(unnamed unit)', subtitle: unitType };
    }),
  };
}
