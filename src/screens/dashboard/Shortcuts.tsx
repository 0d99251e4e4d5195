import { useNavigation } from '@react-navigation/native';

import { ListRow } from '../../components/lists/ListRow';
import { RowGroup } from '../../components/lists/RowGroup';
import { Section } from './Section';

export function Shortcuts() {
  const { navigate } = useNavigation();
  return (
    <Section title="Shortcuts">
      <RowGroup>
        <ListRow icon="calendar-outline" title="My shifts" onPress={() => navigate('ShiftsTab')} />
        <ListRow icon="settings-outline" title="App Settings" onPress={() => navigate('AppSettings')} />
        {__DEV__ && <ListRow icon="cube-outline" title="Screen kit" onPress={() => navigate('Gallery')} />}
      </RowGroup>
    </Section>
  );
}
