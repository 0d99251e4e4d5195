import { Fragment, memo, type ComponentType, type ReactElement } from 'react';
import { FlatList, RefreshControl, StyleSheet, View, type FlatListProps } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';
import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { SectionTitle } from '../basics/SectionTitle';
import { clearOf } from '../screen/clearOf';
import { FRAME_WIDTHS } from '../screen/frameWidths';
import { NotLoaded } from '../states/NotLoaded';
import { LoadingState } from '../states/LoadingState';
import { OldDataLine } from '../states/OldDataLine';
import { useColor } from '../basics/useColor';
import { CardLine } from './CardLine';
import { listLines, type ListLine } from './listLines';
import { MovableLines } from './MovableLines';

/** On each side of a card, so that two have the whole gap between them. */
const HALF_GAP = spacing.md / 2;

/** Pulled down a little is still at the top. */
const AWAY = 40;

export interface LoadedListProps<Item> {
  /** Undefined until it is known. This and the next four are what `useLoaded` gives. */
  data: readonly Item[] | undefined;
  failed: boolean;
  isRefreshing: boolean;
  refresh: () => void;
  /** When what shows was loaded, if it may be outdated. */
  oldSince?: Date | null;
  /** What `usePages` gives besides. */
  loadMore?: () => void;
  isLoadingMore?: boolean;
  keyOf: (item: Item) => string;
  renderItem: (item: Item) => ReactElement;
  /** Usually an EmptyState. */
  empty: ReactElement;
  /** In place of the general words about what failed and the connection. */
  failedTitle?: string;
  failedMessage?: string;
  /** Until the data is known. */
  placeholder?: ReactElement;
  /** Side by side: `useColumns()`. */
  columns?: number;
  /** What stands above the items that share it, such as their day: `dayHeading`. */
  headingOf?: (item: Item) => string;
  /** The heading of what is in sight stays at the top. */
  hasStickyHeadings?: boolean;
  /** The items are small, and stand closer together. */
  isDense?: boolean;
  /** The items are pieces of cards, and bring the space between the cards along. */
  arePieces?: boolean;
  /** The items are rows, and those below each other look like one card. */
  isCard?: boolean;
  /**
   * The rows can be dragged: called with the one that was moved and the one that it now follows. They show where a grip
   * is by `MoveHandle`. Neither headings nor columns go with it.
   */
  onMove?: (item: Item, after: Item | null) => void;
  /** Whether somebody reads further down, where new items above would move what they read. */
  onAway?: (isAway: boolean) => void;
  /** How many lines are drawn at once, for items that fill a screen by themselves. */
  linesAtOnce?: number;
  /** How many screens full of lines are ready, with what is out of sight: few, where each key changes them all. */
  screensReady?: number;
  maxWidth?: number;
  /** Above the items, and scrolls with them. */
  children?: ReactElement;
  /** Below the items. */
  footer?: ReactElement;
}

type LinesProps<Item> = FlatListProps<ListLine<Item>> & Pick<LoadedListProps<Item>, 'onMove'>;

