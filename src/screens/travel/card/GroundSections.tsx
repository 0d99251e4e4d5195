import type { TravelPickup, TravelRental, TravelRideshare } from '@/api/travel/travel';
import { formatSegmentTime } from '@/api/travel/words';
import { Text } from '@/components/basics/Text';

import { Fact, Part, PhoneLink } from '../facts';

export function PickupSection({ pickup, eventTz }: { pickup: TravelPickup; eventTz: string | null }) {
  const { direction, driverName, driverPhone, pickupTime, pickupTz, location } = pickup;
  const isArrival = direction === 'arrival';
  return (
    <Part title={isArrival ? '🚐 Arrival pickup' : '🚐 Ride to airport'}>
      {driverName && (
        <Fact label="Driver" value={driverName}>
          {driverPhone && <PhoneLink phone={driverPhone} name={driverName} />}
        </Fact>
      )}
      <Fact
        label={isArrival ? 'Pickup time' : 'Departure time'}
        value={pickupTime && formatSegmentTime(pickupTime, pickupTz ?? eventTz)}
      />
      <Fact label="Location" value={location} />
    </Part>
  );
}

export function RentalSection({ rental, eventTz }: { rental: TravelRental; eventTz: string | null }) {
  return (
    <Part title="Rental">
      <Fact label="Company" value={rental.company} />
      <Fact label="Vehicle" value={rental.vehicle} />
      <Fact isCode label="Confirmation" value={rental.confirmation} />
      <Fact label="Pickup" value={rental.pickupLocation} />
      <PickupTime time={rental.pickupAt} eventTz={eventTz} />
    </Part>
  );
}

interface RideshareSectionProps {
  rideshare: TravelRideshare;
  eventTz: string | null;
}

export function RideshareSection({ rideshare, eventTz }: RideshareSectionProps) {
  return (
    <Part title="Rideshare">
      <Fact label="Service" value={rideshare.service} />
      <Fact label="Pickup" value={rideshare.pickupLocation} />
      <PickupTime time={rideshare.pickupAt} eventTz={eventTz} />
    </Part>
  );
}

function PickupTime({ time, eventTz }: { time: string | null; eventTz: string | null }) {
  if (!time) return null;
  return (
    <Fact label="Pickup time" value={formatSegmentTime(time, eventTz)}>
      {!eventTz && (
        <Text size="caption" color="textSecondary">
          Local
        </Text>
      )}
    </Fact>
  );
}
