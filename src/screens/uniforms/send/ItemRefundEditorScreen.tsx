import { useState } from 'react';

import { formatPrice } from '@/api/uniforms/amounts';
import { resolveItemName, type UniformOrderItem } from '@/api/uniforms/items';
import { markItemRefundedNoCharge } from '@/api/uniforms/lines';
import { orderIsRefundable, refundableRest, type UniformOrder } from '@/api/uniforms/order';
import { processStripeItemRefund } from '@/api/uniforms/refunds';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useSave } from '@/components/forms/useSave';
import { NoRecord } from '@/components/screen/NoRecord';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { askFirst } from '@/services/ask';

import { ManagedOrder } from '../OrderFrame';
import type { UniformRoutes } from '../routes';
import { MoneyRow } from './MoneyRow';

/** Refunds the price of one item, or a part of it. */
export function ItemRefundEditorScreen({
  route,
  navigation,
}: ScreenProps<UniformRoutes, 'ItemRefundEditor'>) {
  const { orderId, itemId } = route.params;
  return (
    <ManagedOrder orderId={orderId} title="Refund Item">
      {(order) => {
        const item = order.items.find(({ id }) => id === itemId);
        if (!item) {
          return (
            <NoRecord title="Refund Item" icon="shirt-outline" missing="Item not found in this order." />
          );
        }
        return (
          <Screen header={<ScreenHeader title="Refund Item" onBack={navigation.goBack} />}>
            <ItemCard item={item} />
            <Refund order={order} item={item} onDone={navigation.goBack} />
          </Screen>
        );
      }}
    </ManagedOrder>
  );
}

function ItemCard({ item }: { item: UniformOrderItem }) {
  const { size, qty, lineTotal, refunded, status } = item;
  return (
    <Card>
      <Text size="title" weight="bold">
        {resolveItemName(item)}
      </Text>
      <Row wrap gap="sm">
        {size && <Badge label={size} />}
        <Badge label={`Qty ${qty}`} />
        <Badge label={`Line total ${formatPrice(lineTotal)}`} />
        {refunded > 0 && <Badge label={`${formatPrice(refunded)} refunded`} tone="warning" />}
      </Row>
      <Text color="textSecondary">{`Status: ${status}`}</Text>
    </Card>
  );
}

interface RefundProps {
  order: UniformOrder;
  item: UniformOrderItem;
  onDone: () => void;
}

function Refund(props: RefundProps) {
  const { order, item } = props;
  const isPaid = orderIsRefundable(order);
  if (item.status === 'Refunded' || (isPaid && refundableRest(order) <= 0)) {
    return <Text weight="medium">This item was already refunded.</Text>;
  }
  return isPaid ? <PaidRefund {...props} /> : <MarkRefunded {...props} />;
}

function PaidRefund({ order, item, onDone }: RefundProps) {
  const most = item.lineTotal - item.refunded;
  const [typed, setTyped] = useState<number | null>(null);
  const cents = Math.min(typed ?? most, most);
  const amount = formatPrice(cents);
  const { save, isSending } = useSave((key) => processStripeItemRefund(order, item.id, cents, key), {
    entry: [cents],
    hasChanges: false,
    failureTitle: 'Refund failed',
    failureMessage: 'An unexpected error occurred',
    then: onDone,
  });
  return (
    <>
      <Section title="Refund amount" hint="Defaults to full line total. Tap to enter a partial amount.">
        <MoneyRow
          label="Refund amount"
          title="Refund Amount"
          fieldKey="itemRefundAmount"
          cents={cents}
          onChange={(entered) => entered > 0 && setTyped(entered)}
        />
      </Section>
      <Button
        kind="destructive"
        label={`Refund ${amount}`}
        busy={isSending}
        disabled={cents <= 0}
        onPress={() =>
          askFirst(`Refund ${amount}?`, 'This cannot be undone.', {
            yes: 'Refund',
            isDestructive: true,
            then: save,
          })
        }
      />
    </>
  );
}

function MarkRefunded({ item, onDone }: RefundProps) {
  const { save, isSending } = useSave(() => markItemRefundedNoCharge(item.id), {
    failureTitle: 'Error',
    failureMessage: 'An unexpected error occurred',
    then: onDone,
  });
  return (
    <>
      <Text color="textSecondary">
        This order has no Stripe charge on file. Confirming will record the refund without moving any money.
      </Text>
      <Button
        kind="destructive"
        label="Mark refunded — no charge on file"
        busy={isSending}
        onPress={() =>
          askFirst(
            'Mark refunded — no charge on file?',
            'This records the refund locally without moving any money.',
            { yes: 'Mark Refunded', isDestructive: true, then: save },
          )
        }
      />
    </>
  );
}
