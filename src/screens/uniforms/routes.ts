import { ComingScreen } from '../../components/screen/ComingScreen';
import { plainCard } from '../../lib/navigation/presentations';
import type { Routes } from '../../lib/navigation/routes';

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
  UniformOrderList: { getComponent: () => ComingScreen },
  UniformOrderDetail: { getComponent: () => ComingScreen, getId: ({ params }) => params.orderId },
  ShipEditor: { getComponent: () => ComingScreen },
  UniformShiftPicker: { getComponent: () => ComingScreen },
  ItemRefundEditor: { getComponent: () => ComingScreen },
  UniformStatusPicker: { getComponent: () => ComingScreen },
  DeliveryConfirm: { getComponent: () => ComingScreen },
  UniformStore: { getComponent: () => ComingScreen, options: plainCard },
  ProductDetail: { getComponent: () => ComingScreen, options: plainCard },
  Cart: { getComponent: () => ComingScreen, options: plainCard },
  UniformOrderHistory: { getComponent: () => ComingScreen, options: plainCard },
  ProductCatalogAdmin: { getComponent: () => ComingScreen, options: plainCard },
  ProductEdit: { getComponent: () => ComingScreen, options: plainCard },
};

export const uniformTools: Routes<UniformTools> = { UniformManager: { getComponent: () => ComingScreen } };
