import type { UniformOrderItem } from '@/api/uniforms/items';
import { myOrders, type MyUniformOrder } from '@/api/uniforms/myOrders';
import type { UserProfile } from '@/api/userProfile';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Divider } from '@/components/basics/Divider';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { SectionCard } from '@/components/screen/SectionCard';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { OldDataLine } from '@/components/states/OldDataLine';
import { useLoaded } from '@/contexts/data/useLoaded';
import { formatDay } from '@/lib/time/days';

/** What the user has ordered in the uniform store, and how far each item is. */
export function OrdersTab({ profile }: { profile: UserProfile }) {
  const loaded = useLoaded(myOrders(profile.id));
  const { data: orders, oldSince } = loaded;
  return (
    <SectionCard title="My Orders" subtitle="Track your uniform and equipment orders.">
      <OldDataLine since={oldSince} />
      {orders?.length ? (
        [...orders].sort(newestFirst).map((order) => <OrderCard key={order.id} order={order} />)
      ) : (
        <NotLoaded
          {...loaded}
          empty={
            <EmptyState
              icon="bag-outline"
              title="No orders yet"
              message="Your uniform and equipment orders will appear here"
            />
          }
        />
      )}
    </SectionCard>
  );
}

/** Sorts by the day of the order, since older orders were added to the store's table later. */
const newestFirst = (a: MyUniformOrder, b: MyUniformOrder) =>
  (b.createdDate ?? '').localeCompare(a.createdDate ?? '');

function OrderCard({ order }: { order: MyUniformOrder }) {
  const { orderId, bubbleId, createdDate, items } = order;
  return (
    <Column background="card" border radius="md" style={{ overflow: 'hidden' }}>
      <Row wrap justify="between" gap="sm" pad="md">
        <Text shrink weight="semiBold" heading={2}>
          {`Order ${orderId || bubbleId.slice(-6)}`}
        </Text>
        <Text size="label" color="textSecondary">
          {formatDay(createdDate ?? '', 'Jan 5, 2026')}
        </Text>
      </Row>
      <Divider inset={0} />
      {items.length === 0 && <ItemLine icon="cube-outline" title="Order items loading…" />}
      {items.map((item) => (
        <OrderItemCard key={item.id} item={item} />
      ))}
    </Column>
  );
}

function OrderItemCard({ item }: { item: UniformOrderItem }) {
  const { productName, item: product, size, qty, status } = item;
  return (
    <ItemLine
      icon="shirt-outline"
      title={productName ?? `Item ${product.slice(-4)}`}
      details={size ? `Size: ${size} | Qty: ${qty}` : `Qty: ${qty}`}
      status={status}
    />
  );
}

interface ItemLineProps {
  icon: IconName;
  title: string;
  details?: string;
  status?: string;
}

function ItemLine({ icon, title, details, status }: ItemLineProps) {
  return (
    <Row wrap gap="sm" padX="md" padY={12}>
      <Icon name={icon} color="iconSecondary" />
      <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 140 }}>
        <Text weight="medium">{title}</Text>
        {details && (
          <Text size="label" color="textSecondary">
            {details}
          </Text>
        )}
      </Column>
      {status && <Badge capitals icon="ellipse" label={status} tone={getStatusColor(status)} />}
    </Row>
  );
}

function getStatusColor(status: string): ColorValue {
  switch (status.toLowerCase()) {
    case 'delivered':
      return 'orderFulfilled';
    case 'shipped':
      return '#2659D2';
    case 'processing':
    case 'pending':
      return 'orderPending';
    case 'cancelled':
      return 'orderCancelled';
    default:
      return 'textMuted';
  }
}
