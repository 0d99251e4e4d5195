/*
 * Shows one order in two tabs and, on the items tab, gives a manager the button that leads to
 * shipping. `WithOrder` supplies the stored order, and `usePacking` supplies the items as packing
 * stands now. The two are merged once, so the list, the details and the button all work from the
 * same items. Ticking an item goes back up to `toggle`, and the new items come down again through
 * that merged order.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import type { UniformOrder } from '@/api/uniforms/order';
import { isItemShippable, isOrderOver, packProgress } from '@/api/uniforms/status';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import type { Loaded } from '@/contexts/data/useLoaded';
import type { ScreenProps } from '@/lib/navigation/routes';

import { useCanManage } from '../access';
import { WithOrder } from '../OrderFrame';
import type { UniformRoutes } from '../routes';
import { DetailsTab } from './DetailsTab';
import { PackTab } from './PackTab';
import { usePacking } from './usePacking';

/** One order: managers pack and send it here, its buyer only looks. */
export function UniformOrderDetailScreen({ route }: ScreenProps<UniformRoutes, 'UniformOrderDetail'>) {
  return (
    <WithOrder orderId={route.params.orderId} title="Order">
      {(order, loaded) => <OrderPage stored={order} loaded={loaded} />}
    </WithOrder>
  );
}

/**
 * The keys are compared as plain strings in the page below, so renaming one means changing those
 * comparisons too.
 */
const TABS = [
  { key: 'pack', label: 'Items' },
  { key: 'details', label: 'Details' },
] as const;

interface OrderPageProps {
  stored: UniformOrder;
  loaded: Loaded<UniformOrder | null>;
}

function OrderPage({ stored, loaded }: OrderPageProps) {
  const { goBack } = useNavigation();
  const canManage = useCanManage();
  const [tab, setTab] = useState('pack');
  const { items, toggle, isPacking } = usePacking(stored);
  // The order of the spread matters: `items` from `usePacking` must replace the stored ones, or
  // ticks would not show in the tabs and the button.
  const order = { ...stored, items };
  // The page scrolls only for the details, as the items tab brings its own list. The footer is
  // left out on the details tab and for those who can't manage orders.
  return (
    <Screen
      {...loaded}
      scroll={tab === 'details'}
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <Column background="surface">
          <ScreenHeader
            title={`Order #${order.orderId}`}
            subtitle={order.customer.fullName ?? order.customer.email ?? undefined}
            onBack={goBack}
          />
          <TabSelector tabs={TABS} activeTab={tab} onTabPress={setTab} />
        </Column>
      }
      footer={tab === 'pack' && canManage && <ShipButton order={order} isPacking={isPacking} />}
    >
      {tab === 'pack' ? (
        <PackTab
          order={order}
          loaded={loaded}
          canManage={canManage}
          onTogglePack={(item) => void toggle(item)}
        />
      ) : (
        <DetailsTab order={order} canManage={canManage} />
      )}
    </Screen>
  );
}

/** Opens the form for a shipment, once the server knows all items as packed: the form begins with them. */
function ShipButton({ order, isPacking }: { order: UniformOrder; isPacking: boolean }) {
  const { navigate } = useNavigation();
  const { packable, packed, done } = packProgress(order.items);
  // With 5 packable items and 3 of them packed, the button reads "2 left to pack" and stays
  // disabled.
  const left = packable - packed;
  // Being done covers both packed and sent items, so this also checks that nothing is left to
  // ship. One packed item that can still be shipped turns the label from "All sent" to "Ship".
  const isAllSent = done && !order.items.some(({ status }) => isItemShippable(status));
  // `busy` applies only once everything is ticked: while items are left, the button is disabled
  // anyway, and its count stays readable during each tick.
  return (
    <Button
      label={isAllSent ? 'All sent' : done ? 'Ship' : `${left} left to pack`}
      accessibilityLabel={isAllSent ? 'All sent' : done ? 'Ship order' : `${left} items left to pack`}
      busy={done && isPacking}
      disabled={!done || isAllSent || isOrderOver(order.status)}
      onPress={() => navigate('ShipEditor', { orderId: order.bubbleId })}
    />
  );
}
