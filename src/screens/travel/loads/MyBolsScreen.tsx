import { useNavigation } from '@react-navigation/native';

import { myBols } from '@/api/loads';
import { LoadedList } from '@/components/lists/LoadedList';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';

import { BolCard } from './BolCard';

/** The bills of lading for the loads that the user drives. */
export function MyBolsScreen() {
  useHideSharedHeader();
  const { goBack } = useNavigation();
  const userId = useAuth().user?.chatUserId;
  return (
    <Screen scroll={false} header={<ScreenHeader title="My BOLs" onBack={goBack} />}>
      <LoadedList
        {...useLoaded(userId ? myBols(userId) : null)}
        keyOf={({ id }) => id}
        renderItem={(bol) => <BolCard bol={bol} />}
        empty={
          <EmptyState
            icon="document-text-outline"
            title="No BOLs assigned to you."
            message="A coordinator will assign you when your trip is ready."
          />
        }
      />
    </Screen>
  );
}
