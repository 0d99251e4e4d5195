/*
 * Shows one task with its facts, its history and the buttons that fit its status. The task comes
 * from the shared queue if it is listed there, and otherwise from a reading of its own. A button
 * press goes through ACTIONS, which maps a status to functions that call the queue's methods with
 * the task's id. The screen sets no status itself; new buttons appear once the queue or the
 * reading delivers the changed task.
 */
import { useNavigation } from '@react-navigation/native';

import { opsTask, taskHistory, type OpsTask } from '@/api/opsTasks/tasks';
import {
  getTaskDetailSummary,
  getTaskTypeColor,
  statusLooks,
  TASK_STATUS_COLORS,
} from '@/api/opsTasks/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import type { ColorValue } from '@/components/basics/useColor';
import { useIsTight } from '@/components/basics/useTextRoom';
import { Screen } from '@/components/screen/Screen';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { OldDataLine } from '@/components/states/OldDataLine';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useOpsTasks, type OpsTaskContextValue } from '@/contexts/fieldops/OpsTaskProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { formatDateTime24, formatTime24 } from '@/lib/time/time24';
import { ask } from '@/services/ask';
import { inkOn } from '@/theme/ink';
import { radii } from '@/theme/tokens';

import type { FieldOpsRoutes } from '../routes';
import { forErrands } from './access';
import { TaskTypeBadge } from './OpsTaskCard';

/**
 * Detail is hoisted as a function declaration, so it can be wrapped before it appears in the text.
 */
export const TaskDetailScreen = forErrands(Detail);

/** One ops task, and what can be done with it. */
function Detail({ route }: ScreenProps<FieldOpsRoutes, 'TaskDetail'>) {
  // Only the id travels in the params, so the screen shows the task as it is now and not a copy
  // from the moment of the tap.
  const { taskId } = route.params;
  const queue = useOpsTasks();
  // Searches allTasks rather than the filtered tasks, so a task stays found when a change of its
  // status makes the queue's filter hide it.
  const listed = queue.allTasks?.find(({ id }) => id === taskId);
  // The task may belong to another event than the queue.
  const loaded = useLoaded(listed ? null : opsTask(taskId));
  // The queue's copy goes first. If the queue has no list yet, the separate reading fills in, and
  // the screen changes over once the task appears in allTasks.
  const task = listed ?? loaded.data;
  // Covers loading, failure and a missing task alike; NotLoaded gets the whole reading to tell
  // them apart. The close button is repeated here because the return below, which has the other
  // one, is not reached.
  if (!task) {
    return (
      <Screen>
        <Row justify="end">
          <CloseButton />
        </Row>
        <NotLoaded {...loaded} empty={<EmptyState icon="clipboard-outline" title="Task not found" />} />
      </Screen>
    );
  }
  // May be an empty string, in which case the line under the title is left out.
  const summary = getTaskDetailSummary(task);
  const status = statusLooks(task.status);
  return (
    <Screen>
      <OldDataLine since={listed ? queue.oldSince : loaded.oldSince} />
      <Row gap="sm">
        <Row fill wrap gap="sm" justify="between">
          <TaskTypeBadge type={task.task_type} />
          <Badge label={status.label} tone={status.color} />
        </Row>
        <CloseButton />
      </Row>
      <Column gap="xs">
        <Text size="title" weight="bold" heading={1}>
          {task.title}
        </Text>
        {summary !== '' && <Text color="textSecondary">{summary}</Text>}
      </Column>
      <Actions task={task} queue={queue} />
      <Section title="Details" icon="information-circle-outline">
        <Facts task={task} />
      </Section>
      <Section title="Activity" icon="time-outline">
        <Activity task={task} />
      </Section>
    </Screen>
  );
}

/** Not everybody can pull the sheet down to close it, and browsers show no sheet. */
function CloseButton() {
  const { goBack } = useNavigation();
  return <IconButton icon="close" label="Close" onPress={goBack} />;
}

/**
 * The queue is passed in at the press because these functions live outside the components and
 * cannot call hooks. The promise lets the buttons wait for the end; its result is not used, hence
 * unknown.
 */
type Change = (queue: OpsTaskContextValue, taskId: string) => Promise<unknown>;
/**
 * The label also serves as the React key, so two actions of the same status need different labels.
 */
interface Action {
  label: string;
  icon: IconName;
  color: string;
  isOutlined?: boolean;
  run: Change;
}

/**
 * Shared by claimed and in_progress. The outline sets it apart from the filled button beside it.
 */
const cancel: Action = {
  label: 'Cancel',
  icon: 'close-circle-outline',
  color: TASK_STATUS_COLORS.actionCancel,
  isOutlined: true,
  // The question is part of the promise, so the buttons count as busy while it is open. After "No"
  // the && stops with a falsy value, and cancelTask is not called.
  run: async (queue, taskId) =>
    (await ask('Cancel Task', 'Are you sure?', { yes: 'Yes, Cancel', no: 'No', isDestructive: true })) &&
    queue.cancelTask(taskId),
};
/**
 * One action for both ends, completed and cancelled.
 */
const reopen: Action = {
  label: 'Reopen',
  icon: 'refresh-outline',
  color: TASK_STATUS_COLORS.actionReopen,
  run: (queue, taskId) => queue.reopenTask(taskId),
};

/**
 * Keyed by the task's status. The usual way goes from open (claim) to claimed (start) to
 * in_progress (complete), and the array's order is the order of the buttons from left to right. To
 * offer something for a new status, add its key here.
 */
