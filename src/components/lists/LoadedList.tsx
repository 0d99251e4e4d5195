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

/** The space on each side of a card. Two cards have the whole gap between them. */
const HALF_GAP = spacing.md / 2;

/** A list that is scrolled less than this still counts as being at its top. */
const AWAY_FROM_TOP = 40;

export interface LoadedListProps<Item> {
  /** Undefined until the items are loaded. This and the next four properties are what `useLoaded` returns. */
  data: readonly Item[] | undefined;
  failed: boolean;
  isRefreshing: boolean;
  refresh: () => void;
  /** When the shown items were loaded, if they may be outdated. */
  oldSince?: Date | null;
  /** This and the next property are what `usePages` returns in addition. */
  loadMore?: () => void;
  isLoadingMore?: boolean;
  keyOf: (item: Item) => string;
  renderItem: (item: Item) => ReactElement;
  /** Shown when there are no items, usually an EmptyState. */
  empty: ReactElement;
  /** These texts replace the general ones about what failed and the connection. */
  failedTitle?: string;
  failedMessage?: string;
  /** Shown while the items load. */
  placeholder?: ReactElement;
  /** How many items stand side by side, from `useColumns()`. */
  columns?: number;
  /** The heading above the items that share it, such as their day from `dayHeading`. */
  headingOf?: (item: Item) => string;
  /** The heading of the visible items stays at the top. */
  hasStickyHeadings?: boolean;
  /** The items are small, and stand closer together. */
  isDense?: boolean;
  /** The items are pieces of cards from `cardPieces`, and bring the space between the cards along. */
  arePieces?: boolean;
  /** The items are rows. Rows that follow each other look like one card. */
  isCard?: boolean;
  /**
   * Lets the user move the rows. It is called with the moved item and the item that it now follows. Rows show their grip
   * with `MoveHandle`. Headings and columns aren't possible in such a list.
   */
  onMove?: (item: Item, after: Item | null) => void;
  /** Whether somebody reads further down, where new items above would move what they read. */
  onAway?: (isAway: boolean) => void;
  /** How many lines are drawn at once, about as many as fill the screen. */
  linesAtOnce?: number;
  /**
   * How many screens full of lines are kept ready, including those out of sight. Choose few for a list in which each typed
   * key changes all lines.
   */
  screensReady?: number;
  maxWidth?: number;
  /** Shown above the items, and scrolls with them. */
  children?: ReactElement;
  footer?: ReactElement;
}

type LinesProps<Item> = FlatListProps<ListLine<Item>> & Pick<LoadedListProps<Item>, 'onMove'>;

/** Fills a screen or a tab with items. Those far out of sight aren't drawn. */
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
    ? // The list counts `children`, which stand above the items, as its first child.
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
      onScroll={onAway && (({ nativeEvent }) => onAway(nativeEvent.contentOffset.y > AWAY_FROM_TOP))}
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

/** While somebody scrolls, the list draws further lines. Because of `memo`, it doesn't draw the others again. */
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
