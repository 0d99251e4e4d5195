import { formatPrice } from '@/api/uniforms/amounts';
import { isOffered, lineTotalCents, type CartItem } from '@/api/uniforms/cart';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useCart } from '@/contexts/uniforms/CartProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { openPaymentPage } from '@/services/paymentPage';

import type { UniformRoutes } from '../routes';

export function CartScreen({ navigation }: ScreenProps<UniformRoutes, 'Cart'>) {
  const { items, subtotalCents, checkout } = useCart();
  const { isSending, run } = useSending();

  const handleCheckout = () =>
    run(
      async () => {
        const address = await checkout();
        return address && openPaymentPage(address);
      },
      { failureTitle: 'Checkout error', failureMessage: 'Something went wrong' },
    );

  const header = <ScreenHeader title="Cart" onBack={navigation.goBack} />;
  if (items.length === 0) {
    const browse = () => navigation.navigate('UniformStore', undefined, { pop: true });
    return (
      <Screen header={header}>
        <EmptyState
          icon="bag-outline"
          title="Your cart is empty"
          action={{ label: 'Browse Store', onPress: browse }}
        />
      </Screen>
    );
  }
  return (
    <Screen
      header={header}
      footer={
        <>
          <Row justify="between" gap="md">
            <Text size="action" weight="semiBold">
              Subtotal
            </Text>
            <Text size="heading" weight="bold">
              {formatPrice(subtotalCents)}
            </Text>
          </Row>
          <Text size="note" color="textSecondary">
            Shipping calculated at checkout
          </Text>
          <Button
            label={isSending ? 'Opening Checkout…' : 'Proceed to Checkout'}
            busy={isSending}
            missing={!items.every(isOffered) && 'Remove unavailable items first.'}
            onPress={() => void handleCheckout()}
          />
        </>
      }
    >
      {items.map((item) => (
        <CartItemRow key={JSON.stringify([item.product.id, item.size, item.color])} item={item} />
      ))}
    </Screen>
  );
}

function CartItemRow({ item }: { item: CartItem }) {
  const { setQty } = useCart();
  const { product, size, color, qty } = item;
  const choice = [size, color].filter(Boolean).join(' · ');
  const name = [product.name, size, color].filter(Boolean).join(', ');
  const change = (wanted: number) => setQty(product.id, size, color, wanted);
  return (
    <Card isRow wrap justify="between">
      <Column gap="xs" style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 }}>
        <Text weight="semiBold" numberOfLines={2}>
          {product.name}
        </Text>
        {choice ? (
          <Text size="label" color="textSecondary">
            {choice}
          </Text>
        ) : null}
        {isOffered(item) ? (
          <Text weight="medium">{formatPrice(lineTotalCents(item))}</Text>
        ) : (
          <Text size="label" weight="medium" color="destructive">
            No longer available
          </Text>
        )}
      </Column>
      <Row gap="xs">
        <IconButton
          icon={qty === 1 ? 'trash-outline' : 'remove'}
          color={qty === 1 ? 'destructive' : undefined}
          label={qty === 1 ? `Remove: ${name}` : `One less: ${name}`}
          onPress={() => change(qty - 1)}
        />
        <Text aria-live="polite" align="center" weight="semiBold" style={{ minWidth: 32 }}>
          {qty}
        </Text>
        <IconButton icon="add" label={`One more: ${name}`} onPress={() => change(qty + 1)} />
      </Row>
    </Card>
  );
}
