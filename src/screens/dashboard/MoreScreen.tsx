import { useNavigation } from '@react-navigation/native';

import { myBols } from '@/api/loads';
import { Avatar } from '@/components/basics/Avatar';
import { Badge } from '@/components/basics/Badge';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Columns } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { useSignOut } from '@/components/useSignOut';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { navigationRef } from '@/services/navigation';

import { BetaBannerCard } from './beta/BetaBannerCard';
import { resourcesFor, type MoreMenuItem, type MoreMenuSection } from './resources';

/** The sections that stay with the profile on a tablet, where the others stand beside them. */
const BELOW_PROFILE = ['top', 'coordination'];

/** The first screen of "Resources": the signed-in person's tools. */
export function MoreScreen() {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  const loads = useLoaded(user?.chatUserId ? myBols(user.chatUserId) : null).data ?? [];
  const signOut = useSignOut();
  const sections = resourcesFor(userProfile, loads.length > 0);
  const beside = sections.filter(({ key }) => !BELOW_PROFILE.includes(key));
  const isWide = beside.length > 0;

  return (
    <Screen maxWidth={isWide ? FRAME_WIDTHS.wide : undefined}>
      <Columns most={isWide ? 2 : 1}>
        <Column gap="md">
          <ProfileCard />
          <RowGroup>
            <SupportRow />
            <ListRow
              icon="settings-outline"
              title="App Settings"
              subtitle="Appearance, notifications & account preferences"
              onPress={() => navigate('AppSettings')}
            />
          </RowGroup>
          {userProfile?.betaTester && <BetaBannerCard />}
          <Tools sections={sections.filter((section) => !beside.includes(section))} />
        </Column>
        {isWide && (
          <Column gap="md">
            <Tools sections={beside} />
          </Column>
        )}
      </Columns>
      <Button kind="destructive" icon="log-out-outline" label="Log Out" onPress={signOut} />
      {__DEV__ && (
        <RowGroup>
          <ListRow icon="cube-outline" title="Screen kit" onPress={() => navigate('Gallery')} />
        </RowGroup>
      )}
    </Screen>
  );
}

const Tools = ({ sections }: { sections: MoreMenuSection[] }) =>
  sections.map(({ key, headerLabel, items }) => (
    <RowGroup key={key} title={headerLabel}>
      {items.map(({ key: tool, ...item }) => (
        <ToolRow key={tool} {...item} />
      ))}
    </RowGroup>
  ));

function ToolRow({ icon, label, helpText, opens }: Omit<MoreMenuItem, 'key'>) {
  const row = { icon, title: label, subtitle: helpText };
  if (!opens) return <ListRow {...row} badge={<Badge label="Phase 2" />} />;
  // The list of tools gives each route the right parameters, which this type can't express.
  const open = navigationRef.navigate as (route: string, params?: object) => void;
  return <ListRow {...row} onPress={() => open(opens.route, opens.params)} />;
}

function ProfileCard() {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  const name = userProfile?.fullName || user?.firstName || 'User';
  return (
    <RowGroup>
      <ListRow
        left={<Avatar name={name} photo={userProfile?.profilePhoto} size={56} />}
        title={name}
        subtitle={`${userProfile?.role || 'Team Member'} • ${userProfile?.homeDivision || 'Halvoric'}`}
        onPress={() => navigate('Profile')}
      />
    </RowGroup>
  );
}

function SupportRow() {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  return (
    <ListRow
      icon="shield-checkmark-outline"
      iconColor="accent"
      title="Support Hub"
      subtitle="Contacts, policies & help for your shift"
      onPress={() =>
        navigate('SupportHub', {
          levelNumber: userProfile?.levelNumber ?? 0,
          reporterName: userProfile?.fullName || user?.firstName || '',
          reporterRole: userProfile?.role ?? '',
        })
      }
    />
  );
}
