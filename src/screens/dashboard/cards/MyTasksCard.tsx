/*
 * Sums up urgent tasks in one card that leads to the full task list. The tasks come from the
 * shared home reads, are grouped by the current time, and only the overdue ones and those of today
 * are counted.
 */
import { useNavigation } from '@react-navigation/native';

import { groupHubTasks } from '@/api/home/taskGroups';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useNow } from '@/lib/time/useNow';
import { tint } from '@/theme/tint';

import { useHomeReads } from './homeReads';

/**
 * Limits the titles, not the count: with five tasks due, the heading says five and three titles
 * follow.
 */
const SHOWN = 3;

/** The tasks that are due today or overdue. Shows nothing if there are none. */
export function MyTasksCard() {
  const { navigate } = useNavigation();
  // Until the tasks have loaded, the empty default leads to no card at all.
  const { data = [] } = useLoaded(useHomeReads().tasks);
  const primary = useColor('primary');
  const { overdue, today } = groupHubTasks(data, useNow());
  // Overdue tasks come first, so with two overdue and four for today the card names both overdue
  // ones and one of today's.
  const due = [...overdue, ...today];
  if (due.length === 0) return null;
  return (
    <Touchable onPress={() => navigate('MyTasks')}>
      <Row
        gap={12}
        pad="md"
        align="start"
        radius="lg"
        background={tint(primary, '14')}
        border={tint(primary, '40')}
      >
        <Icon name="checkbox-outline" size={24} color="primary" />
        <Column fill gap="xs">
          <Text size="action" weight="bold">
            {due.length === 1 ? '1 task needs your attention' : `${due.length} tasks need your attention`}
          </Text>
          {due.slice(0, SHOWN).map(({ id, title }) => (
            <Text key={id} size="label" color="textSecondary" numberOfLines={1}>
              {title}
            </Text>
          ))}
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Touchable>
  );
}
