/*
 * Lists the orders of the section named by the route and opens one when it is pressed. New orders
 * can also be acknowledged, one at a time by the button under each card or several together after
 * "Select". A single state, `chosen`, governs that mode: null means normal browsing, and an array,
 * even an empty one, means selecting. Both ways of acknowledging go through the same function and
 * share one sending state.
 */
import { useState } from 'react';

import { acknowledgeOrders } from '@/api/uniforms/order';
import { ordersIn, type OrderSection, type UniformOrderSummary } from '@/api/uniforms/orders';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { TouchableChoice } from '@/components/basics/TouchableChoice';
import { useSending } from '@/components/forms/useSending';
import { LoadedList } from '@/components/lists/LoadedList';
import { ChosenMark } from '@/components/lists/OptionRow';
import { useColumns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { usePages } from '@/contexts/data/usePages';
import type { ScreenProps } from '@/lib/navigation/routes';
import { withCount } from '@/lib/text/countOf';
import { spacing } from '@/theme/tokens';

import { forUniformManagers } from '../access';
import type { UniformRoutes } from '../routes';
import { OrderListCard, OrderSummary } from './OrderListCard';

type Props = ScreenProps<UniformRoutes, 'UniformOrderList'>;

/**
 * Used for the header and for the message of an empty list. The `Record` type makes the compiler
 * ask for a title when a section is added.
 */
const TITLES: Record<OrderSection, string> = {
  new: 'New Orders',
  pending: 'Pending',
  onhold: 'On Hold',
  shipments: 'Shipments',
  deliveries: 'Deliveries',
  history: 'History',
};

export const UniformOrderListScreen = forUniformManagers(OrderList);

/** The orders of one section, such as "On Hold". */
function OrderList({ route, navigation }: Props) {
  const { section } = route.params;
  // Selecting and acknowledging are offered in this section alone.
  const isNew = section === 'new';
  const orders = usePages(ordersIn(section));
  const columns = useColumns({ most: 2 });
  /** The ids of the selected orders. Null while the manager isn't selecting any. */
  const [chosen, setChosen] = useState<readonly string[] | null>(null);
  // Shared by the footer button and the buttons in the list: while one request runs, the footer
  // shows as busy and the single buttons are disabled.
  const { isSending, run } = useSending();
  // Somebody else may have acknowledged some of the selected orders.
  const ready = chosen?.filter((id) => orders.data?.some((order) => order.id === id)) ?? [];

  // Takes the ids as an argument, so it serves a single order as well as the selection. The footer
  // passes `ready` and not `chosen`: if three orders were ticked and one has since left the list,
  // two ids are sent and the label counts two.
  const acknowledge = (ids: string[]) =>
    void run(() => acknowledgeOrders(ids), {
      failureTitle: 'Error',
      failureMessage: 'Failed to acknowledge orders',
      // Ends the selecting mode. After a single order was acknowledged `chosen` is already null,
      // so nothing changes.
      then: () => setChosen(null),
    });

  // Called only from rows that are drawn while `chosen` is an array, which is why the assertions
  // hold. Working from the previous ids keeps quick successive presses from overwriting each
  // other.
  const toggle = ({ id }: UniformOrderSummary) =>
    setChosen((ids) => (ids!.includes(id) ? ids!.filter((other) => other !== id) : [...ids!, id]));

  // The button at the right of the header has a handler only for new orders. "Select" starts with
  // an empty array, which is truthy, so the footer appears at once, with its button disabled until
  // an order is ticked. "Cancel" sets null and forgets the selection.
  return (
    <Screen
      scroll={false}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title={TITLES[section]}
          onBack={navigation.goBack}
          rightLabel={chosen ? 'Cancel' : 'Select'}
          onRightPress={isNew ? () => setChosen(chosen ? null : []) : undefined}
        />
      }
      footer={
        chosen && (
          <Button
            label={withCount('Acknowledge', ready.length)}
            accessibilityLabel={`Acknowledge ${ready.length} selected orders`}
            disabled={ready.length === 0}
            busy={isSending}
            onPress={() => acknowledge(ready)}
          />
        )
      }
    >
      <LoadedList
        {...orders}
        // A new order has its own button below it, which must be nearer to it than the next order is.
        isDense={!isNew || chosen !== null}
        columns={columns}
        maxWidth={FRAME_WIDTHS.wide}
        keyOf={({ id }) => id}
        failedTitle="Failed to load orders"
        empty={<EmptyState icon="shirt-outline" title={`No orders in ${TITLES[section]}`} />}
        renderItem={(order) => {
          // While selecting, a press ticks the order and doesn't open it, and the single buttons
          // disappear.
          if (chosen) {
            return (
              <SelectableOrder
                order={order}
                isChosen={chosen.includes(order.id)}
                onPress={() => toggle(order)}
              />
            );
          }
          // Deliveries lead to the screen where the handover is confirmed, other sections to the
          // order's details. An order has three identifiers here: `bubbleId` goes into the route
          // as `orderId`, `id` identifies it in the list and for acknowledging, and its own
          // `orderId` is the number shown to people.
          const open = () =>
            navigation.navigate(section === 'deliveries' ? 'DeliveryConfirm' : 'UniformOrderDetail', {
              orderId: order.bubbleId,
            });
          return (
            <Column gap="sm">
              <OrderListCard order={order} onPress={open} />
              {isNew && (
                <Button
                  kind="secondary"
                  icon="checkmark"
                  label="Acknowledge"
                  accessibilityLabel={`Acknowledge order #${order.orderId}`}
                  disabled={isSending}
                  onPress={() => acknowledge([order.id])}
                />
              )}
            </Column>
          );
        }}
      />
    </Screen>
  );
}

interface SelectableOrderProps {
  order: UniformOrderSummary;
  isChosen: boolean;
  onPress: () => void;
}

/**
 * Wraps the bare `OrderSummary` and not `OrderListCard`, so that one pressable element covers the
 * row and no second one inside it takes the press. The role lets screen readers announce it as a
 * checkbox.
 */
function SelectableOrder({ order, isChosen, onPress }: SelectableOrderProps) {
  return (
    <TouchableChoice
      accessibilityRole="checkbox"
      isChosen={isChosen}
      color="accent"
      look="faint"
      onPress={onPress}
      style={{ padding: spacing.md }}
    >
      <Row gap="md">
        <ChosenMark isChosen={isChosen} />
        <Column fill>
          <OrderSummary order={order} />
        </Column>
      </Row>
    </TouchableChoice>
  );
}
