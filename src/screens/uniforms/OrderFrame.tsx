import type { ReactNode } from 'react';

import { uniformOrder, type UniformOrder } from '@/api/uniforms/order';
import { NoRecord } from '@/components/screen/NoRecord';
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
  if (loaded.data) return children(loaded.data, loaded);
  return (
    <NoRecord
      title={title}
      icon="receipt-outline"
      missing="Order not found."
      loaded={{ ...loaded, failedTitle: 'Failed to load order' }}
    />
  );
}

/** The same for what only managers do with it. */
export const ManagedOrder = forUniformManagers(WithOrder);
