import { coming } from '@/components/screen/coming';
import { plainCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { CartScreen } from './store/CartScreen';
import { ProductDetailScreen } from './store/ProductDetailScreen';
import { UniformOrderHistoryScreen } from './store/UniformOrderHistoryScreen';
import { UniformStoreScreen } from './store/UniformStoreScreen';

/** Orders go by their legacy id. */
export type UniformRoutes = {
  UniformOrderList: { section: 'new' | 'pending' | 'onhold' | 'shipments' | 'deliveries' | 'history' };
  UniformOrderDetail: { orderId: string };
  ShipEditor: { orderId: string };
  UniformShiftPicker: { recipientBubbleUserId?: string; fieldKey: string };
  ItemRefundEditor: { orderId: string; itemId: string };
  UniformStatusPicker: { orderId: string; currentStatus: string };
  DeliveryConfirm: { orderId: string };
  UniformStore: undefined;
  ProductDetail: { productId: string };
  Cart: undefined;
  UniformOrderHistory: undefined;
  ProductCatalogAdmin: undefined;
  /** Without an id for a new product. */
  ProductEdit: { productId?: string } | undefined;
};

/** In the tab "Resources". */
export type UniformTools = { UniformManager: undefined };

export const uniformRoutes: Routes<UniformRoutes> = {
  UniformOrderList: { getComponent: coming },
  UniformOrderDetail: { getComponent: coming, getId: ({ params }) => params.orderId },
  ShipEditor: { getComponent: coming },
  UniformShiftPicker: { getComponent: coming },
  ItemRefundEditor: { getComponent: coming },
  UniformStatusPicker: { getComponent: coming },
  DeliveryConfirm: { getComponent: coming },
  UniformStore: { getComponent: () => UniformStoreScreen, options: plainCard },
  ProductDetail: { getComponent: () => ProductDetailScreen, options: plainCard },
  Cart: { getComponent: () => CartScreen, options: plainCard },
  UniformOrderHistory: { getComponent: () => UniformOrderHistoryScreen, options: plainCard },
  ProductCatalogAdmin: { getComponent: coming, options: plainCard },
  ProductEdit: { getComponent: coming, options: plainCard },
};

export const uniformTools: Routes<UniformTools> = { UniformManager: { getComponent: coming } };
