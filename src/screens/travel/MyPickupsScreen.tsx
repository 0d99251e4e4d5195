import { useNavigation } from '@react-navigation/native';

import { myAssignedPickups, type AssignedPickup } from '@/api/travel/pickups';
import { formatSegmentTime } from '@/api/travel/words';
import { Card } from '@/components/basics/Card';
import { SectionTitle } from '@/components/basics/SectionTitle';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';

import { Fact, Facts, PhoneLink } from './facts';

/** The travelers whom the user drives between airports and events. */
export function MyPickupsScreen() {
  useHideSharedHeader();
  const { goBack } = useNavigation();
  const userId = useAuth().user?.chatUserId;
  return (
    <Screen scroll={false} header={<ScreenHeader title="My Pickups" onBack={goBack} />}>
      <LoadedList
        {...useLoaded(userId ? myAssignedPickups(userId) : null)}
        keyOf={({ pickupId }) => pickupId}
        renderItem={(pickup) => <PickupCard pickup={pickup} />}
        empty={<EmptyState icon="car-outline" title="No pickups assigned to you." />}
      />
    </Screen>
  );
}

function PickupCard({ pickup }: { pickup: AssignedPickup }) {
  const { direction, travelerName, travelerPhone, pickupTime, pickupTz, location } = pickup;
  const isArrival = direction === 'arrival';
  return (
    <Card>
      <SectionTitle
        icon={isArrival ? 'car-outline' : 'airplane-outline'}
        title={isArrival ? 'Pick up' : 'Drop off at airport'}
      />
      <Facts>
        <Fact label="Traveler" value={travelerName ?? '—'}>
          {travelerPhone && <PhoneLink phone={travelerPhone} name={travelerName ?? 'traveler'} />}
        </Fact>
        <Fact
          label={isArrival ? 'Pickup time' : 'Drop-off time'}
          value={pickupTime && formatSegmentTime(pickupTime, pickupTz)}
        />
        <Fact label="Location" value={location} />
      </Facts>
    </Card>
  );
}
