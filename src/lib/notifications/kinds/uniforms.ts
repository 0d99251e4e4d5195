/*
 * Opens the uniform order that the notification names, or the list of new orders if the id is
 * missing or empty.
 */
import { kinds } from './kind';

export const uniformKinds = kinds({
  new_uniform_order: {
    category: 'uniform',
    icon: 'notifications',
    tier: 'muted',
    fields: ['orderId'],
    choice: null,
    open: ({ orderId }) =>
      orderId
        ? { screen: 'UniformOrderDetail', params: { orderId } }
        : { screen: 'UniformOrderList', params: { section: 'new' } },
  },
});
