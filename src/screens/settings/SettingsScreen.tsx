import { useNavigation } from '@react-navigation/native';

import { Column } from '../../components/Box';
import { Screen } from '../../components/Screen';
import { ScreenHeader } from '../../components/ScreenHeader';
import { useAuth } from '../../contexts/AuthProvider';
import { useHideSharedHeader } from '../../contexts/useAppHeader';
import { AboutSection } from './AboutSection';
import { GeneralSection } from './GeneralSection';
import { NotificationsSection } from './notifications/NotificationsSection';
import { PermissionsSection } from './PermissionsSection';
import { WebsiteLinks } from './WebsiteLinks';

export function SettingsScreen() {
  const navigation = useNavigation();
  const { user, userProfile } = useAuth();
  const userLevel = userProfile?.levelNumber ?? 0;
  useHideSharedHeader();
  return (
    <Screen header={<ScreenHeader title="App Settings" centered onBack={navigation.goBack} />}>
      <Column gap="lg">
        <GeneralSection />
        <PermissionsSection />
        <NotificationsSection userId={user?.chatUserId} userLevel={userLevel} />
        <AboutSection userLevel={userLevel} />
        <WebsiteLinks />
      </Column>
    </Screen>
  );
}
