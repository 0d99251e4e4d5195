import { useNavigation } from '@react-navigation/native';

import type { TravelRequest } from '@/api/travel/travel';
import { capitalise, formatWindowRange, prefsSummary, statusMessage } from '@/api/travel/words';
import { Badge, type BadgeTone } from '@/components/basics/Badge';
import { Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { EditableRow } from '@/components/fields/EditableRow';

import { Fact } from '../facts';
import { PickupSection, RentalSection, RideshareSection } from './GroundSections';
import { Itinerary } from './Itinerary';
import { LodgingSection } from './LodgingSection';

const TONES: Partial<Record<string, BadgeTone>> = {
  info_needed: 'warning',
  booked: 'success',
  confirmed: 'success',
  changed: 'info',
};

/** A trip, with what the traveler needs to know on the way. */
export function TravelCard({ request }: { request: TravelRequest }) {
  const { mode, status, window_start, window_end, eventTz, lodging, rental, rideshare } = request;
  const days = formatWindowRange(window_start, window_end, eventTz);
  return (
    <Card gap="md">
      <Row wrap gap="sm" align="start">
        <TextRoom gap={2}>
          <Text size="heading" weight="bold" heading={2}>
            {request.projectName ?? 'Travel'}
          </Text>
          <Text size="label" color="textSecondary">
            {capitalise(mode)}
          </Text>
        </TextRoom>
        <Badge tone={TONES[status]} label={capitalise(status)} />
      </Row>
      <Text>{statusMessage(status)}</Text>
      {days !== '' && <Text color="textSecondary">{`Window: ${days}`}</Text>}
      <Fact isCode label="Confirmation" value={request.confirmation_code} />
      {status !== 'completed' && <Preferences request={request} />}
      {request.segments.length > 0 && <Itinerary segments={request.segments} />}
      {lodging && <LodgingSection lodging={lodging} />}
      {request.pickups.map((pickup) => (
        <PickupSection key={pickup.id} pickup={pickup} eventTz={eventTz} />
      ))}
      {rental && <RentalSection rental={rental} eventTz={eventTz} />}
      {rideshare && <RideshareSection rideshare={rideshare} eventTz={eventTz} />}
    </Card>
  );
}

function Preferences({ request }: { request: TravelRequest }) {
  const { navigate } = useNavigation();
  return (
    <EditableRow
      icon="airplane-outline"
      label="Your flight preferences"
      value={prefsSummary(request)}
      placeholder="Add airport & earliest departure"
      onPress={() => navigate('TravelPreferences', { requestId: request.id })}
    />
  );
}
