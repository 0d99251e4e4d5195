/*
 * Provides the row of an article list in two parts, a pressable frame with a chevron and the texts
 * inside it. They are apart so that a caller can put a component of its own between them, for
 * example one that takes the article from a context.
 */
import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';

import type { SupportItem } from '@/api/support/items';
import { Column } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable, type TouchableProps } from '@/components/basics/Touchable';
import { spacing } from '@/theme/tokens';

/**
 * The touch events are optional. They serve lists whose rows may change under a finger and that
 * must remember what was touched.
 */
interface ArticleListItemProps extends Pick<TouchableProps, 'onTouchStart' | 'onTouchEnd' | 'onTouchCancel'> {
  onPress: () => void;
  /** The `ArticleTexts` of the article. */
  children: ReactNode;
}

export function ArticleListItem({
  onPress,
  onTouchStart,
  onTouchEnd,
  onTouchCancel,
  children,
}: ArticleListItemProps) {
  return (
    <Touchable {...{ onPress, onTouchStart, onTouchEnd, onTouchCancel }} style={styles.row}>
      <Column fill gap={2}>
        {children}
      </Column>
      <Icon name="chevron-forward" color="textQuiet" />
    </Touchable>
  );
}

/** The texts of an article in a list. Screen readers read only the title. */
export function ArticleTexts({ article: { title, subtitle, body } }: { article: SupportItem }) {
  // A body that is null, empty or only white space counts as not yet written and brings up the
  // note.
  return (
    <>
      <Text weight="medium">{title}</Text>
      {subtitle && (
        <Text size="note" color="textSecondary" numberOfLines={2} aria-hidden>
          {subtitle}
        </Text>
      )}
      {!body?.trim() && (
        <Text size="note" weight="semiBold" color="alert" style={{ fontStyle: 'italic' }} aria-hidden>
          Coming soon
        </Text>
      )}
    </>
  );
}

/**
 * The height is only a minimum, so the row can grow with large text.
 */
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