/** Fills a screen or a tab with cards, of which only those in sight are drawn. */
export function LoadedList<Item>({
  data,
  failed,
  isRefreshing,
  refresh,
  oldSince,
  loadMore,
  isLoadingMore,
  keyOf,
  renderItem,
  empty,
  failedTitle,
  failedMessage,
  placeholder = <LoadingState />,
  columns = 1,
  headingOf,
  hasStickyHeadings = false,
  isDense = false,
  arePieces = false,
  isCard = false,
  onMove,
  onAway,
  linesAtOnce,
  screensReady = linesAtOnce && 5,
  maxWidth = FRAME_WIDTHS.text,
  children,
  footer,
}: LoadedListProps<Item>) {
  const insets = useScreenInsets();
  const spinner = useColor('textSecondary');
  const lines = data && listLines(data, { keyOf, columns, headingOf });
  const sticky = hasStickyHeadings
    ? // The list counts what stands above the items as its first child.
      lines?.flatMap((line, index) => ('heading' in line ? [index + 1] : []))
    : undefined;

  const Lines = (onMove ? MovableLines : FlatList) as ComponentType<LinesProps<Item>>;

  return (
    <Lines
      {...(onMove && { onMove })}
      data={lines}
      keyboardShouldPersistTaps="handled"
      keyExtractor={({ key }) => key}
      stickyHeaderIndices={sticky}
      initialNumToRender={linesAtOnce}
      maxToRenderPerBatch={linesAtOnce}
      windowSize={screensReady}
      renderItem={({ item: line }) => (
        <Line {...{ line, keyOf, renderItem, columns, isDense, arePieces, isCard }} />
      )}
      ListHeaderComponent={
        <>
          <OldDataLine since={oldSince} room={HALF_GAP} />
          {children && <View style={{ padding: HALF_GAP }}>{children}</View>}
        </>
      }
      ListFooterComponent={
        <>
          {footer && <View style={{ padding: HALF_GAP }}>{footer}</View>}
          {isLoadingMore && <Spinner label="Loading more" />}
        </>
      }
      onScroll={onAway && (({ nativeEvent }) => onAway(nativeEvent.contentOffset.y > AWAY))}
      scrollEventThrottle={100}
      onEndReached={loadMore}
      onEndReachedThreshold={1}
      ListEmptyComponent={
        <NotLoaded
          {...{ data, failed, refresh, isRefreshing, failedTitle, failedMessage, empty }}
          placeholder={<View style={{ padding: HALF_GAP }}>{placeholder}</View>}
        />
      }
      refreshControl={
        <RefreshControl
          refreshing={isRefreshing}
          onRefresh={refresh}
          tintColor={spinner}
          progressViewOffset={insets.top}
        />
      }
      style={[clearOf(insets.top, insets.bottom), { paddingLeft: insets.left, paddingRight: insets.right }]}
      contentContainerStyle={{
        width: '100%',
        maxWidth,
        alignSelf: 'center',
        flexGrow: 1,
        padding: HALF_GAP,
        paddingTop: insets.top + HALF_GAP,
        paddingBottom: insets.bottom + HALF_GAP,
      }}
    />
  );
}

interface LineProps<Item> extends Pick<
  LoadedListProps<Item>,
  'keyOf' | 'renderItem' | 'isDense' | 'arePieces' | 'isCard'
> {
  line: ListLine<Item>;
  columns: number;
}

/** Whoever scrolls gets new lines: those that are there needn't be drawn again for it. */
const Line = memo(function Line(props: LineProps<unknown>) {
  const { line, keyOf, renderItem, columns, isDense, arePieces, isCard } = props;
  if ('heading' in line) return <Heading text={line.heading} />;
  if (isCard) {
    return (
      <CardLine isFirst={line.isFirst} isLast={line.isLast} style={{ marginHorizontal: HALF_GAP }}>
        {line.items.map((item) => (
          <Fragment key={keyOf(item)}>{renderItem(item)}</Fragment>
        ))}
      </CardLine>
    );
  }
  return (
    <Row align="stretch">
      {line.items.map((item) => (
        <View
          key={keyOf(item)}
          style={{
            width: `${100 / columns}%`,
            paddingHorizontal: HALF_GAP,
            paddingVertical: arePieces ? 0 : isDense ? HALF_GAP / 2 : HALF_GAP,
          }}
        >
          {renderItem(item)}
        </View>
      ))}
    </Row>
  );
}) as <Item>(props: LineProps<Item>) => ReactElement;

function Heading({ text }: { text: string }) {
  return (
    <Column background="background" style={styles.heading}>
      <SectionTitle title={text} />
    </Column>
  );
}

const styles = StyleSheet.create({
  heading: { paddingHorizontal: HALF_GAP, paddingTop: spacing.md, paddingBottom: HALF_GAP },
});
