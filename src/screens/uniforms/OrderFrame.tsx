import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';

import { uniformOrder, type UniformOrder } from '@/api/uniforms/order';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';

import { forUniformManagers } from './access';

interface OrderFrameProps {
  orderId: string;
  /** Until the order is there. */
  title: string;
  children: (order: UniformOrder, loaded: Loaded<UniformOrder | null>) => ReactNode;
}

/** Draws its content once the order is known; until then it says what is the matter. */
export function WithOrder({ orderId, title, children }: OrderFrameProps) {
  const loaded = useLoaded(uniformOrder(orderId));
  const { goBack } = useNavigation();
  if (loaded.data) return children(loaded.data, loaded);
  return (
    <Screen header={<ScreenHeader title={title} onBack={goBack} />}>
      <NotLoaded
        {...loaded}
        failedTitle="Failed to load order"
        empty={
          <EmptyState
            icon="receipt-outline"
            title="Order not found."
            action={{ label: 'Go back', onPress: goBack }}
          />
        }
      />
    </Screen>
  );
}

/** The same for what only managers do with it. */
export const ManagedOrder = forUniformManagers(WithOrder);
