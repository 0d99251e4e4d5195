/*
 * Sums up the signed-in user's trips in a card that leads to their screen: how many there are, and
 * the project and status of the first.
 */
import { useNavigation } from '@react-navigation/native';

import { myTravel } from '@/api/travel/travel';
import { shortStatus } from '@/api/travel/words';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

import { SummaryCard } from './SummaryCard';

/** The user's trips. Draws nothing if there are none. */
export function MyTravelCard() {
  const { navigate } = useNavigation();
  const userId = useAuth().user?.chatUserId;
  const { data = [] } = useLoaded(userId ? myTravel(userId) : null);
  // Nothing is sorted here, so the card relies on the order in which myTravel gives the trips.
  const newest = data[0];
  if (!newest) return null;
  const count = data.length === 1 ? '1 upcoming trip' : `${data.length} upcoming trips`;
  return (
    <SummaryCard
      icon="airplane-outline"
      title="My Travel"
      summary={`${count} · ${newest.projectName ?? 'Travel'}`}
      note={shortStatus(newest.status)}
      onPress={() => navigate('MyTravel')}
    />
  );
}
