import { useState } from 'react';

import { isItemShippable, isOrderOver, packProgress } from '@/api/uniforms/status';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import type { ScreenProps } from '@/lib/navigation/routes';

import { useCanManage } from '../access';
import { WithOrder } from '../OrderFrame';
import type { UniformRoutes } from '../routes';
import { DetailsTab } from './DetailsTab';
import { PackTab } from './PackTab';

const TABS = [
  { key: 'pack', label: 'Items' },
  { key: 'details', label: 'Details' },
] as const;

/** One order: managers pack and send it here, its buyer only looks. */
export function UniformOrderDetailScreen({
  route,
  navigation,
}: ScreenProps<UniformRoutes, 'UniformOrderDetail'>) {
  const { orderId } = route.params;
  const canManage = useCanManage();
  const [tab, setTab] = useState('pack');
  return (
    <WithOrder orderId={orderId} title="Order">
      {(order, loaded) => {
        const { packable, packed, done } = packProgress(order.items);
        const left = packable - packed;
        const canShip =
          canManage &&
          !isOrderOver(order.status) &&
          order.items.some(({ status }) => isItemShippable(status));
        return (
          <Screen
            scroll={tab === 'details'}
            maxWidth={FRAME_WIDTHS.wide}
            onRefresh={loaded.refresh}
            refreshing={loaded.isRefreshing}
            oldSince={loaded.oldSince}
            header={
              <Column background="surface">
                <ScreenHeader
                  title={`Order #${order.orderId}`}
                  subtitle={order.customer.fullName ?? order.customer.email ?? undefined}
                  onBack={navigation.goBack}
                />
                <TabSelector tabs={TABS} activeTab={tab} onTabPress={setTab} />
              </Column>
            }
            footer={
              tab === 'pack' &&
              canShip && (
                <Button
                  label={done ? 'Ship' : `${left} left to pack`}
                  accessibilityLabel={done ? 'Ship order' : `${left} items left to pack`}
                  disabled={!done}
                  onPress={() => navigation.navigate('ShipEditor', { orderId })}
                />
              )
            }
          >
            {tab === 'pack' ? (
              <PackTab order={order} loaded={loaded} canManage={canManage} />
            ) : (
              <DetailsTab order={order} canManage={canManage} />
            )}
          </Screen>
        );
      }}
    </WithOrder>
  );
}
