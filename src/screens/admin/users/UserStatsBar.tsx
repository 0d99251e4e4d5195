import { CATEGORIES, type Category, type UserStats } from '@/api/accounts/accounts';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import type { ColorValue } from '@/components/basics/useColor';
import { WholeWords } from '@/components/basics/WholeWords';
import { Columns } from '@/components/screen/Columns';
import { spacing } from '@/theme/tokens';

const LOOKS: Record<Category, { label: string; icon: IconName; color: ColorValue }> = {
  activeNow: { label: 'Active Now', icon: 'pulse', color: 'success' },
  scheduledToday: { label: 'Scheduled Today', icon: 'calendar-outline', color: 'alert' },
  checkedIn: { label: 'Checked In', icon: 'radio-button-on', color: 'success' },
  needsAttention: { label: 'Needs Attention', icon: 'alert-circle', color: 'destructive' },
};

interface UserStatsBarProps {
  /** Undefined while they aren't loaded. */
  stats: UserStats | undefined;
  activeFilter: Category | null;
  onStatPress: (category: Category) => void;
  /** Only the active category shows, as a row. */
  collapsed: boolean;
}

/** How many people there are in each category. */
export function UserStatsBar({ stats, activeFilter, onStatPress, collapsed }: UserStatsBarProps) {
  const countOf = (category: Category) => stats?.[category].toLocaleString() ?? '–';
  if (collapsed && activeFilter) {
    const { label, icon, color } = LOOKS[activeFilter];
    return (
      <TouchableChoice
        isChosen
        accessibilityRole="button"
        aria-checked={undefined}
        accessibilityLabel={`Close ${label}, ${countOf(activeFilter)}`}
        color={color}
        onPress={() => onStatPress(activeFilter)}
        style={{ paddingHorizontal: spacing.md }}
      >
        <Row gap="sm">
          <Icon name={icon} color={color} />
          <WholeWords fill weight="semiBold">
            {label}
          </WholeWords>
          <Text weight="bold">{countOf(activeFilter)}</Text>
          <Icon name="close" color="textSecondary" />
        </Row>
      </TouchableChoice>
    );
  }
  return (
    <Columns least={150} most={4} width="text">
      {CATEGORIES.map((category) => {
        const { label, icon, color } = LOOKS[category];
        return (
          <TouchableChoice
            key={category}
            isChosen={category === activeFilter}
            accessibilityRole="button"
            aria-checked={undefined}
            color={color}
            onPress={() => onStatPress(category)}
            style={{ padding: 12, flexGrow: 1 }}
          >
            <Column gap="xs">
              <Row justify="between">
                <Text size="title" weight="bold">
                  {countOf(category)}
                </Text>
                <Icon name={icon} size={22} color={color} />
              </Row>
              <Text size="label" color="textSecondary">
                {label}
              </Text>
            </Column>
          </TouchableChoice>
        );
      })}
    </Columns>
  );
}
