import { memo } from 'react';

import { Avatar } from '@/components/basics/Avatar';
import { Column, Row } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';
import type { SearchPickerItem } from '@/components/editors/searchResult';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { WholeWords } from '@/components/basics/WholeWords';
import { CardLine } from '@/components/lists/CardLine';
import { ChosenMark } from '@/components/lists/OptionRow';
import { colors, radii, spacing } from '@/theme/tokens';

import type { EditorRoutes } from './routes';
import type { PickerGroup } from './usePickerRows';

const ICONS: Record<Exclude<EditorRoutes['SearchPicker']['searchType'], 'staff'>, IconName> = {
  state: 'map-outline',
  venue: 'location-outline',
  event: 'calendar-outline',
  project: 'briefcase-outline',
};

interface ItemRowProps {
  item: SearchPickerItem;
  searchType: EditorRoutes['SearchPicker']['searchType'];
  /** Only where several can be chosen. */
  isChosen?: boolean;
  isOffList: boolean;
  /** Rows that follow each other share one card. */
  isFirst: boolean;
  isLast: boolean;
  onPress: (item: SearchPickerItem) => void;
}

export const ItemRow = memo(function ItemRow({
  item,
  searchType,
  isChosen,
  isOffList,
  isFirst,
  isLast,
  onPress,
}: ItemRowProps) {
  const isOneOfMany = isChosen !== undefined;
  return (
    <CardLine isFirst={isFirst} isLast={isLast} inset={68}>
      <Touchable
        accessibilityRole={isOneOfMany ? 'checkbox' : 'button'}
        aria-checked={isChosen}
        onPress={() => onPress(item)}
      >
        <Row gap={12} padY={10} padX="md" style={{ minHeight: 64 }}>
          {searchType === 'staff' ? (
            <Avatar name={item.name} size={40} />
          ) : (
            <IconDisc icon={ICONS[searchType]} color="iconSecondary" size={40} />
          )}
          <Column gap={2} fill>
            <WholeWords oneLine weight="medium">
              {item.name}
            </WholeWords>
            {item.subtitle ? (
              <Text size="note" color="textQuiet" numberOfLines={1}>
                {item.subtitle}
              </Text>
            ) : null}
            {isOffList && (
              <Text size="note" weight="medium" color="alert">
                Not on authorized list
              </Text>
            )}
          </Column>
          {isOneOfMany ? (
            <ChosenMark isChosen={isChosen} />
          ) : (
            <Icon name="chevron-forward" color="textQuiet" />
          )}
        </Row>
      </Touchable>
    </CardLine>
  );
});

const GROUPS = {
  authorized: { title: 'Venue Authorized', icon: 'lock-closed', color: 'success' },
  others: { title: 'Not on Authorized List', icon: 'alert-circle', color: 'alert' },
} as const;

export function GroupRow({ group, count }: PickerGroup) {
  const { title, icon, color } = GROUPS[group];
  return (
    <Column padX="md" style={{ paddingTop: spacing.md, paddingBottom: spacing.sm }}>
      <SectionTitle icon={icon} iconColor={color} title={`${title} (${count})`} />
    </Column>
  );
}

export function AddVenueRow({ onPress }: { onPress: () => void }) {
  return (
    <Touchable
      onPress={onPress}
      style={{
        minHeight: 56,
        marginBottom: spacing.md,
        borderWidth: 1.5,
        borderStyle: 'dashed',
        borderColor: colors.hvRed,
        borderRadius: radii.md,
      }}
    >
      <Row gap="sm" justify="center">
        <Icon name="add-circle-outline" size={22} color={colors.hvRed} />
        <Text weight="semiBold" color={colors.hvRed}>
          Add New Venue
        </Text>
      </Row>
    </Touchable>
  );
}
