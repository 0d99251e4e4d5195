/*
 * Lets the scheduler choose what kind of assignment a shift has and then the place or unit itself.
 * The kind decides which texts, icon and picker mode the row below the control uses, and the
 * picker's answer goes back into the form through change. What was chosen under one kind is
 * remembered while another is shown, for as long as the component stays mounted. Without an event
 * there is no row to pick from, since the picker needs the event's id.
 */
import { useRef } from 'react';

import type { IconName } from '@/components/basics/Icon';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { usePicker } from '@/components/editors/usePicker';
import { EditableRow } from '@/components/fields/EditableRow';
import { SegmentedControl } from '@/components/fields/SegmentedControl';
import { assignmentPicker, type AssignmentResult } from '@/components/scheduling/placePickers';

import { ChosenRow } from './ChosenRow';
import { withAssignment, type Assignment, type AssignmentKind } from './shiftForm';
import type { ShiftFieldsProps } from './ShiftFields';

/**
 * LABELS follows the same order. 'facility' has to stay first, because an event without units
 * shows just the first entry of both lists.
 */
const KINDS = ['facility', 'field', 'operations'] as const;
const LABELS = ['Facility', 'Field', 'Operations'];

interface PlaceLooks {
  /**
   * The picker's own word for the kind, which isn't always the same: 'field' opens it in the mode
   * 'unit'.
   */
  mode: AssignmentResult['mode'];
  icon: IconName;
  label: string;
  placeholder: string;
  nameless: string;
}

const PLACES: Record<Exclude<AssignmentKind, ''>, PlaceLooks> = {
  facility: {
    mode: 'facility',
    icon: 'medkit-outline',
    label: 'Medical Facility',
    placeholder: 'Pick a tent for this shift...',
    nameless: '(unnamed facility)',
  },
  field: {
    mode: 'unit',
    icon: 'car-outline',
    label: 'Unit',
    placeholder: 'Pick a unit for this shift...',
    nameless: '(unnamed unit)',
  },
  operations: {
    mode: 'operations',
    icon: 'briefcase-outline',
    label: 'Operations Unit',
    placeholder: 'Pick an ops unit (supervisor, logistics, RIDARU)...',
    nameless: '(unnamed unit)',
  },
};

interface AssignmentFieldsProps extends ShiftFieldsProps {
  /** Whether the event works with units. */
  hasUnits: boolean | undefined;
  /** The assignment that is stored, without the changes in this form. */
  stored?: Assignment;
}

/** Units in the field and operations units are chosen from the same list. */
const sortOf = (kind: AssignmentKind) => (kind === 'operations' ? 'field' : kind);

/** Where the shift is worked: in a tent, with a unit in the field or with one of operations. */
export function AssignmentFields({ values, change, hasUnits, stored }: AssignmentFieldsProps) {
  const { kind } = values.assignment;
  const pick = usePicker(assignmentPicker, 'assignmentSelection', (answer) => change(withAssignment(answer)));
  /** What was chosen for each kind, to be restored when the scheduler switches back to it. */
  const picked = useRef<Partial<Record<AssignmentKind, Assignment>>>(stored ? { [stored.kind]: stored } : {});
  // The current choice is put away before the other is read. From field with unit A to operations,
  // both use the key 'field', so A is read straight back and stays chosen. From facility to field,
  // with no unit chosen before, nothing is found and just the kind is set, so the row shows its
  // placeholder.
  function choose(chosen: AssignmentKind) {
    picked.current[sortOf(kind)] = values.assignment;
    change({ assignment: { ...picked.current[sortOf(chosen)], kind: chosen } });
  }
  // A shift that already has a unit keeps all three options even if hasUnits is false or not yet
  // known. Otherwise its own kind would be missing from the control.
  const count = hasUnits || kind === 'field' || kind === 'operations' ? KINDS.length : 1;
  return (
    <Column gap="sm">
      <SegmentedControl
        label="Assignment"
        options={KINDS.slice(0, count)}
        displayLabels={LABELS.slice(0, count)}
        value={kind}
        onChange={(chosen) => choose(chosen as AssignmentKind)}
      />
      {!values.event ? (
        <Text size="note" color="textQuiet">
          Pick an event first to enable assignment.
        </Text>
      ) : (
        kind && <PlaceRow {...values.assignment} eventId={values.event.id} looks={PLACES[kind]} pick={pick} />
      )}
    </Column>
  );
}

interface PlaceRowProps extends Pick<Assignment, 'id' | 'label'> {
  eventId: string;
  looks: PlaceLooks;
  pick: ReturnType<typeof usePicker<'AssignmentPicker', AssignmentResult>>;
}

function PlaceRow({ id, label, eventId, looks, pick }: PlaceRowProps) {
  const { mode, icon, placeholder, nameless } = looks;
  const open = () => pick({ mode, eventId, selectedId: id });
  // The id decides whether something is chosen, not the label. A place with an id and an empty
  // label is shown as nameless.
  return id ? (
    <ChosenRow
      icon={icon}
      title={label || nameless}
      actionIcon="pencil"
      actionLabel="Change the assignment"
      onAction={open}
    />
  ) : (
    <EditableRow icon={icon} label={looks.label} placeholder={placeholder} onPress={open} />
  );
}
