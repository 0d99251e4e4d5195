import { useNavigation } from '@react-navigation/native';

import { Avatar } from '../../components/basics/Avatar';
import { Column, Row } from '../../components/basics/Box';
import { Button } from '../../components/basics/Button';
import { ListRow } from '../../components/lists/ListRow';
import { RowGroup } from '../../components/lists/RowGroup';
import { Screen } from '../../components/screen/Screen';
import { Text } from '../../components/basics/Text';
import { useSignOut } from '../../components/useSignOut';
import { useAuth } from '../../contexts/session/AuthProvider';

const IMPERSONATION_LEVEL = 10;

/** The first screen of "Resources": every tool that the signed-in person may use. */
export function MoreScreen() {
  const { navigate } = useNavigation();
  const { userProfile } = useAuth();
  const signOut = useSignOut();

  return (
    <Screen>
      <ProfileCard />
      <RowGroup>
        <ListRow
          icon="settings-outline"
          title="App Settings"
          subtitle="Appearance, notifications & account preferences"
          onPress={() => navigate('AppSettings')}
        />
        <ListRow
          icon="color-palette-outline"
          title="Style Editor"
          subtitle="Colors and fonts of the app on this device"
          onPress={() => navigate('StyleEditor')}
        />
      </RowGroup>
      {(userProfile?.levelNumber ?? 0) >= IMPERSONATION_LEVEL && (
        <RowGroup title="Admin Tools">
          <ListRow
            icon="eye-outline"
            title="Impersonate User"
            subtitle="Sign in as another provider"
            onPress={() => navigate('ImpersonateUser')}
          />
        </RowGroup>
      )}
      <Button kind="destructive" icon="log-out-outline" label="Log Out" onPress={signOut} />
    </Screen>
  );
}

function ProfileCard() {
  const { user, userProfile } = useAuth();
  const name = userProfile?.fullName || user?.firstName || 'User';
  return (
    <Row background="surface" radius="md" pad="md" gap="md">
      <Avatar name={name} photo={userProfile?.profilePhoto} size={56} />
      <Column fill>
        <Text size="heading" weight="bold">
          {name}
        </Text>
        <Text size="label" color="textQuiet">
          {userProfile?.role || 'Team Member'}
        </Text>
      </Column>
    </Row>
  );
}
