import { useNavigation } from '@react-navigation/native';

import { myTravel } from '@/api/travel/travel';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';

import { TravelCard } from './card/TravelCard';

/** The user's trips: where they have to be, how they get there, and where they sleep. */
export function MyTravelScreen() {
  useHideSharedHeader();
  const { goBack, navigate } = useNavigation();
  const userId = useAuth().user?.chatUserId;
  return (
    <Screen scroll={false} header={<ScreenHeader title="My Travel" onBack={goBack} />}>
      <LoadedList
        {...useLoaded(userId ? myTravel(userId) : null)}
        keyOf={({ id }) => id}
        renderItem={(request) => <TravelCard request={request} />}
        empty={<EmptyState icon="airplane-outline" title="No upcoming travel." />}
      >
        <RowGroup>
          <ListRow
            icon="person-outline"
            title="Your traveler profile (KTN, frequent flyer)"
            onPress={() => navigate('TravelProfile')}
          />
        </RowGroup>
      </LoadedList>
    </Screen>
  );
}
