/*
 * Shows the user's tasks in one list under group headings. The loaded tasks are sorted into groups
 * by the current time, then flattened again with the group noted on each, which is the shape
 * LoadedList takes. Manual tasks can be ticked off and edited; the others are uniform hand-offs
 * that lead to their order. A tick changes the shared read and the server together, so this screen
 * keeps no task state of its own.
 */
import { useNavigation } from '@react-navigation/native';

import { groupHubTasks, TASK_GROUPS, type TaskGroup } from '@/api/home/taskGroups';
import { setTaskDone, type HubTask } from '@/api/home/tasks';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { formatDateShort, formatDateTime24WithTz } from '@/lib/time/time24';
import { useNow } from '@/lib/time/useNow';
import { attempt } from '@/services/attempt';

import { useHomeReads } from '../cards/homeReads';

/**
 * Carries the group along, because the list asks each single item for its heading.
 */
type GroupedTask = HubTask & { group: TaskGroup };

/** What somebody has written down for themselves, and the uniforms that they are to hand over. */
export function MyTasksScreen() {
  useHideSharedHeader();
  const { goBack, navigate } = useNavigation();
  const read = useHomeReads().tasks;
  // The rest, without data, goes on to LoadedList as it is.
  const { data, ...loading } = useLoaded(read);
  const groups = groupHubTasks(data ?? [], useNow());
  // The keys of TASK_GROUPS set the order of the groups on the screen, and the tasks of one group
  // stay next to each other, as their shared heading needs. While data is missing this gives an
  // empty array, so the list gets "data && tasks" instead: otherwise loading would look like
  // having no tasks.
  const tasks = (Object.keys(TASK_GROUPS) as TaskGroup[]).flatMap((group) =>
    groups[group].map((task): GroupedTask => ({ ...task, group })),
  );

  // Works in both directions, from open to done and back. Only rows call it, and rows exist only
  // after the read has brought tasks, which is why read! holds.
  function tick(task: HubTask) {
    // The state after the tick. An open task gives true, so its new status is "done", and a
    // failure says that it is still open, which is the state before.
    const isDone = task.status !== 'done';
    const status = isDone ? 'done' : 'open';
    // The change to the list and the call to the server must agree on the status. The change
    // copies the ticked task and leaves the rest as they are. Nothing waits for the promise, hence
    // void.
    void attempt(
      () =>
        showAtOnce(
          read!,
          (all) => all.map((one) => (one.id === task.id ? { ...one, status } : one)),
          () => setTaskDone(task.id, isDone),
        ),
      { failureTitle: `"${task.title}" is still ${isDone ? 'open' : 'done'}` },
    );
  }

  // Without a taskId the editor starts a new task. The header and the empty list share this.
  const add = () => navigate('TaskEditor');
  return (
    <Screen
      scroll={false}
      header={<ScreenHeader title="My Tasks" onBack={goBack} rightLabel="Add" onRightPress={add} />}
    >
      <LoadedList
        {...loading}
        data={data && tasks}
        keyOf={({ id }) => id}
        headingOf={({ group }) => TASK_GROUPS[group]}
        isCard
        renderItem={(task) =>
          task.kind === 'manual' ? (
            <ManualRow task={task} onTick={() => tick(task)} />
          ) : (
            <HandOffRow task={task} />
          )
        }
        empty={
          <EmptyState
            icon="checkbox-outline"
            title="Add your first task."
            action={{ label: 'Add a task', onPress: add }}
          />
        }
      />
    </Screen>
  );
}

/**
 * Two targets side by side: the box ticks, the text opens the editor. The box has its own label
 * with the title, since the icon alone would tell a screen reader nothing.
 */
function ManualRow({ task, onTick }: { task: HubTask; onTick: () => void }) {
  const { navigate } = useNavigation();
  const isDone = task.status === 'done';
  return (
    <Row padX="sm">
      <Touchable
        accessibilityRole="checkbox"
        accessibilityLabel={`Done: ${task.title}`}
        aria-checked={isDone}
        hitSlop={8}
        onPress={onTick}
        style={{ alignItems: 'center', minWidth: 48, minHeight: 56 }}
      >
        <Icon
          name={isDone ? 'checkbox' : 'square-outline'}
          size={26}
          color={isDone ? 'success' : 'iconSecondary'}
        />
      </Touchable>
      <Touchable
        onPress={() => navigate('TaskEditor', { taskId: task.id })}
        style={{ flex: 1, minHeight: 56 }}
      >
        <Text
          weight="medium"
          color={isDone ? 'textQuiet' : 'textPrimary'}
          style={isDone && { textDecorationLine: 'line-through' }}
        >
          {task.title}
        </Text>
        {task.dueDate && (
          <Text size="note" color="textQuiet">
            {formatDateShort(task.dueDate)}
          </Text>
        )}
      </Touchable>
    </Row>
  );
}

/**
 * Can't be ticked here. Without an order id the row can't be pressed and loses its arrow, but
 * disabledOpacity keeps the text at full strength, as it is still there to be read.
 */
function HandOffRow({ task }: { task: HubTask }) {
  const { navigate } = useNavigation();
  const { title, subtitle, dueDate, timeZone, orderBubbleId } = task;
  // Stays empty without a due date. The filter below then leaves it out, so no separator hangs
  // loose beside the subtitle.
  const when = dueDate && formatDateTime24WithTz(dueDate, timeZone);
  return (
    <Touchable
      disabled={!orderBubbleId}
      disabledOpacity={1}
      onPress={() => orderBubbleId && navigate('UniformOrderDetail', { orderId: orderBubbleId })}
    >
      <Row pad="md" gap="sm">
        <Column fill gap="xs">
          <Badge label="Uniforms" tone="info" />
          <Text weight="medium">{title}</Text>
          <Text size="note" color="textQuiet">
            {[subtitle, when].filter(Boolean).join(' · ')}
          </Text>
        </Column>
        {orderBubbleId && <Icon name="chevron-forward" color="textQuiet" />}
      </Row>
    </Touchable>
  );
}
