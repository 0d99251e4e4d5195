import { formatPrice } from '@/api/uniforms/amounts';
import { myOrders, type MyUniformOrder } from '@/api/uniforms/myOrders';
import { Badge } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { TouchableCard } from '@/components/basics/TouchableCard';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useCart } from '@/contexts/uniforms/CartProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDayLocally } from '@/lib/time/days';
import { countOf } from '@/lib/text/countOf';
import type { ThemeColor } from '@/theme/tokens';

import type { UniformRoutes } from '../routes';

const STATUS_COLORS: Partial<Record<string, ThemeColor>> = {
  Pending: 'orderPending',
  Processing: 'orderPending',
  Shipped: 'orderFulfilled',
  Delivered: 'orderFulfilled',
  Cancelled: 'orderCancelled',
  Refunded: 'orderCancelled',
};

/** What the user has ordered in the uniform store. */
export function UniformOrderHistoryScreen({ navigation }: ScreenProps<UniformRoutes, 'UniformOrderHistory'>) {
  const { user } = useAuth();
  const orders = useLoaded(user && myOrders(user.userId));
  // After a payment, this is the first screen. What was paid leaves the cart here, before the office changes the order.
  useCart();
  const shop = () => navigation.navigate('UniformStore', undefined, { pop: true });
  return (
    <Screen scroll={false} header={<ScreenHeader title="My Orders" onBack={navigation.goBack} />}>
      <LoadedList
        {...orders}
        isDense
        keyOf={({ id }) => id}
        renderItem={(order) => (
          <OrderRow
            order={order}
            onPress={() => navigation.navigate('UniformOrderDetail', { orderId: order.bubbleId })}
          />
        )}
        failedTitle="Failed to load orders"
        empty={
          <EmptyState
            icon="receipt-outline"
            title="No orders yet"
            action={{ label: 'Shop Now', onPress: shop }}
          />
        }
      />
    </Screen>
  );
}

interface OrderRowProps {
  order: MyUniformOrder;
  onPress: () => void;
}

function OrderRow({ order, onPress }: OrderRowProps) {
  const { orderId, status, createdAt, orderTotal, items } = order;
  const pieces = items.reduce((sum, { qty }) => sum + qty, 0);
  return (
    <TouchableCard onPress={onPress}>
      <Row gap="sm">
        <Row fill wrap gap="sm">
          <TextRoom gap={2}>
            <Text weight="semiBold">{`Order #${orderId || '—'}`}</Text>
            <Text size="label" color="textSecondary">
              {`${formatDayLocally(createdAt, '1/5/2026')} · ${countOf(pieces, 'item')}`}
            </Text>
            <Text weight="medium">{formatPrice(orderTotal)}</Text>
          </TextRoom>
          <Badge label={status} tone={STATUS_COLORS[status] ?? 'textMuted'} />
        </Row>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </TouchableCard>
  );
}
