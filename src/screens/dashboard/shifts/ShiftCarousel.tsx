/*
 * Shows the user's shifts one at a time, in two forms: a list to swipe with dots below it, and a
 * pager with buttons. Both draw the same Card and keep only an index as state, which they fit to
 * the current number of shifts when rendering, because the list can shrink under them. An empty
 * list counts as still loading, so a Card without a shift shows that state.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { Animated, FlatList, useWindowDimensions, View } from 'react-native';

import type { Shift } from '@/api/shifts/shift';
import { Column, Row } from '@/components/basics/Box';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { CurrentShiftCard } from '@/components/shifts/CurrentShiftCard';
import { useAwaited } from '@/contexts/data/settling';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { fading, type Collapse } from '../page/useCollapse';

interface ShiftCarouselProps {
  /** Empty until the shifts are known. */
  shifts: Shift[];
  /** How far the shifts have gone up under the header. */
  progress: Collapse['progress'];
  /** The margin on each side of the page. */
  margin: number;
}

/** One's shifts, one at a time. They fade as the page scrolls up. */
export function ShiftCarousel({ shifts, progress, margin }: ShiftCarouselProps) {
  // A page is as wide as the window. The negative margin on the outside cancels the page's own,
  // and each card gets it back as padding, so the paging steps, getItemLayout and the sum in
  // onScroll all rest on this one width. At a width of 400, an offset of 610 gives 1.525, which
  // rounds to page 2.
  const { width } = useWindowDimensions();
  const [page, setPage] = useState(0);
  return (
    <Animated.View style={{ opacity: fading(progress), marginHorizontal: -margin }}>
      {shifts.length < 2 ? (
        <View style={{ paddingHorizontal: margin }}>
          <Card shift={shifts[0]} />
        </View>
      ) : (
        <Column gap={12}>
          <FlatList
            horizontal
            pagingEnabled
            showsHorizontalScrollIndicator={false}
            data={shifts}
            initialNumToRender={1}
            keyExtractor={({ shiftId }) => shiftId}
            getItemLayout={(_, index) => ({ length: width, offset: width * index, index })}
            scrollEventThrottle={16}
            onScroll={({ nativeEvent }) => setPage(Math.round(nativeEvent.contentOffset.x / width))}
            renderItem={({ item }) => (
              <View style={{ width, paddingHorizontal: margin }}>
                <Card shift={item} />
              </View>
            )}
          />
          <PageDots count={shifts.length} current={Math.min(page, shifts.length - 1)} />
        </Column>
      )}
    </Animated.View>
  );
}

/**
 * Hidden from screen readers, as the dots only repeat the position. The caller limits current to
 * the last dot, so one stays lit when shifts drop out.
 */
function PageDots({ count, current }: { count: number; current: number }) {
  const muted = useColor('textMuted');
  return (
    <Row gap={6} justify="center" aria-hidden>
      {Array.from({ length: count }, (_, index) => (
        <View
          key={index}
          style={{
            width: index === current ? 20 : 8,
            height: 8,
            borderRadius: 4,
            backgroundColor: index === current ? colors.hvRed : tint(muted, '40'),
          }}
        />
      ))}
    </Row>
  );
}

/** The user's shifts on a tablet held sideways, with buttons in place of the swipe. */
export function ShiftPager({ shifts }: Pick<ShiftCarouselProps, 'shifts'>) {
  // May point past the end once the list has shrunk; use current for anything shown.
  const [chosen, setChosen] = useState(0);
  const count = shifts.length;
  // The outer max matters for an empty list: min(0, -1) is -1, which becomes 0. With 2 shifts left
  // and 2 chosen, it gives 1. The buttons count on from here and wrap round: back from 0 of 3 is
  // (0 + 3 - 1) % 3 = 2. Adding count first avoids a negative remainder.
  const current = Math.max(0, Math.min(chosen, count - 1));
  return (
    <Column gap="sm">
      {count > 1 && (
        <Row gap="sm" justify="end">
          <IconButton
            icon="chevron-back"
            label="Previous shift"
            background="surface"
            onPress={() => setChosen((current + count - 1) % count)}
          />
          <Text color="textSecondary">{`${current + 1} / ${count}`}</Text>
          <IconButton
            icon="chevron-forward"
            label="Next shift"
            background="surface"
            onPress={() => setChosen((current + 1) % count)}
          />
        </Row>
      )}
      <Card key={shifts[current]?.shiftId} shift={shifts[current]} />
    </Column>
  );
}

/**
 * Takes undefined so that callers can pass shifts[0] of an empty list. A press does nothing until
 * there is a shift to open.
 */
function Card({ shift }: { shift: Shift | undefined }) {
  const { navigate } = useNavigation();
  useAwaited(!shift);
  return (
    <CurrentShiftCard
      shift={shift ?? null}
      loading={!shift}
      onPress={() => shift && navigate('EventPage', { shiftId: shift.shiftId, shift })}
    />
  );
}
