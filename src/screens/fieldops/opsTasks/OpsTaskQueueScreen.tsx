/*
 * Shows one event's ops tasks with sorting, filters and actions, or asks for an event when the
 * queue has none. The state is shared through useOpsTasks: OpsTaskQueue reads it once and hands it
 * down, and the components below change it through its setters instead of keeping copies. Route
 * params go one way, into queue.setEvent; after that, queue.eventId decides whether Queue or
 * EventChoice is drawn. The running events are loaded at the top because both of those use them.
 */
import { useNavigation } from '@react-navigation/native';
import { useEffect, useEffectEvent, useState } from 'react';
import { useWindowDimensions } from 'react-native';

import { fetchDispatchEvents, type CadEventChoice } from '@/api/dispatch/board';
import { eventOf } from '@/api/events/facts';
import { isDone, SORT_MODES, STATUS_FILTERS, type StatusFilter, type SortMode } from '@/api/opsTasks/view';
import { TASK_TYPE_KEYS, TASK_TYPES } from '@/api/opsTasks/vocabulary';
import { Column, Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { DropdownField } from '@/components/fields/DropdownField';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { EmptyState } from '@/components/states/EmptyState';
import { LoadingState } from '@/components/states/LoadingState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useOpsTasks, type OpsTaskContextValue } from '@/contexts/fieldops/OpsTaskProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { Read } from '@/services/data/reads';
import { colors } from '@/theme/tokens';

import type { FieldOpsTools } from '../routes';
import { forErrands } from './access';
import { OpsTaskCard } from './OpsTaskCard';

const runningEvents: Read<CadEventChoice[]> = { name: ['dispatch-events'], load: fetchDispatchEvents };

/**
 * The value 'all' is added by hand, and "Show All" in the empty list passes the same word to
 * setTypeFilter. A key added to TASK_TYPE_KEYS needs its entry in TASK_TYPES, since reading
 * shortLabel throws without one.
 */
const TYPE_OPTIONS = [
  { value: 'all', label: 'All Types' },
  ...TASK_TYPE_KEYS.map((key) => ({ value: key, label: TASK_TYPES[key].shortLabel })),
];

/**
 * This can stand above OpsTaskQueue because function declarations are hoisted. Turned into a const
 * arrow function, the component would not be set yet when forErrands runs.
 */
export const OpsTaskQueueScreen = forErrands(OpsTaskQueue);

/** The ops tasks of one event, shared by everybody who runs it. */
function OpsTaskQueue({ route: { params: wanted } }: ScreenProps<FieldOpsTools, 'OpsTaskQueue'>) {
  useHideSharedHeader();
  const { goBack, navigate } = useNavigation();
  const queue = useOpsTasks();
  const events = useLoaded(runningEvents);
  // The route may have no params at all, as its type allows, so the empty object keeps the
  // destructuring from throwing.
  const { eventId, eventName } = wanted ?? {};
  // Loads the event only to learn its name, when the params bring an id alone. The null covers the
  // other cases, because a hook may not be skipped.
  const event = useLoaded(eventId && !eventName ? eventOf(eventId) : null);
  // With an id but no name this is 'Event' at first and the loaded name later. That change runs
  // the effect below again, which gives the queue the real name.
  const knownName = eventName || event.data?.eventName || 'Event';

  // As an effect event, this sees the newest queue without making it a dependency. If the effect
  // depended on the queue, choosing another event by hand would run it again and bring back the
  // event from the route. Without an eventId the queue stays where it was.
  const choose = useEffectEvent(() => {
    if (eventId) queue.setEvent(eventId, knownName);
  });
  // A notification may name the same event as the last one, after the user has chosen another.
  useEffect(() => choose(), [wanted, knownName]);

  // Counts the tasks left after filtering that are not done: of three shown tasks with one done,
  // the badge says 2. While there is no list yet the count is 0, and the badge stays away.
  const open = queue.tasks?.filter((task) => !isDone(task)).length ?? 0;
  // Shared by the header's button and the empty list's button. The route takes no params, so no
  // event is passed along.
  const addTask = () => navigate('CreateOpsTask');
  return (
    <Screen
      scroll={false}
      header={
        <>
          <ScreenHeader
            title="Ops Tasks"
            subtitle={queue.eventName ?? 'Event'}
            onBack={goBack}
            actions={
              <Row gap="sm">
                {open > 0 && <CountBadge count={open} />}
                {queue.eventId && (
                  <IconButton
                    icon="add"
                    label="Create Task"
                    color={colors.white}
                    background={colors.hvRed}
                    onPress={addTask}
                  />
                )}
              </Row>
            }
          />
          {queue.eventId && (
            <TabSelector
              tabs={STATUS_FILTERS}
              activeTab={queue.statusFilter}
              onTabPress={(key) => queue.setStatusFilter(key as StatusFilter)}
            />
          )}
        </>
      }
    >
      {queue.eventId ? (
        <Queue queue={queue} events={events.data ?? []} onAdd={addTask} />
      ) : (
        <EventChoice events={events} queue={queue} />
      )}
    </Screen>
  );
}

/**
 * EmptyQueue and OtherEvents take parts of these props. They are drawn only inside Queue, and
 * Queue only when queue.eventId is set, which is what their `queue.eventId!` relies on.
 */
interface QueueProps {
  queue: OpsTaskContextValue;
  events: CadEventChoice[];
  onAdd: () => void;
}

function Queue({ queue, events, onAdd }: QueueProps) {
  const { navigate } = useNavigation();
  // Stays undefined while nobody is signed in; the cards get it to compare with the task's people.
  const userId = useAuth().user?.chatUserId;
  // Moving a task by hand has a meaning only in the priority order. In the other modes onMove is
  // undefined and the hint is left out, so the list offers no dragging.
  const isInOrder = queue.sortMode === 'priority';
  return (
    <LoadedList
      data={queue.tasks}
      failed={queue.failed}
      oldSince={queue.oldSince}
      isRefreshing={queue.refreshing}
      refresh={queue.refresh}
      keyOf={({ id }) => id}
      renderItem={(task) => (
        <OpsTaskCard
          task={task}
          currentUserId={userId}
          onPress={() => navigate('TaskDetail', { taskId: task.id })}
          onClaim={queue.claimTask}
          onStart={queue.startTask}
          onComplete={queue.completeTask}
        />
      )}
      onMove={isInOrder ? (task, after) => void queue.moveTask(task, after) : undefined}
      placeholder={<LoadingState label="Loading tasks..." />}
      empty={
        queue.allTasks?.length ? (
          <EmptyState
            icon="filter-outline"
            title="No tasks here"
            message="This event has other tasks, but your filters hide them."
            action={{
              label: 'Show All',
              // Clears both filters, since either one may be hiding the tasks. This button appears
              // only if allTasks has entries while the filtered list is empty; with no tasks at
              // all, EmptyQueue takes its place.
              onPress: () => {
                queue.setStatusFilter('all');
                queue.setTypeFilter('all');
              },
            }}
          />
        ) : (
          <EmptyQueue queue={queue} onAdd={onAdd} />
        )
      }
    >
      <Row wrap gap="sm" justify="between">
        <DropdownField
          label="Sort"
          button={{ icon: 'swap-vertical' }}
          options={SORT_MODES}
          value={queue.sortMode}
          onValueChange={(mode) => queue.setSortMode(mode as SortMode)}
        />
        {isInOrder && queue.tasks && queue.tasks.length > 1 && <ReorderHint />}
        <DropdownField
          label="Type"
          button={{ icon: 'filter' }}
          options={TYPE_OPTIONS}
          value={queue.typeFilter}
          onValueChange={queue.setTypeFilter}
        />
        <OtherEvents queue={queue} events={events} />
      </Row>
    </LoadedList>
  );
}

/** Shows only if the buttons beside it leave enough room. */
function ReorderHint() {
  // The width needed grows with the user's text size: 48 at a scale of 1, but 72 at 1.5.
  const { fontScale } = useWindowDimensions();
  // Starts at 0, so the hint is absent until the first layout has been measured. The Column is
  // drawn even without its text; otherwise there would be nothing to measure, and the hint could
  // not come back when the row gets wider.
  const [room, setRoom] = useState(0);
  return (
    <Column fill onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.width)}>
      {room >= 48 * fontScale && (
        <Text size="note" color="textSecondary" align="center">
          Hold to reorder
        </Text>
      )}
    </Column>
  );
}

