import { useNavigation } from '@react-navigation/native';

import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { useAuth } from '@/contexts/session/AuthProvider';

import { HomePart } from './HomePart';

export function Shortcuts() {
  const { navigate } = useNavigation();
  const { userProfile } = useAuth();
  return (
    <HomePart title="Shortcuts">
      <RowGroup>
        <ListRow icon="calendar-outline" title="My shifts" onPress={() => navigate('ShiftsTab')} />
        {userProfile?.dispatchConsole && (
          <ListRow icon="radio-outline" title="Dispatch Console" onPress={() => navigate('DispatchLite')} />
        )}
        <ListRow icon="settings-outline" title="App Settings" onPress={() => navigate('AppSettings')} />
        {__DEV__ && <ListRow icon="cube-outline" title="Screen kit" onPress={() => navigate('Gallery')} />}
      </RowGroup>
    </HomePart>
  );
}
