import { adminGroups, type AdminGroup } from '@/api/adminGroups';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { AdminTools } from '../routes';
import { GROUP_SWITCHES, membersText } from './groupSwitches';
import { GroupsGate } from './GroupsGate';

export function AdminGroupListScreen(props: ScreenProps<AdminTools, 'AdminGroupList'>) {
  useHideSharedHeader();
  return (
    <GroupsGate>
      <GroupList {...props} />
    </GroupsGate>
  );
}

/** The teams of the office. */
function GroupList({ navigation }: ScreenProps<AdminTools, 'AdminGroupList'>) {
  const groups = useLoaded(adminGroups);
  const columns = useColumns();
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="Admin Groups" onBack={navigation.goBack} />}
    >
      <LoadedList
        {...groups}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        renderItem={(group) => (
          <GroupCard
            group={group}
            onPress={() =>
              navigation.navigate('AdminGroupDetail', { groupId: group.id, groupName: group.name })
            }
          />
        )}
        empty={<EmptyState icon="people-outline" title="No admin groups found." />}
      />
    </Screen>
  );
}

function GroupCard({ group, onPress }: { group: AdminGroup; onPress: () => void }) {
  return (
    <TouchableCard onPress={onPress} style={{ flexGrow: 1 }}>
      <Column gap="sm">
        <Row wrap gap="xs">
          <Badge label={`#${group.slug}`} />
          {GROUP_SWITCHES.map(
            ({ flag, badge, color }) =>
              badge && group[flag] && <Badge key={flag} label={badge} tone={color} />,
          )}
        </Row>
        <Text size="heading" weight="semiBold">
          {group.name}
        </Text>
        {group.description && (
          <Text size="label" color="textSecondary" numberOfLines={1}>
            {group.description}
          </Text>
        )}
        <Row gap="xs">
          <Icon name="people-outline" size={18} color="iconSecondary" />
          <Text fill size="label" color="textSecondary">
            {membersText(group.memberCount ?? 0)}
          </Text>
          <Icon name="chevron-forward" color="textQuiet" />
        </Row>
      </Column>
    </TouchableCard>
  );
}
