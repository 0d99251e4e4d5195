import type { ReactNode } from 'react';

import { uniformOrder, type UniformOrder } from '@/api/uniforms/order';
import { NoRecord } from '@/components/screen/NoRecord';
import { useLoaded, type Loaded } from '@/contexts/data/useLoaded';

import { forUniformManagers } from './access';

interface OrderFrameProps {
  orderId: string;
  /** The screen's title until the order is loaded. */
  title: string;
  children: (order: UniformOrder, loaded: Loaded<UniformOrder | null>) => ReactNode;
}

/** Draws its content once the order is loaded. Before that, it shows the loading or what went wrong. */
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

/** Like `WithOrder`, but only for uniform managers. */
export const ManagedOrder = forUniformManagers(WithOrder);
