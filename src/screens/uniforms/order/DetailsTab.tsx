/*
 * Lays out the details of one order as cards and, for a manager, turns some of them into starting
 * points for edits. The order comes in as a prop and goes down to each section unchanged; the
 * sections keep no copy of it. Writes leave by two ways: the address, the notes and new history
 * entries are saved from here, while status, shipments and deliveries are handled by other screens
 * that get the order's `bubbleId`. A saved address or note text also adds a line to the history,
 * after the save itself.
 */
import { useNavigation } from '@react-navigation/native';
import { useCallback } from 'react';

import { formatPrice } from '@/api/uniforms/amounts';
import {
  insertAdminOrderLog,
  nextHandoff,
  notRefunded,
  saveOrderText,
  type OrderLogEntry,
  type UniformOrder,
  type UniformShipment,
} from '@/api/uniforms/order';
import { isCarrierMethod, ISSUE_ON_SHIFT, isOrderOver, normalizeStatus } from '@/api/uniforms/status';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Section } from '@/components/basics/SectionTitle';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { SavedTextRow, useSavedText } from '@/components/editors/SavedTextRow';
import { findSentNote } from '@/components/editors/unsavedText';
import { FieldError } from '@/components/fields/FieldFrame';
import { Columns } from '@/components/screen/Columns';
import { useFoundDrafts } from '@/contexts/data/useFoundDrafts';
import { randomUuid } from '@/lib/randomUuid';
import { formatDateShort, formatLogTimestamp24 } from '@/lib/time/time24';
import type { OwnText } from '@/services/data/sharedText';
import { newRecordIds } from '@/services/unsent/newRecordIds';

import { describeHandoff, NotRefunded } from '../manage/OrderListCard';
import { StatusBadge } from '../StatusBadge';
import { CustomerCard } from './CustomerCard';
import { noteInHistory } from './ItemActions';
import { OrderManagement } from './OrderManagement';

interface DetailsTabProps {
  order: UniformOrder;
  /**
   * Decides between editing and reading in each section below. It changes what is offered and some
   * of the wording, while the order shown is the same.
   */
  canManage: boolean;
}

/** Whose order it is, where it goes, and what has been done about it. */
export function DetailsTab({ order, canManage }: DetailsTabProps) {
  return (
    <>
      <Text color="textSecondary">
        {order.createdDate
          ? `Order created ${formatDateShort(order.createdDate)} · Local`
          : 'Order date unavailable'}
      </Text>
      <Columns most={2}>
        <Section title="Customer">
          <CustomerCard customer={order.customer} />
        </Section>
        <Section title="Order Details">
          <Facts order={order} canManage={canManage} />
        </Section>
        <Section title="Shipments">
          <Shipments order={order} canManage={canManage} />
        </Section>
        <Section title="History">
          <History order={order} canManage={canManage} />
        </Section>
      </Columns>
      {canManage && <OrderManagement order={order} />}
    </>
  );
}

/**
 * A manager gets a tappable status and editable rows; others get plain facts, with a blank address
 * replaced by the placeholder words. The spoken label uses the normalized status, but the picker
 * receives the status exactly as the order holds it.
 */
