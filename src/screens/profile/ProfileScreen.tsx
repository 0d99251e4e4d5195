import { useState } from 'react';
import { View } from 'react-native';

import type { UserProfile } from '@/api/userProfile';
import { Column, Row } from '@/components/basics/Box';
import { FrameShare } from '@/components/screen/Columns';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { TabSelector } from '@/components/screen/TabSelector';
import { useResponsive } from '@/components/screen/useResponsive';
import { ErrorBanner } from '@/components/states/ErrorBanner';
import { NotLoaded } from '@/components/states/NotLoaded';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { ScreenProps } from '@/lib/navigation/routes';
import { changed } from '@/services/data/reads';

import { ProfileHeader } from './ProfileHeader';
import type { ProfileRoutes } from './routes';
import { PROFILE_TABS, type ProfileTabKey } from './tabs';

/** The user's own profile. */
export function ProfileScreen({ route, navigation }: ScreenProps<ProfileRoutes, 'Profile'>) {
  const { userProfile: profile } = useAuth();
  const loaded = useFreshProfile();
  const { failed, refresh, isRefreshing, oldSince } = loaded;
  const { isTablet, isLandscape } = useResponsive();
  const isWide = isTablet && isLandscape;

  function refreshAll() {
    refresh();
    for (const { read } of PROFILE_TABS) if (read && profile) changed(...read(profile.id).name);
  }

  const tabs = profile ? (
    <Tabs profile={profile} asked={route.params?.initialTab} />
  ) : (
    <NotLoaded {...loaded} />
  );
  return (
    <Screen
      header={<ScreenHeader title="Profile" backLabel="Settings" onBack={navigation.goBack} />}
      refresh={refreshAll}
      isRefreshing={isRefreshing}
      oldSince={oldSince}
      maxWidth={isWide ? FRAME_WIDTHS.wide : undefined}
    >
      <ErrorBanner
        message={failed && profile ? "Can't reach the server. What you see may be out of date." : null}
      />
      {/* The same elements when a tablet is turned, so that nothing that was typed is lost. */}
      <Row gap="lg" style={isWide ? { alignItems: 'flex-start' } : STACKED}>
        <View style={isWide && { flex: 2, maxWidth: 400 }}>
          <ProfileHeader />
        </View>
        <FrameShare value={isWide ? 0.6 : 1}>
          <Column gap="md" style={isWide && { flex: 3 }}>
            {tabs}
          </Column>
        </FrameShare>
      </Row>
    </Screen>
  );
}

const STACKED = { flexDirection: 'column', alignItems: 'stretch' } as const;

/** Reads the profile again, since a manager may have corrected it since the app started. */
function useFreshProfile() {
  const { user, refreshProfile } = useAuth();
  return useLoaded(
    user && {
      name: ['own-profile', user.userId],
      async load() {
        if (!(await refreshProfile())) throw new Error("Can't reach the server");
        return true;
      },
    },
  );
}

/** Each tab stays as it was left while another one shows. */
function Tabs({ profile, asked }: { profile: UserProfile; asked: ProfileTabKey | undefined }) {
  const tabs = PROFILE_TABS.filter(({ isFor }) => !isFor || isFor(profile));
  const keyOf = (wanted: string | undefined) => tabs.find(({ key }) => key === wanted)?.key;
  const [answered, setAnswered] = useState(asked);
  const [active, setActive] = useState(() => keyOf(asked) ?? 'details');
  const [opened, setOpened] = useState<ReadonlySet<ProfileTabKey>>(() => new Set([active]));

  function open(wanted: string | undefined) {
    const key = keyOf(wanted);
    if (!key) return;
    setActive(key);
    setOpened((before) => new Set([...before, key]));
  }
  // A tapped notice may ask for another tab while the profile is open.
  if (asked !== answered) {
    setAnswered(asked);
    open(asked);
  }
  if (!keyOf(active)) open('details');
  return (
    <>
      <TabSelector tabs={tabs} activeTab={active} onTabPress={open} />
      {tabs.map(
        ({ key, Content }) =>
          opened.has(key) && (
            <View key={key} style={key !== active && { display: 'none' }}>
              <Content profile={profile} />
            </View>
          ),
      )}
    </>
  );
}
