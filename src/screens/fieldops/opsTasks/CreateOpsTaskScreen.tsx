import { useState } from 'react';

import type { OpsStaffMember } from '@/api/opsTasks/tasks';
import {
  areDetailsComplete,
  TASK_TYPE_KEYS,
  TASK_TYPES,
  titleFor,
  type TaskTypeKey,
} from '@/api/opsTasks/vocabulary';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconDisc } from '@/components/basics/IconDisc';
import { Section } from '@/components/basics/SectionTitle';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { WholeWords } from '@/components/basics/WholeWords';
import { DayRow, TimeRow } from '@/components/editors/PickedRows';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { DropdownField } from '@/components/fields/DropdownField';
import { useSave } from '@/components/forms/useSave';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { Columns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ErrorState } from '@/components/states/ErrorState';
import { useOpsStaff, useOpsTasks } from '@/contexts/fieldops/OpsTaskProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateShort } from '@/lib/time/time24';
import { serverNow } from '@/services/serverClock';
import { radii, spacing } from '@/theme/tokens';

import type { FieldOpsRoutes } from '../routes';
import { forErrands } from './access';

interface Draft {
  type?: TaskTypeKey;
  /** Includes the details of types that were chosen before, in case the user goes back to them. */
  details: Record<string, string>;
  title: string;
  notes: string;
  hasDeadline: boolean;
  deadline: string;
  isForSomebody: boolean;
  assignee?: string;
}

/** Adds an ops task to the event whose queue is open. */
export const CreateOpsTaskScreen = forErrands(NewTaskForm);

function NewTaskForm({ navigation }: ScreenProps<FieldOpsRoutes, 'CreateOpsTask'>) {
  const { eventId, eventName, createTask } = useOpsTasks();
  const [draft, setDraft] = useState(emptyDraft);
  const change = (changes: Partial<Draft>) => setDraft((held) => ({ ...held, ...changes }));
  const { type, title, notes } = draft;
  const details = type ? detailsOf(type, draft.details) : {};
  const { save, isSending } = useSave(
    async (id) => {
      if (!type || !eventId) return false;
      return createTask(
        {
          event_id: eventId,
          task_type: type,
          title: title.trim() || titleFor(type, details),
          details,
          deadline: draft.hasDeadline ? draft.deadline : null,
          assigned_to: (draft.isForSomebody && draft.assignee) || null,
          notes: notes.trim() || null,
        },
        id,
      );
    },
    {
      entry: [draft, setDraft],
      draftKey: eventId && `ops task of ${eventId}`,
      isNew: true,
      failureTitle: 'Error',
      failureMessage: 'Failed to create task',
      then: navigation.goBack,
    },
  );

  return (
    <Screen
      header={<ScreenHeader title="New Ops Task" subtitle={eventName} onClose={navigation.goBack} />}
      footer={
        type && (
          <Button
            icon="add-circle"
            label="Create Task"
            busy={isSending}
            missing={whatIsMissing(draft, details, eventId)}
            onPress={() => void save()}
          />
        )
      }
    >
      <Section title="Task Type">
        <TaskTypeSelector selected={type} onSelect={(chosen) => change({ type: chosen })} />
      </Section>
      {type && (
        <>
          <Section title="Details">
            <TaskFormFields
              taskType={type}
              values={draft.details}
              onEdited={(key, value) =>
                setDraft((held) => ({ ...held, details: { ...held.details, [key]: value } }))
              }
            />
            <TextEditorRow
              label="Title (auto-generated if blank)"
              icon="text-outline"
              title="Task Title"
              placeholder={titleFor(type, details)}
              editorPlaceholder={titleFor(type, details)}
              fieldKey="title"
              value={title}
              onEdited={(text) => change({ title: text })}
            />
            <TextEditorRow
              label="Notes (optional)"
              icon="document-text-outline"
              title="Notes"
              placeholder="Additional notes..."
              editorPlaceholder="Additional notes..."
              multiline
              fieldKey="notes"
              value={notes}
              onEdited={(text) => change({ notes: text })}
            />
          </Section>
          <DeadlineFields draft={draft} onChange={change} />
          <AssigneeFields draft={draft} onChange={change} />
        </>
      )}
    </Screen>
  );
}

function whatIsMissing(draft: Draft, details: Record<string, string>, eventId: string | undefined) {
  if (!eventId) return 'Choose an event in the queue first.';
  if (!draft.type || !areDetailsComplete(draft.type, details)) return 'Some details are still missing.';
  if (draft.hasDeadline && isOver(draft.deadline)) return 'The deadline has already passed.';
  return draft.isForSomebody && !draft.assignee && 'Choose who gets it, or let anyone claim it.';
}

