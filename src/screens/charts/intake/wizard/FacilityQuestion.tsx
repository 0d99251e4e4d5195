/*
 * Links the chart to one of the event's facilities, either by preselection or by the user's
 * choice. The hook loads the list and attempts the preselection; the question shows the linked
 * facility, or the list when there is no link. A parent calls the hook and hands its result to the
 * question, so both work on the same list. The link itself lives in the intake data as an id and a
 * name.
 */
import { useEffect, useEffectEvent, useRef } from 'react';

import { eventFacilities, type MedicalFacility } from '@/api/facilities';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { Columns } from '@/components/screen/Columns';
import { NotLoaded } from '@/components/states/NotLoaded';
import { Question } from '@/components/steps/StepPanel';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { tint } from '@/theme/tint';
import { colors, spacing } from '@/theme/tokens';

import { resolveFacilityPreselect } from './facilityPreselect';
import type { StepProps } from './steps';

/** The event's tents. The one of the user's shift is preselected. */
export function useFacilities(
  eventId: string,
  { linkedFacilityId }: StepProps['data'],
  onUpdate: StepProps['onUpdate'],
): Loaded<MedicalFacility[]> {
  const { activeShift } = useShift();
  const facilities = useLoaded(eventId ? eventFacilities(eventId) : null);
  // Makes the preselection a single attempt for as long as the component is mounted. The effect
  // also runs when the link changes, so without this flag a facility that the user has just
  // unlinked could be linked again at once.
  const alreadyAttempted = useRef(false);
  const assignedFacilityId = activeShift?.facilityId;

  // An effect event, so that it sees the current link and `onUpdate` while the effect runs only
  // for the three values it lists.
  const preselect = useEffectEvent(() => {
    const decision = resolveFacilityPreselect({
      alreadyAttempted: alreadyAttempted.current,
      facilities: facilities.data ?? [],
      currentFacilityId: linkedFacilityId,
      assignedFacilityId,
    });
    // A 'wait' leaves the attempt open for the next change of the list, the shift's facility or
    // the link. Any other decision ends it, even when no facility gets linked.
    if (decision.kind !== 'wait') alreadyAttempted.current = true;
    if (decision.kind === 'apply') link(decision.facility, onUpdate);
  });
  useEffect(() => preselect(), [facilities.data, assignedFacilityId, linkedFacilityId]);
  // Without an event, the empty list makes the question say that no facilities were found; missing
  // data would show the loading placeholder instead.
  return eventId ? facilities : { ...facilities, data: [] };
}

/**
 * Shared by the preselection and the user's choice, so both write the id and its name in one
 * change.
 */
function link({ id, facilityName }: MedicalFacility, onUpdate: StepProps['onUpdate']) {
  onUpdate({ linkedFacilityId: id, linkedFacilityName: facilityName });
}

interface FacilityQuestionProps extends StepProps {
  /** The patient was met in the field. */
  isField: boolean;
  facilities: Loaded<MedicalFacility[]>;
}

/** Asks for the tent that the chart is linked to. */
export function FacilityQuestion({ data, onUpdate, isField, facilities }: FacilityQuestionProps) {
  // The id alone decides whether there is a link. If its name is empty, the card still appears,
  // under a general title.
  if (data.linkedFacilityId) {
    return (
      <LinkedFacility
        name={data.linkedFacilityName || 'Medical Facility'}
        caption={isField ? 'Your assigned facility' : 'Receiving facility'}
        onUnlink={() => onUpdate({ linkedFacilityId: '', linkedFacilityName: '' })}
      />
    );
  }
  return (
    <Question
      label={isField ? 'Select your medical facility' : 'Confirm medical facility'}
      help={
        isField ? "You're not assigned to a field unit. Select which facility you're staffing." : undefined
      }
    >
      <Choice facilities={facilities} onChoose={(facility) => link(facility, onUpdate)} />
    </Question>
  );
}

interface ChoiceProps {
  facilities: Loaded<MedicalFacility[]>;
  onChoose: (facility: MedicalFacility) => void;
}

/**
 * No card is marked as chosen: a choice sets the linked id, and the list then gives way to the
 * linked facility.
 */
function Choice({ facilities, onChoose }: ChoiceProps) {
  const { data } = facilities;
  // Missing data and an empty list are different cases: the first passes the load state on to
  // `NotLoaded`, the second is a finished answer with nothing to choose from.
  if (!data)
    return <NotLoaded {...facilities} placeholder={<Spinner label="Loading" color={colors.hvRed} />} />;
  if (data.length === 0) return <Text color="textSecondary">No facilities found for this event.</Text>;
  return (
    <Columns width="text" most={2} gapY={spacing.sm}>
      {data.map((facility) => (
        <ChoiceCard
          key={facility.id}
          icon="business-outline"
          title={facility.facilityName}
          hint={<Hint text={facility.level || facility.type} />}
          isChosen={false}
          onPress={() => onChoose(facility)}
        />
      ))}
    </Columns>
  );
}

/**
 * The level is preferred, and the type stands in when the level is empty. If both are empty, the
 * result is `false`, which React doesn't draw.
 */
const Hint = ({ text }: { text: string }) =>
  text !== '' && (
    <Text size="note" color="textSecondary">
      {text}
    </Text>
  );

function LinkedFacility({
  name,
  caption,
  onUnlink,
}: {
  name: string;
  caption: string;
  /**
   * The pencil doesn't open a picker. It empties the link, which brings the list of facilities
   * back in place of this card.
   */
  onUnlink: () => void;
}) {
  return (
    <Row
      gap="md"
      radius="md"
      background={tint(colors.hvRed, '10')}
      border={colors.hvRed}
      style={{ minHeight: 60, paddingLeft: 16, paddingRight: 4, paddingVertical: 8 }}
    >
      <Icon name="business" size={24} color={colors.hvRed} />
      <Column fill gap={2}>
        <Text size="action" weight="semiBold">
          {name}
        </Text>
        <Text size="note" color="textSecondary">
          {caption}
        </Text>
      </Column>
      <IconButton icon="pencil" label="Choose another facility" onPress={onUnlink} />
    </Row>
  );
}
