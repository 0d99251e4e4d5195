/*
 * Offers corrections for one order item in a sheet and carries them out. The owner decides which
 * item is shown; choosing an action first clears it through `onClose`, then starts the action.
 * Some actions write directly, some open a dialog or another screen, and stopping store orders
 * asks for confirmation first. `noteInHistory` is also used outside the sheet, for changes that
 * should leave a line in the order's history.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { resolveItemName, type UniformOrderItem } from '@/api/uniforms/items';
import { setItemStatus } from '@/api/uniforms/lines';
import { insertAdminOrderLog, orderIsRefundable, type UniformOrder } from '@/api/uniforms/order';
import { allProducts, updateProduct } from '@/api/uniforms/products';
import { isItemUnavailable } from '@/api/uniforms/status';
import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { RisingSheet } from '@/components/overlays/RisingSheet';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';
import { loadNow } from '@/services/data/reads';

import { useRefundLock } from '../access';
import { EditItemDialog, type ItemEdit } from './EditItemDialog';

interface ItemActionsProps {
  /**
   * Supplies what the refund lock, the refund route and the history line need.
   */
  order: UniformOrder;
  /** The item whose actions show. */
  item: UniformOrderItem | null;
  /**
   * Must set `item` to null, as that is what hides the sheet.
   */
  onClose: () => void;
}

/** What a manager can correct about one item of an order. */
export function ItemActions({ order, item, onClose }: ItemActionsProps) {
  const { navigate } = useNavigation();
  // Kept apart from `item`, which is already cleared when the dialog opens. `edit` holds its own
  // reference to the item, so the dialog outlives the sheet.
  const [edit, setEdit] = useState<ItemEdit | null>(null);
  // Called even for an order that can't be refunded, since a hook can't be skipped; the line below
  // then ignores its result.
  const lock = useRefundLock(order);
  // Without a payment, there is nothing to refund, so the item isn't locked.
  const refundLock = orderIsRefundable(order) ? lock : null;

  /** An unavailable item can be made available again, or refunded. */
  const isUnavailable = item !== null && isItemUnavailable(item.status);

  // Wraps an action so that the sheet closes before it runs, which keeps a dialog or question from
  // opening over the sheet. The `item` is the one from the render that made the handler, so it is
  // still there after `onClose` has cleared the owner's state.
  function choose(act: (item: UniformOrderItem) => void) {
    return () => {
      onClose();
      if (item) act(item);
    };
  }

  return (
    <>
      <RisingSheet visible={item !== null} onClose={onClose}>
        {item && (
          <Column padX="md" gap="md" style={{ paddingBottom: 16 }}>
            <Column gap={2}>
              <Text size="heading" weight="bold" heading={1} numberOfLines={2}>
                {resolveItemName(item)}
              </Text>
              <Text color="textSecondary">{item.status}</Text>
            </Column>
            <RowGroup>
              {!isUnavailable && (
                <ListRow
                  icon="resize-outline"
                  title="Change Size"
                  onPress={choose(() => setEdit({ item, mode: 'size' }))}
                />
              )}
              {!isUnavailable && (
                <ListRow
                  icon="swap-horizontal-outline"
                  title="Swap Item"
                  onPress={choose(() => setEdit({ item, mode: 'swap' }))}
                />
              )}
              <ListRow
                icon="refresh-outline"
                title="Set to Pending"
                onPress={choose(() => setStatus(item, 'Pending'))}
              />
              {!isUnavailable && (
                <ListRow
                  icon="close-circle-outline"
                  title="Mark Unavailable"
                  onPress={choose(() => setStatus(item, 'Unavailable'))}
                />
              )}
              <ListRow
                destructive
                icon="cash-outline"
                title="Refund this item"
                disabled={refundLock !== null}
                onPress={choose(() =>
                  navigate('ItemRefundEditor', { orderId: order.bubbleId, itemId: item.id }),
                )}
              />
            </RowGroup>
            {refundLock && (
              <Text size="label" color="textSecondary">
                {refundLock}
              </Text>
            )}
            {!isUnavailable && (
              <RowGroup>
                <ListRow
                  destructive
                  icon="ban-outline"
                  title="Stop store orders of this product"
                  onPress={choose(() => askToStopOrders(order, item))}
                />
              </RowGroup>
            )}
          </Column>
        )}
      </RisingSheet>
      {edit && <EditItemDialog edit={edit} onClose={() => setEdit(null)} />}
    </>
  );
}

/** Adds a line to the order's history. If that fails, the change that it describes still stands. */
export async function noteInHistory(order: UniformOrder, words: string): Promise<void> {
  // A rejected insert ends as a console warning, so callers may await this or let it run without
  // handling an error.
  await insertAdminOrderLog(order.bubbleId, words).catch((error) =>
    console.warn('[UniformOrderDetail] history:', error),
  );
}

function setStatus({ id }: UniformOrderItem, status: 'Pending' | 'Unavailable'): void {
  void attempt(() => setItemStatus(id, status), {
    failureTitle: 'Error',
    failureMessage: 'Failed to update item status.',
  });
}

/**
 * Nothing changes until the question is answered with yes. The text says that nobody is refunded
 * because the refund is a separate action in the same sheet.
 */
function askToStopOrders(order: UniformOrder, item: UniformOrderItem): void {
  askFirst(
    'Stop store orders?',
    `This pulls ${resolveItemName(item)} from the store so no staff can order it again. This does not refund anyone.`,
    { yes: 'Stop orders', isDestructive: true, then: () => stopOrders(order, item) },
  );
}

function stopOrders(order: UniformOrder, { productId, item }: UniformOrderItem): void {
  void attempt(
    async () => {
      // If the line has a `productId`, only that id counts, even when it matches nothing.
      // Otherwise `item` is tried as either kind of id. The check for an empty `item` keeps a line
      // without any reference from matching a product whose own `bubbleId` is empty.
      const product = (await loadNow(allProducts)).find(({ id, bubbleId }) =>
        productId ? id === productId : item !== '' && [id, bubbleId].includes(item),
      );
      if (!product) {
        showAlert('Not found', 'Could not locate this product in the catalog.');
        // The alert above has already told the manager, and there is no product name to put in the
        // success message.
        return false;
      }
      // The product is changed before the history is written. If this throws, no line claims that
      // it was stopped; if the history write is rejected afterwards, the product stays stopped and
      // success is still reported.
      await updateProduct(product.id, { isPurchasable: false, status: 'Inactive' });
      await noteInHistory(order, `${product.name} made unavailable in store (no further orders).`);
      return product.name;
    },
    {
      failureTitle: 'Error',
      failureMessage: 'Failed to update availability.',
      success: (name) => ['Done', `${name} is no longer available to order.`],
    },
  );
}
