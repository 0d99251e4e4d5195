/*
 * Lets a manager refund what is left of an order's payment, or cancel the order. Each button only
 * asks a question; the write starts from the answer. Both writes go through their own `useSave`,
 * but share one lock, so that neither can be started while the other is being sent.
 */
import { formatPrice } from '@/api/uniforms/amounts';
import { orderIsRefundable, refundableRest, type UniformOrder } from '@/api/uniforms/order';
import { cancelAdminOrder, processStripeOrderRefund } from '@/api/uniforms/refunds';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { useSave } from '@/components/forms/useSave';
import { askFirst } from '@/services/ask';

import { useRefundLock } from '../access';

/** Refunds or cancels the whole order. */
export function OrderManagement({ order }: { order: UniformOrder }) {
  const lock = useRefundLock(order);
  const rest = refundableRest(order);
  // Needs both a refundable order and money left, so an order that was refunded in full no longer
  // offers a refund. It also picks the wording of the cancel question.
  const canRefund = orderIsRefundable(order) && rest > 0;
  // Disables only the cancel button. Whether a refund is still possible is decided separately, by
  // `canRefund` and the lock.
  const isCancelled = order.status === 'Cancelled';
  const amount = formatPrice(rest);

  const refund = useSave((key) => processStripeOrderRefund(order, key), {
    failureTitle: 'Error',
    failureMessage: 'Refund failed.',
    // The amount returned by the refund comes first; `rest` fills in only if it is null or
    // undefined, so a returned 0 is shown as 0.
    success: (cents) => ['Refund Issued', `${formatPrice(cents ?? rest)} will be returned to the customer.`],
  });
  const cancel = useSave((key) => cancelAdminOrder(order, key), {
    failureTitle: 'Error',
    failureMessage: 'Cancel failed.',
  });

  // With 1500 left after an earlier refund of 500, the question speaks of the "remaining" amount;
  // with nothing refunded yet, of the "full" one.
  const askToRefund = () =>
    askFirst(
      'Full Refund',
      `Refund the ${order.refunded > 0 ? 'remaining' : 'full'} ${amount} to the customer? This cannot be undone.`,
      { yes: `Refund ${amount}`, isDestructive: true, then: () => refund.save() },
    );
  const askToCancel = () =>
    askFirst(
      'Cancel Order',
      canRefund ? 'Cancel this order and issue a full refund to the customer?' : 'Cancel this order?',
      {
        yes: canRefund ? 'Cancel & Refund' : 'Cancel Order',
        no: 'Back',
        isDestructive: true,
        then: () => cancel.save(),
      },
    );

  // Any reason from the refund lock, or either write under way, disables both buttons. `busy` is
  // set separately, so only the button that was used shows the activity.
  const isLocked = lock !== null || refund.isSending || cancel.isSending;
  return (
    <Card border="destructive" gap="md">
      <SectionTitle title="Order Management" />
      {lock && <Text color="textSecondary">{lock}</Text>}
      <Row wrap gap="sm">
        <Button
          kind="destructive"
          icon="cash-outline"
          label="Full Refund"
          accessibilityLabel="Issue full refund"
          busy={refund.isSending}
          disabled={!canRefund || isLocked}
          onPress={askToRefund}
        />
        <Button
          kind="destructive"
          icon="close-circle-outline"
          label={isCancelled ? 'Order Cancelled' : 'Cancel Order'}
          accessibilityLabel={isCancelled ? 'Order already cancelled' : 'Cancel order'}
          busy={cancel.isSending}
          disabled={isCancelled || isLocked}
          onPress={askToCancel}
        />
      </Row>
    </Card>
  );
}
