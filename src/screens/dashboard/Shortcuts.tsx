import { useNavigation } from '@react-navigation/native';

import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { useAuth } from '@/contexts/session/AuthProvider';

/** Dispatchers without a shift may have no other way to the board. */
export function Shortcuts() {
  const { navigate } = useNavigation();
  const { userProfile } = useAuth();
  if (!userProfile?.dispatchConsole) return null;
  return (
    <RowGroup>
      <ListRow icon="radio-outline" title="Dispatch Console" onPress={() => navigate('DispatchLite')} />
    </RowGroup>
  );
}