function Facts({ order, canManage }: DetailsTabProps) {
  const { navigate } = useNavigation();
  const { status, shippingAddress, notes, stripePaymentIntentId } = order;
  // Serves both text rows, which differ only in the column and in the history line. The result of
  // `saveOrderText` goes back to the row, so the row learns whether its text was stored.
  async function saveText(column: 'notes' | 'shipping_address', mine: OwnText, log: string) {
    const isSaved = await saveOrderText(order, column, mine);
    // The history line is written only after a successful save, so the history doesn't report a
    // change that wasn't made. It isn't awaited: `noteInHistory` catches a rejected insert itself,
    // and a slow or failed history write must not hold up or change the result of the save.
    if (isSaved) void noteInHistory(order, log);
    return isSaved;
  }

  return (
    <Card>
      {canManage ? (
        <Touchable
          accessibilityLabel={`Order status: ${normalizeStatus(status)}. Tap to change.`}
          onPress={() => navigate('UniformStatusPicker', { orderId: order.bubbleId, currentStatus: status })}
        >
          <Status status={status}>
            <Icon name="chevron-forward" color="textSecondary" />
          </Status>
        </Touchable>
      ) : (
        <Status status={status} />
      )}
      <NotRefunded cents={notRefunded(order)} />
      {canManage ? (
        <>
          <SavedTextRow
            label="Ship to"
            title="Shipping Address"
            fieldKey="orderAddress"
            draftKey={`text of order ${order.bubbleId}: address`}
            value={shippingAddress ?? ''}
            placeholder="No shipping address on file"
            maxLength={2000}
            isWhole
            save={(address) => saveText('shipping_address', address, 'Shipping address updated.')}
            failureMessage="Failed to update shipping address."
          />
          <SavedTextRow
            label="Notes"
            title="Order Notes"
            fieldKey="orderNotes"
            draftKey={`text of order ${order.bubbleId}: notes`}
            value={notes ?? ''}
            placeholder="No notes — tap to add"
            maxLength={20_000}
            save={(written) => saveText('notes', written, 'Order notes updated.')}
            failureMessage="Failed to save notes."
          />
        </>
      ) : (
        <>
          <Fact label="Ship to" value={shippingAddress?.trim() || 'No shipping address on file'} />
          {notes?.trim() && <Fact label="Notes" value={notes.trim()} />}
        </>
      )}
      {stripePaymentIntentId && <Fact label="Payment Ref" value={stripePaymentIntentId} isOneLine />}
    </Card>
  );
}

/**
 * `children` sit at the end of the row, after the column that fills it. The manager's version puts
 * a chevron there to show that the row can be tapped.
 */
function Status({ status, children }: { status: string; children?: React.ReactNode }) {
  return (
    <Row gap="sm" style={{ minHeight: 56 }}>
      <Column fill gap="xs">
        <Text size="caption" weight="semiBold" color="textSecondary" capitals>
          Status
        </Text>
        <StatusBadge status={status} />
      </Column>
      {children}
    </Row>
  );
}

/**
 * `accessible` joins label and value into one element, so a screen reader reads them together.
 * With `isOneLine`, a long value such as a payment reference is cut off after one line instead of
 * wrapping.
 */
function Fact({ label, value, isOneLine }: { label: string; value: string; isOneLine?: boolean }) {
  return (
    <Column gap={2} padY="xs" accessible>
      <Text size="caption" weight="semiBold" color="textSecondary" capitals>
        {label}
      </Text>
      <Text numberOfLines={isOneLine ? 1 : undefined}>{value}</Text>
    </Column>
  );
}

/**
 * Confirming a delivery takes three things: a manager, an order that isn't over, and a shipment
 * that `nextHandoff` picks from the list. The button passes on only the order, not that shipment.
 */
function Shipments({ order, canManage }: DetailsTabProps) {
  const { navigate } = useNavigation();
  return (
    <Card gap="md">
      {order.shipments.length === 0 && <Text color="textSecondary">No shipments recorded yet.</Text>}
      {order.shipments.map((shipment) => (
        <Shipment key={shipment.id} shipment={shipment} canManage={canManage} />
      ))}
      {canManage && !isOrderOver(order.status) && nextHandoff(order.shipments) && (
        <Button
          icon="hand-left-outline"
          label="Confirm Delivery"
          onPress={() => navigate('DeliveryConfirm', { orderId: order.bubbleId })}
        />
      )}
      {canManage && (
        <Button
          kind="secondary"
          icon="add"
          label="Add shipment"
          onPress={() => navigate('ShipEditor', { orderId: order.bubbleId })}
        />
      )}
    </Card>
  );
}

/**
 * A shipment without a method is titled as a hand-off. Tracking, cost and dates each appear only
 * if present, and a cost of zero is left out like a missing one. `canManage` affects just one
 * sentence here: the advice on planning a shift, which only a manager can follow.
 */
