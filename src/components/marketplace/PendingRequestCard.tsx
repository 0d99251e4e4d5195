import type { MyShiftRequest } from '@/api/marketplace/requests';
import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import { formatDay } from '@/lib/time/days';
import { formatClocks, formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import type { IconName } from '../basics/Icon';
import { IconText } from '../basics/IconText';
import { Text } from '../basics/Text';
import type { ColorValue } from '../basics/useColor';

/**
 * A status that is not listed here is shown under its own name in the quiet tone, so a new one
 * needs no change to be drawn.
 */
const STATUSES: Record<string, { label: string; tone: ColorValue }> = {
  pending: { label: 'Awaiting Approval', tone: 'alert' },
  approved: { label: 'Approved', tone: 'success' },
  rejected: { label: 'Rejected', tone: 'destructive' },
  cancelled: { label: 'Cancelled', tone: 'textQuiet' },
};

interface PendingRequestCardProps {
  request: MyShiftRequest;
  /**
   * Can only be called while the status is "pending", since the button is absent otherwise.
   */
  onCancel: () => void;
  /** While the request is being withdrawn. */
  cancelling: boolean;
}

/** A shift that the viewer has asked the schedulers for. */
export function PendingRequestCard({ request, onCancel, cancelling }: PendingRequestCardProps) {
  const { shift, requestType, status, originalProviderName, createdAt, notes } = request;
  // The shift's day and clocks are formatted in the event's zone. The day of the request is
  // formatted without a zone. With no start the whole row of day and time is dropped. With a start
  // but no end, the start is followed by an open dash.
  const { eventName, startDate, endDate, eventTimeZone: zone } = shift;
  // Any other type is labelled as a bid on an open shift, and the colleague's name is then not
  // shown even if there is one.
  const isCoverage = requestType === 'coverage';
  return (
    <Card gap={12}>
      <Row wrap justify="between" gap="sm" align="start">
        <Column gap={2} style={{ flexGrow: 1, flexShrink: 1, flexBasis: 160 }}>
          <Text size="heading" weight="bold" numberOfLines={1} heading={2}>
            {eventName}
          </Text>
          <Text color="textSecondary">{isCoverage ? 'Coverage Request' : 'Open Shift Bid'}</Text>
        </Column>
        <Badge icon="ellipse" {...(STATUSES[status] ?? { label: status, tone: 'textQuiet' })} />
      </Row>
      {startDate ? (
        <Row wrap style={{ columnGap: 16, rowGap: 4 }}>
          <Fact icon="calendar-outline" text={monthDay(startDate, zone)} isBold />
          <Fact
            icon="time-outline"
            text={
              endDate
                ? formatClocks([startDate, endDate], zone, ' - ')
                : `${formatTime24(startDate, zone)} - `
            }
            isBold
          />
        </Row>
      ) : null}
      {isCoverage && originalProviderName && (
        <Fact icon="swap-horizontal" text={`Covering for ${originalProviderName}`} />
      )}
      <Text size="label" color="textQuiet">{`Requested ${createdAt ? monthDay(createdAt) : 'N/A'}`}</Text>
      {notes ? <Fact icon="document-text-outline" text={notes} /> : null}
      {status === 'pending' && (
        <Button
          kind="destructive"
          icon="close-circle-outline"
          label="Cancel Request"
          busy={cancelling}
          onPress={onCancel}
        />
      )}
    </Card>
  );
}

/**
 * Bold facts are the day and time, quiet ones the colleague and the notes. Text is limited to two
 * lines, so a long note is cut off on the card.
 */
function Fact({ icon, text, isBold }: { icon: IconName; text: string; isBold?: boolean }) {
  return (
    <IconText
      icon={icon}
      numberOfLines={2}
      size={isBold ? 'action' : 'body'}
      weight={isBold ? 'bold' : 'regular'}
      color={isBold ? 'textPrimary' : 'textSecondary'}
    >
      {text}
    </IconText>
  );
}

/**
 * The second argument is a sample of the wanted format. Being a const, this is set only after the
 * component above is defined, which works because it is called during rendering, when the module
 * has been loaded.
 */
const monthDay = (instant: string, zone?: Zone) => formatDay(instant, 'Jan 5', zone);
