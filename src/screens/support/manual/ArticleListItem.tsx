import { StyleSheet } from 'react-native';

import type { SupportItem } from '@/api/support/items';
import { Column } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable, type TouchableProps } from '@/components/basics/Touchable';
import { spacing } from '@/theme/tokens';

interface ArticleListItemProps extends Pick<TouchableProps, 'onTouchStart' | 'onTouchEnd' | 'onTouchCancel'> {
  article: SupportItem;
  onPress: () => void;
}

export function ArticleListItem({ article: { title, subtitle, body }, ...touch }: ArticleListItemProps) {
  return (
    <Touchable accessibilityLabel={title} {...touch} style={styles.row}>
      <Column fill gap={2}>
        <Text weight="medium">{title}</Text>
        {subtitle && (
          <Text size="note" color="textSecondary" numberOfLines={2}>
            {subtitle}
          </Text>
        )}
        {!body?.trim() && (
          <Text size="note" weight="semiBold" color="alert" style={{ fontStyle: 'italic' }}>
            Coming soon
          </Text>
        )}
      </Column>
      <Icon name="chevron-forward" color="textQuiet" />
    </Touchable>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 60,
    paddingHorizontal: spacing.md,
    paddingVertical: 10,
  },
});