function Shipment({ shipment, canManage }: { shipment: UniformShipment; canManage: boolean }) {
  // `shipCost` is in whole currency units, while `formatPrice` is given hundredths, hence the
  // factor of 100 below. The rounding removes floating-point residue: 19.99 * 100 gives slightly
  // less than 1999, and `Math.round` makes it 1999.
  const { shipMethod, shipTracking, shipCost, fulfillmentDate, deliveredDate } = shipment;
  // Empty for two different reasons: the shipment was delivered, or there is no plan to describe.
  // That is why the last fact below checks `deliveredDate` again. A delivered shipment shows
  // neither line, an undelivered one with a plan shows the plan, and one without a plan says so
  // unless a carrier takes it.
  const planned = deliveredDate ? '' : describeHandoff(shipment);
  return (
    <Column gap={6} accessible>
      <Row wrap gap="sm" justify="between">
        {shipMethod ? <Badge label={shipMethod} tone="info" /> : <Text>Hand-off</Text>}
        {fulfillmentDate && (
          <Text size="label" color="textSecondary">{`${formatDateShort(fulfillmentDate)} · Local`}</Text>
        )}
      </Row>
      {shipTracking ? <ShipmentFact icon="barcode-outline" words={shipTracking} /> : null}
      {shipCost !== null && shipCost > 0 && (
        <ShipmentFact icon="pricetag-outline" words={formatPrice(Math.round(shipCost * 100))} />
      )}
      {planned !== '' && <ShipmentFact icon="calendar-outline" words={planned} />}
      {!deliveredDate && planned === '' && !isCarrierMethod(shipMethod) && (
        <ShipmentFact
          icon="calendar-outline"
          words={
            canManage && shipMethod === ISSUE_ON_SHIFT
              ? 'No shift is planned. To plan one, set its items to Pending and send them again.'
              : 'Not handed over yet'
          }
        />
      )}
    </Column>
  );
}

function ShipmentFact({ icon, words }: { icon: IconName; words: string }) {
  return (
    <IconText icon={icon} size="label">
      {words}
    </IconText>
  );
}

/**
 * The draft hooks run for every viewer, because React needs the same hooks in the same order on
 * each render. Only the button that opens the editor depends on `canManage`.
 */
function History({ order, canManage }: DetailsTabProps) {
  // One key per order, so a note begun on one order doesn't turn up on another. The same key finds
  // the draft, the sent note and the id reserved for it, so all these uses must keep the same
  // string.
  const draftKey = `text of order ${order.bubbleId}: new note` as const;
  // Looks for the draft among the entries already in the history. `useCallback` keeps the function
  // the same between renders until the key or the logs change, so a new log list leads to a new
  // search.
  const findSent = useCallback(() => findSentNote(draftKey, order.logs), [draftKey, order.logs]);
  const [stored] = useFoundDrafts(findSent, '');
  const { onPress, error } = useSavedText({
    title: 'Add Note',
    isWhole: true,
    stored,
    fieldKey: 'orderLogNote',
    draftKey,
    maxLength: 20_000,
    // Blank text ends here without a write. Otherwise the order of steps matters: reserve an id,
    // insert the entry under it, and only then report its arrival.
    async save({ text }) {
      const note = text.trim();
      if (!note) return;
      // A note keeps its id across attempts as long as its words are the same. If "Called buyer"
      // fails and is sent again, the second attempt reuses the first id, so both attempts name the
      // same record. Changed to "Called buyer twice", it is a different note and takes a new id.
      const last = await newRecordIds.find(draftKey);
      const id = last?.words === note ? last.id : await newRecordIds.take(draftKey, note, randomUuid);
      // Without an id nothing is inserted, since a later attempt could not be matched to this one.
      if (!id) return false;
      await insertAdminOrderLog(order.bubbleId, note, id);
      // Reached only if the insert didn't throw. After a failure the id stays on record for the
      // next attempt; reporting arrival any earlier would lose that link.
      await newRecordIds.hasArrived(draftKey);
    },
    failureMessage: 'Failed to add log entry.',
  });
  return (
    <Card gap="md">
      {order.logs.length === 0 && <Text color="textSecondary">No history entries yet.</Text>}
      {order.logs.map((entry) => (
        <HistoryEntry key={entry.id} entry={entry} />
      ))}
      {error && <FieldError message={error} />}
      {canManage && (
        <Button
          kind="secondary"
          icon="create-outline"
          label="Add note"
          accessibilityLabel="Add a manual log entry"
          onPress={onPress}
        />
      )}
    </Card>
  );
}

function HistoryEntry({ entry: { author, createdDate, log } }: { entry: OrderLogEntry }) {
  // A missing date leaves `time` empty, and the filter below then drops it together with its
  // separator. An entry with neither author nor date is headed just "System".
  const time = createdDate && `${formatLogTimestamp24(createdDate)} · Local`;
  return (
    <Column gap={2} accessible>
      <Text size="note" color="textSecondary">
        {[author ?? 'System', time].filter(Boolean).join(' · ')}
      </Text>
      <Text>{log}</Text>
    </Column>
  );
}
