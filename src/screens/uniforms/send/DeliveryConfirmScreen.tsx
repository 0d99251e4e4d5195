import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import { fetchScannedPerson } from '@/api/digitalId';
import { resolveItemName, type UniformOrderItem } from '@/api/uniforms/items';
import { nextHandoff, type UniformOrder, type UniformShipment } from '@/api/uniforms/order';
import { confirmDelivery } from '@/api/uniforms/shipments';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { CodeScanner } from '@/components/codes/CodeScanner';
import { useSending } from '@/components/forms/useSending';
import { NoRecord } from '@/components/screen/NoRecord';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { readDigitalId } from '@/lib/digitalId';
import type { LegacyUserId } from '@/lib/ids';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';

import { describeHandoff } from '../manage/OrderListCard';
import { ManagedOrder } from '../OrderFrame';
import type { UniformRoutes } from '../routes';

/** Confirms that a buyer has received their uniforms, for the next hand-off only. */
export function DeliveryConfirmScreen({ route, navigation }: ScreenProps<UniformRoutes, 'DeliveryConfirm'>) {
  return (
    <ManagedOrder orderId={route.params.orderId} title="Confirm Delivery">
      {(order) => {
        const handoff = nextHandoff(order.shipments);
        if (handoff) return <Confirm order={order} handoff={handoff} onBack={navigation.goBack} />;
        return (
          <NoRecord
            title="Confirm Delivery"
            icon="checkmark-done-outline"
            missing="Nothing is left to hand over"
          />
        );
      }}
    </ManagedOrder>
  );
}

interface ConfirmProps {
  order: UniformOrder;
  handoff: UniformShipment;
  onBack: () => void;
}

function Confirm({ order, handoff, onBack }: ConfirmProps) {
  const navigation = useNavigation();
  const { customer } = order;
  const [isScanning, setScanning] = useState(false);
  const { isSending, run } = useSending();
  const items = order.items.filter(
    ({ id, bubbleId }) =>
      handoff.itemsContained.includes(id) || (bubbleId !== null && handoff.itemsContained.includes(bubbleId)),
  );

  const confirm = (recipient?: LegacyUserId) =>
    void run(
      () => confirmDelivery({ shipmentId: handoff.id, method: recipient ? 'scan' : 'manual', recipient }),
      {
        failureTitle: 'Error',
        failureMessage: 'Failed to confirm delivery',
        then: ifStillHere(navigation, onBack),
      },
    );

  async function read(code: string) {
    const card = readDigitalId(code);
    if ('fault' in card) return tellOfWrongCode(() => setScanning(false));
    const isRecipient = card.uid === customer.bubbleUserId;
    const name = isRecipient ? '' : await nameOf(card.uid);
    setScanning(false);
    if (isRecipient) return confirm(card.uid);
    askFirst(
      'ID Mismatch',
      `The scanned ID (${name}) doesn't match ${customer.fullName || 'the recipient'}. Confirm delivery anyway?`,
      { yes: 'Confirm Anyway', isDestructive: true, then: () => confirm(card.uid) },
    );
  }

  if (isScanning) {
    return (
      <CodeScanner
        title="Scan Recipient ID"
        reason="Camera access is needed to scan Digital IDs."
        instruction="Point at the recipient's Digital ID QR code"
        busyLabel="Verifying ID…"
        onCode={read}
        onClose={() => setScanning(false)}
      />
    );
  }
  const planned = describeHandoff(handoff);
  return (
    <Screen
      header={
        <ScreenHeader
          title="Confirm Delivery"
          subtitle={`Order #${order.orderId}`}
          onBack={onBack}
          rightIcon="receipt-outline"
          rightLabel="Open order"
          onRightPress={() => navigation.navigate('UniformOrderDetail', { orderId: order.bubbleId })}
        />
      }
      footer={
        <>
          <Button
            icon="qr-code-outline"
            label="Scan Digital ID"
            accessibilityLabel="Scan recipient's Digital ID to confirm delivery"
            disabled={isSending}
            onPress={() => setScanning(true)}
          />
          <Button
            kind="secondary"
            label="Mark Delivered Manually"
            busy={isSending}
            onPress={() =>
              askFirst(
                'Confirm Delivery',
                `Mark the order for ${customer.fullName || 'this recipient'} as delivered manually?`,
                { yes: 'Confirm', isDestructive: true, then: confirm },
              )
            }
          />
        </>
      }
    >
      <Section title="Recipient">
        <Card>
          <Text size="heading" weight="semiBold">
            {customer.fullName || 'Unknown recipient'}
          </Text>
          {planned !== '' && <Text color="textSecondary">{planned}</Text>}
        </Card>
      </Section>
      <Section title="Items to deliver">
        <Card gap="md">
          {items.length === 0 && <Text>No items listed</Text>}
          {items.map((item) => (
            <ItemLine key={item.id} item={item} />
          ))}
        </Card>
      </Section>
    </Screen>
  );
}

function ItemLine({ item }: { item: UniformOrderItem }) {
  const choices = [item.size, item.color].filter(Boolean).join(' · ');
  return (
    <Row gap="md" accessible>
      <Column fill gap={2}>
        <Text weight="medium">{resolveItemName(item)}</Text>
        {choices !== '' && (
          <Text size="label" color="textSecondary">
            {choices}
          </Text>
        )}
      </Column>
      <Text size="action" weight="bold">{`×${item.qty}`}</Text>
    </Row>
  );
}

/** Resolves once the user has read the message. Otherwise the camera would report the same code again at once. */
function tellOfWrongCode(close: () => void): Promise<void> {
  return new Promise((resolve) =>
    showAlert('Invalid QR Code', "This doesn't appear to be a valid Halvoric ID.", [
      { text: 'Try Again', onPress: () => resolve() },
      {
        text: 'Cancel',
        style: 'cancel',
        onPress() {
          close();
          resolve();
        },
      },
    ]),
  );
}

const nameOf = (userId: LegacyUserId): Promise<string> =>
  fetchScannedPerson(userId).then(
    ({ fullName }) => fullName || 'Unknown',
    () => 'Unknown',
  );