/** What was typed for another type of task isn't sent. */
function detailsOf(type: TaskTypeKey, details: Record<string, string>): Record<string, string> {
  return Object.fromEntries(
    TASK_TYPES[type].fields.flatMap(({ key }) => (details[key] ? [[key, details[key]]] : [])),
  );
}

function emptyDraft(): Draft {
  return {
    details: {},
    title: '',
    notes: '',
    hasDeadline: false,
    deadline: nextFullHour(),
    isForSomebody: false,
  };
}

function nextFullHour(): string {
  const hour = new Date(serverNow());
  hour.setHours(hour.getHours() + 1, 0, 0, 0);
  return hour.toISOString();
}

const isOver = (deadline: string) => Date.parse(deadline) < Date.parse(serverNow());

interface TaskTypeSelectorProps {
  selected: TaskTypeKey | undefined;
  onSelect: (type: TaskTypeKey) => void;
}

function TaskTypeSelector({ selected, onSelect }: TaskTypeSelectorProps) {
  return (
    <Column role="radiogroup" aria-label="Task Type">
      <Columns width="text" least={96} most={TASK_TYPE_KEYS.length}>
        {TASK_TYPE_KEYS.map((key) => {
          const { label, icon, color } = TASK_TYPES[key];
          return (
            <TouchableChoice
              key={key}
              accessibilityRole="radio"
              isChosen={key === selected}
              look="tinted"
              color={color}
              background="surface"
              border="cardBorder"
              onPress={() => onSelect(key)}
              style={{ flexGrow: 1, padding: spacing.sm, borderRadius: radii.md }}
            >
              <Column gap="xs" center>
                <IconDisc icon={icon} size={44} color={color} />
                <WholeWords
                  size="note"
                  align="center"
                  weight={key === selected ? 'bold' : 'medium'}
                  style={{ alignSelf: 'stretch' }}
                >
                  {label}
                </WholeWords>
              </Column>
            </TouchableChoice>
          );
        })}
      </Columns>
    </Column>
  );
}

interface TaskFormFieldsProps {
  taskType: TaskTypeKey;
  values: Record<string, string>;
  onEdited: (key: string, value: string) => void;
}

function TaskFormFields({ taskType, values, onEdited }: TaskFormFieldsProps) {
  return TASK_TYPES[taskType].fields.map(({ key, label, placeholder, icon, hasSeveralLines }) => (
    <TextEditorRow
      key={`${taskType} ${key}`}
      label={label}
      icon={icon}
      placeholder={placeholder}
      editorPlaceholder={placeholder}
      multiline={hasSeveralLines}
      fieldKey={`taskField_${key}`}
      value={values[key] ?? ''}
      onEdited={(value) => onEdited(key, value)}
    />
  ));
}

interface DraftFieldsProps {
  draft: Draft;
  onChange: (changes: Partial<Draft>) => void;
}

function DeadlineFields({ draft, onChange }: DraftFieldsProps) {
  const deadline = new Date(draft.deadline);
  const picker = {
    at: deadline,
    title: 'Deadline',
    onPick: (date: Date) => onChange({ deadline: date.toISOString() }),
  };
  return (
    <Column gap="sm">
      <SwitchRow
        icon="time-outline"
        title="Set Deadline"
        value={draft.hasDeadline}
        onValueChange={(hasDeadline) =>
          // The proposed deadline may have passed since, as in yesterday's draft.
          onChange({ hasDeadline, ...(isOver(draft.deadline) && { deadline: nextFullHour() }) })
        }
      />
      {draft.hasDeadline && (
        <Row gap="sm" align="stretch">
          <Column fill>
            <DayRow label="Date" value={formatDateShort(deadline)} {...picker} />
          </Column>
          <Column fill>
            <TimeRow label="Time" minuteStep={1} {...picker} />
          </Column>
        </Row>
      )}
    </Column>
  );
}

function AssigneeFields({ draft, onChange }: DraftFieldsProps) {
  const { data: people, failed, refresh, isRefreshing } = useOpsStaff();
  return (
    <Column gap="sm">
      <SwitchRow
        icon="person-outline"
        title="Assign to Someone"
        subtitle={draft.isForSomebody ? undefined : 'Anyone can claim this task'}
        value={draft.isForSomebody}
        onValueChange={(isForSomebody) => onChange({ isForSomebody, assignee: undefined })}
      />
      {draft.isForSomebody &&
        (failed ? (
          <ErrorState onRetry={refresh} retrying={isRefreshing} />
        ) : (
          <DropdownField
            label="Assignee"
            placeholder={people?.length === 0 ? 'No ops staff available' : 'Select person...'}
            options={(people ?? []).map(toOption)}
            value={draft.assignee}
            onValueChange={(assignee) => onChange({ assignee })}
          />
        ))}
    </Column>
  );
}

const toOption = ({ id, display_name }: OpsStaffMember) => ({ value: id, label: display_name });
