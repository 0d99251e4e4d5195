import { useNavigation } from '@react-navigation/native';

import { Column } from '@/components/basics/Box';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';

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
