import { plainCard } from '@/lib/navigation/presentations';
import type { Routes } from '@/lib/navigation/routes';

import { ProductCatalogAdminScreen } from './catalog/ProductCatalogAdminScreen';
import { ProductEditScreen } from './catalog/ProductEditScreen';
import { UniformManagerScreen } from './manage/UniformManagerScreen';
import { UniformOrderListScreen } from './manage/UniformOrderListScreen';
import { UniformOrderDetailScreen } from './order/UniformOrderDetailScreen';
import { UniformStatusPickerScreen } from './order/UniformStatusPickerScreen';
import { DeliveryConfirmScreen } from './send/DeliveryConfirmScreen';
import { ItemRefundEditorScreen } from './send/ItemRefundEditorScreen';
import { ShipEditorScreen } from './send/ShipEditorScreen';
import { UniformShiftPickerScreen } from './send/UniformShiftPickerScreen';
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
  /** Without an id, the form is for a new product. */
  ProductEdit: { productId?: string } | undefined;
};

/** Screens in the tab "Resources". */
export type UniformTools = { UniformManager: undefined };

export const uniformRoutes: Routes<UniformRoutes> = {
  UniformOrderList: { getComponent: () => UniformOrderListScreen },
  UniformOrderDetail: { getComponent: () => UniformOrderDetailScreen, getId: ({ params }) => params.orderId },
  ShipEditor: { getComponent: () => ShipEditorScreen },
  UniformShiftPicker: { getComponent: () => UniformShiftPickerScreen },
  ItemRefundEditor: { getComponent: () => ItemRefundEditorScreen },
  UniformStatusPicker: { getComponent: () => UniformStatusPickerScreen },
  DeliveryConfirm: { getComponent: () => DeliveryConfirmScreen },
  UniformStore: { getComponent: () => UniformStoreScreen, options: plainCard },
  ProductDetail: { getComponent: () => ProductDetailScreen, options: plainCard },
  Cart: { getComponent: () => CartScreen, options: plainCard },
  UniformOrderHistory: { getComponent: () => UniformOrderHistoryScreen, options: plainCard },
  ProductCatalogAdmin: { getComponent: () => ProductCatalogAdminScreen, options: plainCard },
  ProductEdit: { getComponent: () => ProductEditScreen, options: plainCard },
};

export const uniformTools: Routes<UniformTools> = {
  UniformManager: { getComponent: () => UniformManagerScreen },
};
