/*
 * Draws a pressable tile for one category of chats, with an icon, a label and a number. The number
 * has three states: undefined hides the badge, zero shows it in a quiet colour, and more than zero
 * turns badge and icon red.
 */
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { useTextScale } from '../lists/useTextScale';

/** The least width of a tile whose text has its usual size. */
const MIN_WIDTH = 84;
/**
 * The largest number written out: 99 shows as "99" and 100 as "99+". The accessibility label still
 * tells the exact count.
 */
const MOST = 99;

interface CategoryTileProps {
  icon: IconName;
  label: string;
  /** Without it, no number shows. */
  unreadCount: number | undefined;
  onPress: () => void;
}

export function CategoryTile({ icon, label, unreadCount, onPress }: CategoryTileProps) {
  // Widens the tile along with its text: at a scale of 1.5 the basis is 84 × 1.5 = 126, so fewer
  // tiles fit in a wrapping row.
  const scale = useTextScale(2);
  const quietGround = tint(useColor('textMuted'), '2A');
  // False for both undefined and 0, so this alone can't decide whether the badge shows.
  const isUnread = Boolean(unreadCount);
  return (
    <Touchable
      accessibilityLabel={isUnread ? `${label}, ${unreadCount} unread` : label}
      onPress={onPress}
      style={{ flexGrow: 1, flexBasis: MIN_WIDTH * scale }}
    >
      <Card>
        <Row justify="between" gap="xs">
          <Icon name={icon} size={24} color={isUnread ? colors.hvRed : 'textSecondary'} />
          {unreadCount !== undefined && (
            <Column
              center
              padX={6}
              background={isUnread ? colors.hvRed : quietGround}
              style={{ minWidth: 24, minHeight: 24, borderRadius: 12 }}
            >
              <Text size="caption" weight="bold" color={isUnread ? '#FFFFFF' : 'textQuiet'}>
                {unreadCount > MOST ? `${MOST}+` : unreadCount}
              </Text>
            </Column>
          )}
        </Row>
        <Text size="label" weight="medium" color="textSecondary" numberOfLines={1}>
          {label}
        </Text>
      </Card>
    </Touchable>
  );
}
