/*
 * Lists the items of an order under a progress bar and lets a manager tick them off or open a menu
 * for corrections. Ticking is passed up to the owner, which returns the changed items through
 * `order`; the tab itself remembers only the item whose menu is open. An item's status decides
 * what its row allows: ticking, the menu, both or neither. Viewers who can't manage the order, and
 * orders that are over, get the same rows without actions.
 */
import { useState } from 'react';
import { View } from 'react-native';

import { formatPrice } from '@/api/uniforms/amounts';
import { resolveItemName, type UniformOrderItem } from '@/api/uniforms/items';
import type { UniformOrder } from '@/api/uniforms/order';
import {
  isItemActionable,
  isItemPacked,
  isItemSent,
  isItemUnavailable,
  isOrderOver,
  packProgress,
} from '@/api/uniforms/status';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Icon } from '@/components/basics/Icon';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { LoadedList } from '@/components/lists/LoadedList';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { EmptyState } from '@/components/states/EmptyState';
import type { Loaded } from '@/contexts/data/useLoaded';

import { StatusBadge } from '../StatusBadge';
import { ItemActions } from './ItemActions';

interface PackTabProps {
  order: UniformOrder;
  /**
   * Passes the loading state to the list. Its data isn't used for the rows: `data` is set after
   * the spread, so `order.items` takes its place.
   */
  loaded: Loaded<UniformOrder | null>;
  canManage: boolean;
  onTogglePack: (item: UniformOrderItem) => void;
}

/** The items of the order, and how far they are packed. */
export function PackTab({ order, loaded, canManage, onTogglePack }: PackTabProps) {
  const columns = useColumns({ most: 2 });
  // The item whose menu is open, or null for none. The sheet stays mounted and shows itself when
  // this is set.
  const [chosen, setChosen] = useState<UniformOrderItem | null>(null);
  // Withholding the callbacks is what makes the rows read-only, so this one value governs both
  // ticking and the menu.
  const canPack = canManage && !isOrderOver(order.status);
  return (
    <>
      <LoadedList
        {...loaded}
        data={order.items}
        isDense
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        renderItem={(item) => (
          <OrderItemRow
            item={item}
            onTogglePack={canPack ? () => onTogglePack(item) : undefined}
            onMore={canPack ? () => setChosen(item) : undefined}
          />
        )}
        empty={<EmptyState icon="shirt-outline" title="No items listed" />}
      >
        <Progress order={order} />
      </LoadedList>
      <ItemActions order={order} item={chosen} onClose={() => setChosen(null)} />
    </>
  );
}

function Progress({ order }: { order: UniformOrder }) {
  const { packed, packable } = packProgress(order.items);
  // The check for zero avoids 0 / 0, which would give a width of "NaN%". Otherwise the share is
  // rounded to a whole percent: 3 of 8 is 37.5, so the bar is 38% wide.
  const part = packable === 0 ? 0 : Math.round((packed / packable) * 100);
  const backgroundColor = useColor('success');
  return (
    <Column gap="sm">
      <Row justify="between">
        <Text weight="medium">{`${packed} of ${packable} packed`}</Text>
        <Text weight="semiBold">{formatPrice(order.orderTotal)}</Text>
      </Row>
      <Row aria-hidden background="divider" style={{ height: 6, borderRadius: 3, overflow: 'hidden' }}>
        <View style={{ width: `${part}%`, height: 6, backgroundColor }} />
      </Row>
    </Column>
  );
}

interface OrderItemRowProps {
  item: UniformOrderItem;
  /** Without `onTogglePack` and `onMore`, the row only shows the item. */
  onTogglePack?: () => void;
  onMore?: () => void;
}

function OrderItemRow({ item, onTogglePack, onMore }: OrderItemRowProps) {
  const { size, color, qty, lineTotal, refunded, status } = item;
  const name = resolveItemName(item);
  const isActionable = isItemActionable(status);
  // The menu is also there for an unavailable item, although it can't be ticked, because it can
  // still be set to pending or refunded. Items that are neither actionable nor unavailable get no
  // menu.
  const hasMore = onMore && (isActionable || isItemUnavailable(status));
  const isPacked = isItemPacked(status);
  // An item that was sent stays packed, unless a manager says in "More options" that it wasn't sent.
  const isLocked = !onTogglePack || !isActionable || isItemSent(status);
  // A missing size or color is filtered out with its separator: size M, no color and a quantity of
  // 2 read "Size M · Qty 2", followed by the price.
  const details = [size && `Size ${size}`, color, `Qty ${qty}`, formatPrice(lineTotal)];
  // The refund line is only for partial refunds: 1500 of 4000 is shown, 4000 of 4000 isn't. The
  // status badge takes the menu's place at the end of a row without one. With a menu, it moves
  // under the details, and only for sent or unavailable items; for the others the checkbox tells
  // enough.
  return (
    <Card isRow pad="sm" style={{ flexGrow: 1, paddingRight: 12, opacity: isActionable ? 1 : 0.75 }}>
      <Touchable
        accessibilityRole="checkbox"
        aria-checked={isPacked}
        accessibilityLabel={`${isPacked ? 'Mark unpacked' : 'Mark packed'}: ${name}`}
        disabled={isLocked}
        disabledOpacity={isPacked ? 0.6 : 0.45}
        onPress={onTogglePack}
        style={{ width: 56, minHeight: 56, alignItems: 'center' }}
      >
        <Icon
          name={isPacked ? 'checkmark-circle' : 'ellipse-outline'}
          size={32}
          color={isPacked ? 'success' : 'iconMuted'}
        />
      </Touchable>
      <Column fill gap={2}>
        <Text weight="semiBold" numberOfLines={2}>
          {name}
        </Text>
        <Text size="label" color="textSecondary">
          {details.filter(Boolean).join(' · ')}
        </Text>
        {refunded > 0 && refunded < lineTotal && (
          <Text size="label" color="textSecondary">{`${formatPrice(refunded)} refunded`}</Text>
        )}
        {hasMore && (isItemSent(status) || !isActionable) && <StatusBadge status={status} />}
      </Column>
      {hasMore ? (
        <IconButton icon="ellipsis-horizontal" label={`More options: ${name}`} onPress={onMore} />
      ) : (
        <StatusBadge status={status} />
      )}
    </Card>
  );
}
