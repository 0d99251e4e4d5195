/*
 * Puts the settings sections together in at most two columns. The screen reads the session once
 * and hands the user's id and level to the sections that take them; the others fetch their own
 * data from contexts.
 */
import { useNavigation } from '@react-navigation/native';

import { Column } from '@/components/basics/Box';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { spacing } from '@/theme/tokens';

import { AboutSection } from './AboutSection';
import { GeneralSection } from './GeneralSection';
import { NotificationsSection } from './notifications/NotificationsSection';
import { PermissionsSection } from './PermissionsSection';
import { WebsiteLinks } from './WebsiteLinks';

export function SettingsScreen() {
  const navigation = useNavigation();
  const { user, userProfile } = useAuth();
  // Without a profile or a level number the user counts as level 0, so the sections below get a
  // number in each case.
  const userLevel = userProfile?.levelNumber ?? 0;
  // The screen brings its own `ScreenHeader` with a back button, so the shared one is hidden to
  // avoid showing two.
  useHideSharedHeader();
  return (
    <Screen
      maxWidth={FRAME_WIDTHS.wide}
      header={<ScreenHeader title="App Settings" onBack={navigation.goBack} />}
    >
      <Columns most={2} gapY={spacing.lg}>
        <Column gap="lg">
          <GeneralSection />
          <PermissionsSection />
        </Column>
        <Column gap="lg">
          <NotificationsSection userId={user?.chatUserId} userLevel={userLevel} />
          <AboutSection userLevel={userLevel} />
          <WebsiteLinks />
        </Column>
      </Columns>
    </Screen>
  );
}
