/*
 * Shows a shift that a colleague wants covered, with buttons to offer cover or to dismiss it. The
 * card holds no state: `userHasRequested`, `hasConflict` and `disabled` decide what can be
 * pressed, and presses go to the caller. Facts draws the shift itself, while the card around it
 * draws the colleague, their note and the choices.
 */
import type { TradeBoardShift } from '@/api/marketplace/trades';
import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import { formatClocks, formatDateShort } from '@/lib/time/time24';

import { Avatar } from '../basics/Avatar';
import { Column, Row } from '../basics/Box';
import { Button } from '../basics/Button';
import { Divider } from '../basics/Divider';
import { Icon } from '../basics/Icon';
import { IconText } from '../basics/IconText';
import { Text } from '../basics/Text';
import { ConflictBanner } from '../shifts/cards/ProviderShiftCard';

const HOUR_MS = 60 * 60 * 1000;

interface TradeShiftCardProps {
  shift: TradeBoardShift;
  onCover: () => void;
  /**
   * Without this, the "Not Interested" button is left out.
   */
  onDismiss?: () => void;
  /**
   * Blocks offering cover, as a conflict does, but not dismissing.
   */
  disabled?: boolean;
  /** The viewer already works at that time. */
  hasConflict: boolean;
}

/** A colleague's shift that somebody else may cover. */
export function TradeShiftCard({ shift, onCover, onDismiss, disabled, hasConflict }: TradeShiftCardProps) {
  // A photo address that begins with two slashes gets "https:" in front, since an app has no page
  // whose scheme it could take over. Other addresses pass unchanged.
  const { originalProviderName, originalProviderPhoto, tradeNotes, userHasRequested } = shift;
  // Once the viewer has offered, a badge replaces both buttons, so the card can't send a second
  // offer. With a conflict the buttons stay: the banner explains why covering is disabled, and
  // dismissing still works.
  return (
    <Card gap={12}>
      <Row gap={12}>
        <Avatar
          size={36}
          name={originalProviderName}
          photo={originalProviderPhoto?.replace(/^\/\//, 'https://')}
        />
        <Column fill>
          <Text weight="bold">{originalProviderName}</Text>
          <Text size="label" weight="medium" color="alert">
            needs coverage
          </Text>
        </Column>
      </Row>
      <Divider inset={0} />
      <Facts shift={shift} />
      {tradeNotes ? (
        <Row gap="sm" align="start">
          <Icon name="chatbubble-outline" color="textQuiet" />
          <Text fill numberOfLines={2} color="textSecondary" style={{ fontStyle: 'italic' }}>
            {`"${tradeNotes}"`}
          </Text>
        </Row>
      ) : null}
      {hasConflict && <ConflictBanner />}
      {userHasRequested ? (
        <Row>
          <Badge icon="checkmark-circle" label="Offered to Cover" tone="success" />
        </Row>
      ) : (
        <>
          <Button
            kind="go"
            icon="hand-right"
            label="I Can Cover"
            disabled={disabled || hasConflict}
            onPress={onCover}
          />
          {onDismiss && (
            <Button kind="plain" icon="eye-off-outline" label="Not Interested" onPress={onDismiss} />
          )}
        </>
      )}
    </Card>
  );
}

function Facts({ shift }: { shift: TradeBoardShift }) {
  // The texts fall back on empty strings as well as on missing values: the venue, then the
  // facility, then "Location TBD".
  const { eventName, shiftType, venueName, facilityName, startDate, endDate, eventTimeZone: zone } = shift;
  // Time that really passes, rounded to whole hours: 07:00 to 15:20 is 8.33 and shows "8h", 07:00
  // to 15:30 is 8.5 and shows "9h". On a night when the clocks change, this can differ from what
  // the two clock times suggest.
  const hours = Math.round((Date.parse(endDate) - Date.parse(startDate)) / HOUR_MS);
  return (
    <Column gap="sm">
      <Row gap="sm">
        <Text fill size="title" weight="bold" numberOfLines={1} heading={2}>
          {eventName}
        </Text>
        <Text capitals weight="bold" color="accent">
          {shiftType || 'Shift'}
        </Text>
      </Row>
      <IconText icon="location" color="textSecondary" numberOfLines={1}>
        {venueName || facilityName || 'Location TBD'}
      </IconText>
      <Row wrap style={{ columnGap: 16, rowGap: 4 }}>
        <IconText icon="calendar-outline" size="action" weight="semiBold">
          {formatDateShort(startDate, zone)}
        </IconText>
        <IconText icon="time-outline" size="action" weight="bold">
          {formatClocks([startDate, endDate], zone, ' - ')}
        </IconText>
        <Badge label={`${hours}h`} tone="textSecondary" />
      </Row>
    </Column>
  );
}
