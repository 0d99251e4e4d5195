/*
 * Gives uniform managers their starting point: the number of orders at each step, with ways into
 * the lists behind them, and a search over orders. The text in the search field decides which of
 * the two is shown. The counts are loaded once at the top and passed down to the figures, the bar
 * and the rows, so these agree with one another. Search results are loaded separately and can
 * appear even if the counts haven't arrived.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { View } from 'react-native';

import { ordersLike, uniformPipeline, type OrderSection, type PipelineCounts } from '@/api/uniforms/orders';
import { Column, Row } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { useColor, type ColorValue } from '@/components/basics/useColor';
import { FigureCard } from '@/components/basics/FigureCard';
import { SearchField } from '@/components/fields/SearchField';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns, useColumns } from '@/components/screen/Columns';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { usePages } from '@/contexts/data/usePages';
import { useSearchPause } from '@/contexts/data/useSearchPause';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { spacing } from '@/theme/tokens';

import { forUniformManagers } from '../access';
import { OrderListCard } from './OrderListCard';

/**
 * Shared by the search field, the screen and the result list, so that their edges line up.
 */
const MAX_WIDTH = 900;

/** The uniform orders, by the next step for which they wait. */
export const UniformManagerScreen = forUniformManagers(UniformManager);

function UniformManager() {
  // This screen draws its own `ScreenHeader`, and a second header above it would be redundant.
  useHideSharedHeader();
  const { goBack } = useNavigation();
  const [text, setText] = useState('');
  // The query uses this paused copy of the text, while `isSearching` follows the field itself. The
  // view thus switches with the first character typed, and `Found` may briefly be shown before
  // `search` has caught up.
  const search = useSearchPause(text);
  // Spaces alone don't count as a search, so the counts stay visible.
  const isSearching = text.trim() !== '';
  const pipeline = useLoaded(uniformPipeline);
  return (
    <Screen
      {...pipeline}
      header={
        <Column background="surface">
          <ScreenHeader title="Uniform Manager" onBack={goBack} />
          <Column maxWidth={MAX_WIDTH} padX="md" padY="sm">
            <SearchField
              value={text}
              onChangeText={setText}
              placeholder="Search by customer or order #..."
              autoCorrect={false}
            />
          </Column>
        </Column>
      }
      scroll={!isSearching}
      maxWidth={MAX_WIDTH}
    >
      {isSearching ? (
        <Found search={search} />
      ) : pipeline.data ? (
        <Pipeline counts={pipeline.data} />
      ) : (
        <NotLoaded {...pipeline} />
      )}
    </Screen>
  );
}

/**
 * Lists the orders that match the search, in up to two columns. The prop must be the paused text,
 * or each keystroke would ask for another set of pages.
 */
function Found({ search }: { search: string }) {
  const { navigate } = useNavigation();
  const columns = useColumns({ most: 2 });
  // With empty search text there is nothing to ask for, so null is passed instead of a query that
  // has no term. This happens right after typing starts, before the paused text follows.
  const orders = usePages(search ? ordersLike(search) : null);
  return (
    <LoadedList
      {...orders}
      isDense
      columns={columns}
      maxWidth={MAX_WIDTH}
      keyOf={({ id }) => id}
      renderItem={(order) => (
        <OrderListCard
          order={order}
          onPress={() => navigate('UniformOrderDetail', { orderId: order.bubbleId })}
        />
      )}
      empty={<EmptyState icon="search-outline" title={`No orders match "${search}"`} />}
    />
  );
}

/**
 * The rows appear in this order. `section` serves both as the key into the counts and as the route
 * parameter of the order list. A `color` tints the icon and the count alike; without one, the
 * count falls back to the secondary text color.
 */
const SECTIONS: readonly { section: OrderSection; label: string; icon: IconName; color?: ColorValue }[] = [
  { section: 'new', label: 'New Orders', icon: 'mail-outline', color: 'alert' },
  { section: 'pending', label: 'Pending', icon: 'time-outline' },
  { section: 'onhold', label: 'On Hold', icon: 'pause' },
  { section: 'shipments', label: 'Shipments', icon: 'paper-plane-outline', color: 'success' },
  { section: 'deliveries', label: 'Deliveries', icon: 'navigate-outline' },
  { section: 'history', label: 'History', icon: 'archive-outline' },
];

/**
 * Orders on hold get a row but no figure card, and neither do the finished ones in the history.
 * The catalog row comes after the sections and has no count.
 */
function Pipeline({ counts }: { counts: PipelineCounts }) {
  const { navigate } = useNavigation();
  return (
    <>
      <Columns least={125} most={4}>
        <FigureCard label="New" value={counts.new} color="alert" />
        <FigureCard label="Pending" value={counts.pending} color="textSecondary" />
        <FigureCard label="Shipments" value={counts.shipments} color="success" />
        <FigureCard label="Deliveries" value={counts.deliveries} color="iconSecondary" />
      </Columns>
      <PipelineBar counts={counts} />
      <RowGroup>
        {SECTIONS.map(({ section, label, icon, color }) => {
          // The history row shows no number, although `counts.history` exists and feeds the bar.
          const count = section === 'history' ? undefined : String(counts[section]);
          return (
            <ListRow
              key={section}
              title={label}
              icon={icon}
              iconColor={color}
              value={count}
              valueColor={color ?? 'textSecondary'}
              onPress={() => navigate('UniformOrderList', { section })}
            />
          );
        })}
        <ListRow
          title="Manage Catalog"
          icon="shirt-outline"
          onPress={() => navigate('ProductCatalogAdmin')}
        />
      </RowGroup>
    </>
  );
}

/** A bar that shows how far the orders have come, except for those on hold. */
function PipelineBar({ counts }: { counts: PipelineCounts }) {
  // Shipments and deliveries form one part, since both are on their way to the buyer. The colors
  // must differ from each other because they are also the keys of the parts. With 2 new, 1
  // pending, 3 shipments, 2 deliveries and 8 in the history, the weights are 2, 1, 5 and 8 of 16,
  // so the history fills half of the bar.
  const parts: [ColorValue, number][] = [
    ['alert', counts.new],
    ['textSecondary', counts.pending],
    ['success', counts.shipments + counts.deliveries],
    ['textMuted', counts.history],
  ];
  // Parts with weight 0 are skipped. If all of them are 0, just the divider-colored background
  // remains.
  return (
    <Row
      aria-hidden
      background="divider"
      align="stretch"
      style={{ height: 6, borderRadius: 4, overflow: 'hidden', marginVertical: spacing.xs }}
    >
      {parts.map(([color, weight]) => weight > 0 && <Part key={color} color={color} weight={weight} />)}
    </Row>
  );
}

/**
 * A component of its own because `useColor` is a hook: called directly in the bar's `map`, it
 * would run a varying number of times as counts change to or from 0. The weight becomes the flex
 * factor, so the widths are proportional without computing percentages.
 */
function Part({ color, weight }: { color: ColorValue; weight: number }) {
  return <View style={{ flex: weight, backgroundColor: useColor(color) }} />;
}
