import { Pressable } from 'react-native';

import type { OpsTask } from '@/api/opsTasks/tasks';
import { formatDeadline, isDone } from '@/api/opsTasks/view';
import {
  formatTaskType,
  getTaskDetailSummary,
  getTaskTypeColor,
  getTaskTypeIcon,
  statusLooks,
  TASK_STATUS_COLORS,
} from '@/api/opsTasks/vocabulary';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import type { IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor, useStatusInk, type ColorValue } from '@/components/basics/useColor';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { MoveHandle, useRowMove } from '@/components/lists/MovableLines';
import { useServerNow } from '@/contexts/data/useServerNow';
import { useOneAtATime } from '@/lib/state/useOneAtATime';
import { inkOn } from '@/theme/ink';
import { radii, spacing } from '@/theme/tokens';

interface OpsTaskCardProps {
  task: OpsTask;
  /** The signed-in user's account id. */
  currentUserId?: string | null;
  onPress: (task: OpsTask) => void;
  onClaim: (taskId: string) => Promise<unknown>;
  onStart: (taskId: string) => Promise<unknown>;
  onComplete: (taskId: string) => Promise<unknown>;
}

/** One ops task, with what the reader can do next about it. */
export function OpsTaskCard({
  task,
  currentUserId,
  onPress,
  onClaim,
  onStart,
  onComplete,
}: OpsTaskCardProps) {
  const move = useRowMove();
  const factsRoom = useTextRoom(110);
  const color = getTaskTypeColor(task.task_type);
  const summary = getTaskDetailSummary(task);
  const isMine = task.assigned_to === currentUserId;
  const press = { onPress: () => onPress(task), onLongPress: move?.drag };
  return (
    // A gloved finger hits the card anywhere; screen readers and keyboards find the title.
    <Pressable {...press} accessible={false} tabIndex={-1}>
      <Card
        style={[
          { borderLeftWidth: 4, borderLeftColor: color },
          move?.isActive && { borderColor: color },
          isDone(task) && { opacity: 0.55 },
        ]}
      >
        <Row gap="sm" justify="between">
          <TaskTypeBadge type={task.task_type} />
          <MoveHandle isInLine name={task.title} />
        </Row>
        {/* Leaves room around the texts for the ring that shows the keyboard's focus. */}
        <Touchable {...press} style={{ padding: 6, margin: -6 }}>
          <Column gap="sm">
            <Text weight="semiBold" size="action" numberOfLines={2}>
              {task.title}
            </Text>
            {summary !== '' && (
              <Text size="label" color="textSecondary" numberOfLines={2}>
                {summary}
              </Text>
            )}
          </Column>
        </Touchable>
        <Row wrap gap="sm" justify="between">
          <Row wrap gap="sm" style={factsRoom}>
            <Badge label={statusLooks(task.status).label} tone={statusLooks(task.status).color} />
            <Holder task={task} />
            <DeadlineFact deadline={task.deadline} />
          </Row>
          {task.status === 'open' && (
            <NextStep label="Claim" title={task.title} color={color} onPress={() => onClaim(task.id)} />
          )}
          {task.status === 'claimed' && isMine && (
            <NextStep
              label="Start"
              title={task.title}
              color={TASK_STATUS_COLORS.actionStart}
              onPress={() => onStart(task.id)}
            />
          )}
          {task.status === 'in_progress' && isMine && (
            <NextStep
              label="Complete"
              title={task.title}
              color={TASK_STATUS_COLORS.actionComplete}
              onPress={() => onComplete(task.id)}
            />
          )}
        </Row>
      </Card>
    </Pressable>
  );
}

export function TaskTypeBadge({ type }: { type: string }) {
  return (
    <Badge
      label={formatTaskType(type).toUpperCase()}
      accessibilityLabel={formatTaskType(type)}
      icon={getTaskTypeIcon(type)}
      tone={getTaskTypeColor(type)}
    />
  );
}

function Holder({ task }: { task: OpsTask }) {
  if (!task.assigned_to) return <Badge label="Unassigned" tone={TASK_STATUS_COLORS.claimed} />;
  return <IconFact icon="person-outline" text={task.assignee_name ?? 'Assigned'} />;
}

function DeadlineFact({ deadline }: { deadline: string | null }) {
  const shown = formatDeadline(deadline, useServerNow(Boolean(deadline), 30_000));
  if (!shown) return null;
  const color = shown.overdue
    ? TASK_STATUS_COLORS.actionCancel
    : shown.urgent
      ? TASK_STATUS_COLORS.claimed
      : 'textMuted';
  return <IconFact icon="time-outline" text={shown.text} color={color} isBold={shown.urgent} />;
}

interface IconFactProps {
  icon: IconName;
  text: string;
  color?: ColorValue;
  isBold?: boolean;
}

function IconFact({ icon, text, color: wanted = 'textSecondary', isBold }: IconFactProps) {
  const color = useStatusInk(useColor(wanted));
  return (
    <IconText icon={icon} size="note" weight={isBold ? 'semiBold' : 'regular'} color={color}>
      {text}
    </IconText>
  );
}

interface NextStepProps {
  label: string;
  /** The task's title, for people who can't see on which card the button stands. */
  title: string;
  color: string;
  onPress: () => Promise<unknown>;
}

function NextStep({ label, title, color, onPress }: NextStepProps) {
  const [isBusy, runAlone] = useOneAtATime();
  return (
    <Touchable
      accessibilityLabel={`${label}: ${title}`}
      disabled={isBusy}
      onPress={() => void runAlone(onPress)}
      style={{
        paddingHorizontal: spacing.lg,
        borderRadius: radii.lg,
        backgroundColor: color,
      }}
    >
      <Text weight="bold" color={inkOn(color, '#FFFFFF')}>
        {label}
      </Text>
    </Touchable>
  );
}
