import { Badge } from '@/components/basics/Badge';
import { Card } from '@/components/basics/Card';
import { countOf } from '@/lib/text/countOf';
import { formatDateShort } from '@/lib/time/time24';
import { Column, Row } from '@/components/basics/Box';
import type { IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';

import { scheduledRange, type ShiftFacts } from './shiftFacts';
import { ShiftInterestButtons } from './ShiftInterestButtons';

export interface ProviderShiftCardProps extends ShiftFacts, PoolProps, PlaceProps {
  /** The provider already works at that time. */
  hasConflict?: boolean;
  onPickInterest: (choice: 'interested') => void;
  onRequestDecline: () => void;
}

/** An open shift, with the buttons to answer it. */
export function ProviderShiftCard({ hasConflict = false, ...shift }: ProviderShiftCardProps) {
  return (
    <Card gap={12}>
      <Heading {...shift} />
      <Place {...shift} />
      <Pool {...shift} />
      {hasConflict && <ConflictBanner />}
      <ShiftInterestButtons
        onPick={shift.onPickInterest}
        onRequestDecline={shift.onRequestDecline}
        disabled={hasConflict}
        shiftName={shift.eventName ?? undefined}
      />
    </Card>
  );
}

/** The venue of a shift or, without one, the tent. */
const placeName = ({ venueName, facilityName }: ShiftFacts) => venueName || facilityName;

function Heading({ shiftType, eventName, venueAddress, ...shift }: ShiftFacts) {
  const place = placeName(shift);
  return (
    <Column gap="xs">
      <Row wrap justify="between" gap="sm">
        <Text shrink capitals weight="bold" color="accent">
          {shiftType || 'General'}
        </Text>
        {shift.startDate && (
          <Text shrink size="action" weight="semiBold">
            {formatDateShort(shift.startDate, shift.timeZone)}
          </Text>
        )}
      </Row>
      <Text size="title" weight="bold" heading={2}>
        {eventName}
      </Text>
      {place ? (
        <Text weight="medium" color="textSecondary">
          {place}
        </Text>
      ) : null}
      {venueAddress && (
        <Text size="label" color="textQuiet">
          {venueAddress}
        </Text>
      )}
      <Row wrap justify="between" gap="sm">
        <Text shrink size="headline" weight="bold">
          {scheduledRange(shift)}
        </Text>
        {shift.techBagRequired && <Badge icon="medkit" label="Tech Bag" tone="primary" />}
      </Row>
    </Column>
  );
}

interface PlaceProps {
  assignedFacility?: string;
  unitIdentifier?: string;
  locationHint?: string;
  notesPresent?: boolean;
}

function Place({
  assignedFacility,
  unitIdentifier,
  locationHint,
  notesPresent,
  ...shift
}: PlaceProps & ShiftFacts) {
  const facts: [IconName, string | undefined | false][] = [
    ['medkit-outline', assignedFacility !== placeName(shift) && assignedFacility],
    ['car-outline', unitIdentifier],
    ['navigate-outline', locationHint],
    ['document-text-outline', notesPresent && 'Notes'],
  ];
  const known = facts.filter(([, text]) => text);
  if (known.length === 0) return null;
  return (
    <Row wrap style={{ columnGap: 16, rowGap: 4 }}>
      {known.map(([icon, text]) => (
        <IconText key={icon} icon={icon} size="label" color="textSecondary">
          {text}
        </IconText>
      ))}
    </Row>
  );
}

interface PoolProps {
  /** The number of identical openings that are answered together. */
  openingsTotal?: number;
  /** The number of people who want the openings. */
  requestCount?: number;
}

function Pool({ openingsTotal = 1, requestCount = 0 }: PoolProps) {
  if (openingsTotal <= 1 && requestCount <= 0) return null;
  return (
    <Row wrap gap="sm">
      {openingsTotal > 1 && <Badge label={`${openingsTotal} openings`} tone="success" />}
      {requestCount > 0 && (
        <Text shrink size="label" color="textSecondary">
          {`${countOf(requestCount, 'person', 'people')} interested`}
        </Text>
      )}
    </Row>
  );
}

/** Shown on a shift that overlaps with one of the provider's own. */
export function ConflictBanner() {
  return (
    <Row>
      <Badge icon="warning" label="You have a scheduling conflict" tone="alert" />
    </Row>
  );
}
