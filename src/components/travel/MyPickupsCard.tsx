/*
 * Sums up the pickups assigned to the signed-in user in a card that leads to the screen listing
 * them.
 */
import { useNavigation } from '@react-navigation/native';

import { myAssignedPickups } from '@/api/travel/pickups';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

import { SummaryCard } from './SummaryCard';

/** The pickups that the user drives. Draws nothing if there are none. */
export function MyPickupsCard() {
  const { navigate } = useNavigation();
  const userId = useAuth().user?.chatUserId;
  // Without a chat user id there is nothing to read, hence null. The default makes undefined data
  // an empty list, which draws no card.
  const { data = [] } = useLoaded(userId ? myAssignedPickups(userId) : null);
  if (data.length === 0) return null;
  return (
    <SummaryCard
      icon="car-outline"
      title="My Pickups"
      summary={data.length === 1 ? '1 pickup assigned' : `${data.length} pickups assigned`}
      note="Tap to view your airport runs"
      onPress={() => navigate('MyPickups')}
    />
  );
}
