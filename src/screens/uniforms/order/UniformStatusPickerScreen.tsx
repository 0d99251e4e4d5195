import { replaceInOrder, type UniformOrder } from '@/api/uniforms/order';
import { normalizeStatus, ORDER_STATUSES, statusColor, type OrderStatus } from '@/api/uniforms/status';
import { Column, Disc } from '@/components/basics/Box';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { useSending } from '@/components/forms/useSending';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';

import { ManagedOrder } from '../OrderFrame';
import type { UniformRoutes } from '../routes';

type Props = ScreenProps<UniformRoutes, 'UniformStatusPicker'>;

/** Sets the order's status, whatever the status of its items. This refunds nothing. */
export function UniformStatusPickerScreen({ route, navigation }: Props) {
  return (
    <ManagedOrder orderId={route.params.orderId} title="Order Status">
      {(order) => (
        <Screen header={<ScreenHeader title="Order Status" onBack={navigation.goBack} />}>
          <Statuses
            order={order}
            current={route.params.currentStatus}
            onDone={ifStillHere(navigation, navigation.goBack)}
          />
        </Screen>
      )}
    </ManagedOrder>
  );
}

interface StatusesProps {
  order: UniformOrder;
  current: string;
  onDone: () => void;
}

function Statuses({ order, current, onDone }: StatusesProps) {
  const { isSending, run } = useSending();
  const choose = (status: OrderStatus) =>
    // If the status has changed meanwhile, the manager is asked first: a colleague may have cancelled the order and refunded
    // its buyer.
    void run(() => replaceInOrder(order.id, { status }, { status: current }).then(onDone), {
      failureTitle: 'Error',
      failureMessage: 'Failed to update status',
    });
  return (
    <Column gap="sm" role="radiogroup" aria-label="Order Status">
      {ORDER_STATUSES.map((status) => (
        <ChoiceCard
          key={status}
          title={status}
          left={<Disc size={12} background={statusColor(status)} />}
          color="accent"
          isChosen={normalizeStatus(current) === status}
          disabled={isSending}
          onPress={() => choose(status)}
        />
      ))}
    </Column>
  );
}