/** The queue may also be empty because its event was deleted. */
function EmptyQueue({ queue, onAdd }: Omit<QueueProps, 'events'>) {
  // Only null counts as a deleted event. While the event is still loading, or if loading fails
  // without data, the ordinary "No tasks yet" shows, so nobody is told of a deletion that is not
  // known.
  const event = useLoaded(eventOf(queue.eventId!));
  return event.data === null ? (
    <EmptyState
      icon="alert-circle-outline"
      title="This event no longer exists"
      message="It was deleted, along with its tasks."
      action={{ label: 'Choose Another', onPress: queue.leaveEvent }}
    />
  ) : (
    <EmptyState
      icon="clipboard-outline"
      title="No tasks yet"
      message="Create the first ops task for this event"
      action={{ label: 'Create Task', onPress: onAdd }}
    />
  );
}

/** Leads to other events. The queue stays at one event from visit to visit, even after the event's end. */
function OtherEvents({ queue, events }: Omit<QueueProps, 'onAdd'>) {
  // The current event is taken out here and put back in front below. With the queue at A and B and
  // A running, the options are A, B; with only A running, there is nowhere else to go and the
  // button disappears.
  const others = events.filter(({ bubble_id }) => bubble_id !== queue.eventId);
  if (others.length === 0) return null;
  // An event that has ended may be absent from the running ones, so its option is built from the
  // queue itself. Without it, the dropdown's value would match no option. The name lookup in
  // onValueChange searches this same list, which is why it expects a match.
  const options = [{ bubble_id: queue.eventId!, name: queue.eventName ?? 'Event' }, ...others];
  return (
    <DropdownField
      label="Event"
      button={{ icon: 'calendar-outline', hidesText: true }}
      options={options.map(({ bubble_id, name }) => ({ value: bubble_id, label: name }))}
      value={queue.eventId}
      onValueChange={(id) => queue.setEvent(id, options.find(({ bubble_id }) => bubble_id === id)!.name)}
    />
  );
}

/** Asks for the event if none is chosen yet, as when users first come from the menu. */
function EventChoice({
  events,
  queue,
}: {
  /**
   * The whole result of useLoaded, not just its data, so that LoadedList can also tell loading and
   * failure from an empty list.
   */
  events: ReturnType<typeof useLoaded<CadEventChoice[]>>;
  queue: OpsTaskContextValue;
}) {
  // Rows are keyed by id, but the queue is set by bubble_id, the id that OtherEvents compares with
  // queue.eventId. Setting the event is enough to leave this view: OpsTaskQueue then draws Queue
  // instead.
  return (
    <LoadedList
      {...events}
      keyOf={({ id }) => id}
      isCard
      headingOf={() => 'Select event'}
      renderItem={({ bubble_id, name }) => (
        <ListRow title={name} onPress={() => queue.setEvent(bubble_id, name)} />
      )}
      empty={
        <EmptyState
          icon="alert-circle-outline"
          title="No Event Selected"
          message="Access Ops Tasks from an Event Dashboard or active shift notification"
        />
      }
    />
  );
}
