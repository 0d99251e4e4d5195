/*
 * Shows one form that either creates a task or edits an existing one, depending on whether the
 * route carries a task id. The starting values are a blank constant for a new task and the loaded
 * record for an existing one. The form hook holds the edits, and its save callback sends them to
 * the create or the update call. Deleting runs through the same form object once the user has
 * confirmed it. Saving and deleting both name the way back to the previous screen as their next
 * step.
 */
import { createTask, deleteTask, manualTask, updateTask, type TaskFields } from '@/api/home/tasks';
import { noonOf } from '@/api/home/taskGroups';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { DayRow } from '@/components/editors/PickedRows';
import { EditableRow } from '@/components/fields/EditableRow';
import { TextRow } from '@/components/forms/TextRow';
import { useForm } from '@/components/forms/useForm';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { DeletedMeanwhile } from '@/components/states/DeletedMeanwhile';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateShort } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';

import type { DashboardTools } from '../routes';

/**
 * Declared outside the component, so that every render hands the form the same object and not a
 * fresh set of blank values.
 */
const NEW: TaskFields = { title: '', notes: '', dueDate: null };

/** Writes a task down, or changes one. */
export function TaskEditorScreen({ route, navigation }: ScreenProps<DashboardTools, 'TaskEditor'>) {
  // The screen draws its own header further down, with Save in it.
  useHideSharedHeader();
  const taskId = route.params?.taskId;
  // The hook has to run on every render, so a new task passes null: it has no record to load.
  const loaded = useLoaded(taskId ? manualTask(taskId) : null);
  const { data } = loaded;
  // An existing task is passed on just as it was loaded, without falling back to the blank values,
  // so that one still on its way can't pass for an empty task.
  const task = taskId ? data : NEW;
  const form = useForm<TaskFields>(
    task,
    async (changes, values, id) => {
      // A title of nothing but spaces counts as missing, because it trims to ''. The check reads
      // the full values and not the changes, so an edit to the notes alone passes with the title
      // that is already there.
      if (!values.title.trim()) {
        showAlert('Add a title', 'A task needs a title.');
        return false;
      }
      // An update sends just the changed fields. A new task needs all its values, together with
      // the id that the form supplies.
      await (taskId ? updateTask(taskId, changes) : createTask(values, id));
    },
    {
      failureTitle: 'Could not save',
      then: navigation.goBack,
      draftKey: taskId ? `task ${taskId}` : 'new task',
      isNew: !taskId,
    },
  );

  function askToDelete() {
    askFirst('Delete task?', 'This removes the task.', {
      yes: 'Delete',
      isDestructive: true,
      // The id is certain to exist here, since the button that leads to this question is drawn
      // only when there is one.
      then: () =>
        form.finish(() => deleteTask(taskId!), {
          failureTitle: 'Could not delete',
          then: navigation.goBack,
        }),
    });
  }

  return (
    <Screen
      header={
        <ScreenHeader
          title={taskId ? 'Edit task' : 'New task'}
          onBack={navigation.goBack}
          rightLabel="Save"
          onRightPress={() => void form.save()}
          rightBusy={form.isSaving}
          rightDisabled={!form.values || (Boolean(taskId) && !form.canSave)}
        />
      }
      footer={form.isGone && <DeletedMeanwhile />}
    >
      {form.values ? (
        <Column gap="sm">
          <TextRow
            form={form}
            name="title"
            label="Title"
            placeholder="Tap to enter"
            icon="create-outline"
            editorPlaceholder="e.g. Restock the medical bags"
          />
          <DueDate value={form.values.dueDate} onChange={(dueDate) => form.set('dueDate', dueDate)} />
          <TextRow
            form={form}
            name="notes"
            label="Notes"
            placeholder="Tap to add"
            icon="document-text-outline"
            editorPlaceholder="Add details"
            multiline
          />
          {taskId && task && (
            <Button
              kind="destructive"
              icon="trash-outline"
              label="Delete task"
              disabled={form.isSaving}
              onPress={askToDelete}
            />
          )}
        </Column>
      ) : (
        <NotLoaded
          {...loaded}
          empty={<EmptyState icon="checkbox-outline" title="This task has been deleted." />}
        />
      )}
    </Screen>
  );
}

/**
 * Picking a day passes it through `noonOf` before it reaches the form, and clearing passes null,
 * the value that a new task starts with. Without a date the picker starts at today, and the row
 * for clearing is left out.
 */
function DueDate({ value, onChange }: { value: string | null; onChange: (value: string | null) => void }) {
  return (
    <>
      <DayRow
        label="Due date"
        placeholder="No date"
        icon="calendar-outline"
        value={value && formatDateShort(value)}
        at={value ? new Date(value) : new Date()}
        onPick={(day) => onChange(noonOf(day))}
      />
      {value && (
        <EditableRow
          label="Clear due date"
          placeholder="Remove"
          icon="close-outline"
          onPress={() => onChange(null)}
        />
      )}
    </>
  );
}
