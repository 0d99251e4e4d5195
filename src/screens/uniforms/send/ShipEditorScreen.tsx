import { useState } from 'react';

import { formatPrice } from '@/api/uniforms/amounts';
import { resolveItemName, type UniformOrderItem } from '@/api/uniforms/items';
import type { UniformOrder } from '@/api/uniforms/order';
import { shipItems, type RecipientShift } from '@/api/uniforms/shipments';
import {
  isItemPacked,
  isItemSent,
  isItemShippable,
  ISSUE_ON_SHIFT,
  SHIP_METHODS,
} from '@/api/uniforms/status';
import { Card } from '@/components/basics/Card';
import { Button } from '@/components/basics/Button';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { usePicker } from '@/components/editors/usePicker';
import { ChoiceCard } from '@/components/fields/ChoiceCard';
import { EditableRow } from '@/components/fields/EditableRow';
import { FormFields } from '@/components/forms/FormFields';
import { useSave } from '@/components/forms/useSave';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { ScreenProps } from '@/lib/navigation/routes';
import { formatDateTime24WithTz } from '@/lib/time/time24';
import { toggled } from '@/lib/toggled';
import { countOf } from '@/lib/text/countOf';
import { spacing } from '@/theme/tokens';

import { ManagedOrder } from '../OrderFrame';
import type { UniformRoutes } from '../routes';
import { StatusBadge } from '../StatusBadge';
import { MoneyRow } from './MoneyRow';
import { shiftPicker } from './shiftPicker';

export function ShipEditorScreen({ route, navigation }: ScreenProps<UniformRoutes, 'ShipEditor'>) {
  return (
    <ManagedOrder orderId={route.params.orderId} title="Ship Order">
      {(order) => <ShipEditor order={order} onBack={navigation.goBack} />}
    </ManagedOrder>
  );
}

interface Entry {
  items: string[];
  method: string | null;
  tracking: string;
  /** In cents. */
  cost: number;
  shift: RecipientShift | null;
}

const startWith = ({ items }: UniformOrder): Entry => ({
  items: items.filter(({ status }) => isItemPacked(status) && !isItemSent(status)).map(({ id }) => id),
  method: null,
  tracking: '',
  cost: 0,
  shift: null,
});

/** Sends lines of an order by mail, or plans to hand them over. */
function ShipEditor({ order, onBack }: { order: UniformOrder; onBack: () => void }) {
  const { customer } = order;
  const [entry, setEntry] = useState(() => startWith(order));
  const change = (changes: Partial<Entry>) => setEntry((held) => ({ ...held, ...changes }));
  const shippable = order.items.filter(({ status }) => isItemShippable(status));
  // Somebody else may have sent some of the chosen items meanwhile.
  const items = entry.items.filter((id) => shippable.some((item) => item.id === id));
  const { method, tracking, cost, shift } = entry;

  const { save, isSending } = useSave(
    (id) =>
      shipItems(
        {
          order: order.bubbleId,
          items,
          method: method!,
          tracking,
          cost: cost / 100,
          shiftId: shift?.shiftId,
        },
        id,
      ),
    {
      entry: [entry, setEntry],
      draftKey: `shipment of ${order.bubbleId}`,
      isNew: true,
      failureTitle: 'Error',
      failureMessage: 'Failed to process shipment.',
      then: onBack,
    },
  );
  const pickShift = usePicker(shiftPicker, 'uniformShift', (chosen) => change({ shift: chosen }));
  const toggle = ({ id }: UniformOrderItem) => change({ items: toggled(items, id) });

  const count = countOf(items.length, 'Item');
  const isReady = items.length > 0 && method !== null;
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={
        <ScreenHeader
          title="Ship Order"
          subtitle={[`#${order.orderId}`, customer.fullName].filter(Boolean).join(' · ')}
          onBack={onBack}
        />
      }
      footer={
        <>
          {isReady && (
            <Text size="label" color="textSecondary" align="center">
              {[`${count.toLowerCase()} via ${method}`, tracking, cost > 0 && formatPrice(cost)]
                .filter(Boolean)
                .join(' · ')}
            </Text>
          )}
          <Button
            label={items.length > 0 ? `Ship ${count}` : 'Select items to ship'}
            accessibilityLabel="Ship selected items"
            missing={items.length > 0 && !method && 'Choose how to ship'}
            disabled={!isReady}
            busy={isSending}
            onPress={() => void save()}
          />
        </>
      }
    >
      <FormFields isSaving={isSending}>
        <Section title="Items to ship">
          {shippable.length === 0 && (
            <Card>
              <Text>No shippable items — all items are fulfilled, refunded, or cancelled.</Text>
            </Card>
          )}
          <Columns most={2} gapY={spacing.sm}>
            {shippable.map((item) => (
              <ChoiceCard
                key={item.id}
                isOneOfMany
                title={resolveItemName(item)}
                hint={[item.size, item.color, `Qty ${item.qty}`].filter(Boolean).join(' · ')}
                badge={<StatusBadge status={item.status} />}
                isChosen={items.includes(item.id)}
                onPress={() => toggle(item)}
              />
            ))}
          </Columns>
        </Section>
        <Section title="Ship method">
          <Columns most={2} gapY={spacing.sm}>
            {SHIP_METHODS.map((label) => (
              <ChoiceCard
                key={label}
                title={label}
                isChosen={method === label}
                onPress={() => change({ method: label, shift: label === ISSUE_ON_SHIFT ? shift : null })}
              />
            ))}
          </Columns>
        </Section>
        {method === ISSUE_ON_SHIFT && (
          <Section title="Scheduled shift">
            <EditableRow
              label="Hand off at"
              placeholder="Tap to choose a shift"
              value={
                shift?.start &&
                `${shift.eventName ?? 'Event'} · ${formatDateTime24WithTz(shift.start, shift.timeZone)}`
              }
              onPress={() => pickShift({ recipientBubbleUserId: customer.bubbleUserId ?? undefined })}
            />
          </Section>
        )}
        <Section title="Details (optional)">
          <Columns most={2} gapY={spacing.sm}>
            <TextEditorRow
              label="Tracking number"
              title="Tracking Number"
              fieldKey="shipTracking"
              value={tracking}
              placeholder="Tap to enter"
              editorPlaceholder="e.g. 1Z999AA10123456784"
              multiline={false}
              maxLength={200}
              onEdited={(text) => change({ tracking: text.trim() })}
            />
            <MoneyRow
              label="Shipping cost"
              title="Shipping Cost"
              fieldKey="shipCost"
              cents={cost}
              onChange={(cents) => change({ cost: cents })}
            />
          </Columns>
        </Section>
      </FormFields>
    </Screen>
  );
}
