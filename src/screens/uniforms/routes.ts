import { comingScreen } from '../../components/comingScreen';
import { plainCard } from '../../lib/presentations';
import type { Routes } from '../../lib/routes';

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
  UniformOrderList: { getComponent: comingScreen },
  UniformOrderDetail: { getComponent: comingScreen, getId: ({ params }) => params.orderId },
  ShipEditor: { getComponent: comingScreen },
  UniformShiftPicker: { getComponent: comingScreen },
  ItemRefundEditor: { getComponent: comingScreen },
  UniformStatusPicker: { getComponent: comingScreen },
  DeliveryConfirm: { getComponent: comingScreen },
  UniformStore: { getComponent: comingScreen, options: plainCard },
  ProductDetail: { getComponent: comingScreen, options: plainCard },
  Cart: { getComponent: comingScreen, options: plainCard },
  UniformOrderHistory: { getComponent: comingScreen, options: plainCard },
  ProductCatalogAdmin: { getComponent: comingScreen, options: plainCard },
  ProductEdit: { getComponent: comingScreen, options: plainCard },
};

export const uniformTools: Routes<UniformTools> = { UniformManager: { getComponent: comingScreen } };