const ACTIONS: Record<string, Action[]> = {
  open: [
    {
      label: 'Claim Task',
      icon: 'hand-left-outline',
      color: TASK_STATUS_COLORS.actionClaim,
      run: (queue, taskId) => queue.claimTask(taskId),
    },
  ],
  claimed: [
    {
      label: 'Start Task',
      icon: 'play-outline',
      color: TASK_STATUS_COLORS.actionStart,
      run: (queue, taskId) => queue.startTask(taskId),
    },
    cancel,
  ],
  in_progress: [
    {
      label: 'Complete',
      icon: 'checkmark-circle-outline',
      color: TASK_STATUS_COLORS.actionComplete,
      run: (queue, taskId) => queue.completeTask(taskId),
    },
    cancel,
  ],
  completed: [reopen],
  cancelled: [reopen],
};

function Actions({ task, queue }: { task: OpsTask; queue: OpsTaskContextValue }) {
  // One guard for the whole row: while "Start Task" is running, "Cancel" is disabled too, so two
  // changes of the same task don't overlap.
  const [isBusy, runAlone] = useOneAtATime();
  const actions = ACTIONS[task.status];
  // The Record type promises an array for every string, but a status without a key gives undefined
  // at run time. The row is then left out.
  if (!actions) return null;
  return (
    <Row gap="sm">
      {actions.map(({ label, icon, color, isOutlined, run }) => {
        // An outlined button has no fill, so its text takes the action's own colour. On a filled
        // one that colour would vanish into the background, so inkOn supplies the ink.
        const ink = isOutlined ? color : inkOn(color, '#FFFFFF');
        return (
          <Touchable
            key={label}
            disabled={isBusy}
            onPress={() => void runAlone(() => run(queue, task.id))}
            style={{
              flex: 1,
              minHeight: 56,
              borderRadius: radii.md,
              borderWidth: 1,
              borderColor: color,
              backgroundColor: isOutlined ? undefined : color,
            }}
          >
            <Row gap="sm" justify="center">
              <Icon name={icon} color={ink as ColorValue} />
              <Text shrink weight="semiBold" color={ink as ColorValue} align="center">
                {label}
              </Text>
            </Row>
          </Touchable>
        );
      })}
    </Row>
  );
}

function Facts({ task }: { task: OpsTask }) {
  // Keeps only truthy values: null, an empty string, 0 and false give no row. Missing details
  // count as an empty object, since Object.entries throws on null.
  const details = Object.entries(task.details ?? {}).filter(([, value]) => value);
  return (
    <Card gap={12}>
      {details.map(([key, value]) => (
        <Fact key={key} label={inWords(key)} value={String(value)} />
      ))}
      {task.deadline && <Fact label="Deadline" value={formatDateTime24(task.deadline)} />}
      {task.notes && <Fact label="Notes" value={task.notes} />}
      {task.assigned_to ? (
        <Fact label="Assigned To" value={task.assignee_name ?? 'Assigned'} />
      ) : (
        <Fact label="Assigned To" value="Unassigned" color={TASK_STATUS_COLORS.claimed} />
      )}
      <Fact label="Created" value={formatDateTime24(task.created_at)} />
    </Card>
  );
}

/**
 * `accessible` joins label and value into one element, so that a screen reader reads "Deadline"
 * together with its time. When space is tight, the value may wrap below its label.
 */
function Fact({ label, value, color }: { label: string; value: string; color?: ColorValue }) {
  return (
    <Row wrap={useIsTight()} gap="md" align="start" justify="between" accessible>
      <Text color="textSecondary">{label}</Text>
      <Text shrink align="right" weight="medium" color={color}>
        {value}
      </Text>
    </Row>
  );
}

/** "pickup_location" becomes "Pickup Location". */
const inWords = (key: string) => key.replace(/_/g, ' ').replace(/(^| )\w/g, (letter) => letter.toUpperCase());

/**
 * Partial makes a lookup possibly undefined, which forces the fallback in Activity: an action
 * without a text here is shown by its raw name.
 */
const ACTION_TEXTS: Partial<Record<string, string>> = {
  created: 'Task created',
  claimed: 'Task claimed',
  assigned: 'Task assigned',
  status_change: 'Status updated',
  completed: 'Task completed',
  cancelled: 'Task cancelled',
  priority_change: 'Priority changed',
};

function Activity({ task }: { task: OpsTask }) {
  // The history is a reading of its own, so it can still be loading or fail while the facts above
  // are already on screen.
  const loaded = useLoaded(taskHistory(task.id));
  const { data } = loaded;
  // Rows win whenever there are any. Both missing data and an empty history go to NotLoaded, which
  // gets the reading's state along with the text for the empty case. The dots take the colour of
  // the task's type, so they are alike in all rows.
  return (
    <Card gap={12}>
      {data?.length ? (
        data.map(({ id, action, created_at }) => (
          <Row key={id} gap="sm" accessible>
            <Icon name="ellipse" size={8} color={getTaskTypeColor(task.task_type) as ColorValue} />
            <Text fill>{ACTION_TEXTS[action] ?? action}</Text>
            <Text size="label" color="textSecondary">
              {formatTime24(created_at)}
            </Text>
          </Row>
        ))
      ) : (
        <NotLoaded {...loaded} empty={<Text color="textMuted">No activity yet</Text>} />
      )}
    </Card>
  );
}
