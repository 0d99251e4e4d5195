import { useNavigation } from '@react-navigation/native';
import { memo, type ReactNode } from 'react';
import { Animated } from 'react-native';

import type { EventFacts } from '@/api/events/facts';
import { Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';

import { StatusBadge, titleOf } from './EventHead';

interface FadingBarProps {
  event: EventFacts;
  /** How far the page below has been scrolled. */
  scrolled: Animated.Value;
  /** The height of the large title on the page, once it is known. */
  titleHeight: number;
}

/** The event's name comes into the bar as the large title scrolls away. */
export const FadingBar = memo(function FadingBar({ event, scrolled, titleHeight }: FadingBarProps) {
  const opacity =
    titleHeight > 0
      ? scrolled.interpolate({
          inputRange: [titleHeight - 48, titleHeight - 8],
          outputRange: [0, 1],
          extrapolate: 'clamp',
        })
      : 0;
  return (
    <EventBar>
      {/* Screen readers read the large title. */}
      <Animated.View aria-hidden style={{ flex: 1, opacity }}>
        <Row gap="sm">
          <Text shrink size="action" weight="semiBold" numberOfLines={1}>
            {titleOf(event)}
          </Text>
          <StatusBadge event={event} />
        </Row>
      </Animated.View>
    </EventBar>
  );
});

/** The bar without the event's name. It also shows before the event is known, so that the way back doesn't move. */
export function EventBar({ children }: { children: ReactNode }) {
  const navigation = useNavigation();
  const insets = useScreenInsets();
  return (
    <Row
      gap="xs"
      background="background"
      style={{ paddingTop: insets.top, paddingLeft: insets.left + 4, paddingRight: insets.right + 16 }}
    >
      <IconButton icon="chevron-back" label="Back" onPress={navigation.goBack} />
      {children}
    </Row>
  );
}
