/*
 * Shows one chart as a header, a stack of banners and the content of one tab. ChartDetailScreen
 * puts the provider in place, and ChartRecord below it reads the chart, gathers what is unread and
 * decides which tabs to offer and which to mark. Tab presses and a tab asked for through the route
 * both go through open, so that the chat counts as seen either way. A missing or deleted chart
 * replaces the banners and tabs, but the header stays.
 */
import { useState, type ReactNode } from 'react';
import { SafeAreaInsetsContext, useSafeAreaInsets } from 'react-native-safe-area-context';

import { chartChat } from '@/api/chat/careTeamChat';
import { fetchChartThreadUnreadCounts } from '@/api/chat/chartThreads';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { UnsentLine } from '@/components/charts/UnsentLine';
import { askToJoin } from '@/components/charts/careTeamGate';
import { DeviceInsets } from '@/components/overlays/Layer';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { TabSelector } from '@/components/screen/TabSelector';
import { Notice } from '@/components/states/Notice';
import { OldDataLine } from '@/components/states/OldDataLine';
import { ChartProvider, useChart } from '@/contexts/charts/ChartProvider';
import { useVitalReminder } from '@/contexts/charts/useVitalReminder';
import { useGuardianThread } from '@/contexts/chat/useGuardianThread';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import type { ScreenProps } from '@/lib/navigation/routes';
import type { Read } from '@/services/data/reads';

import type { ChartRoutes } from '../routes';
import { MissingChart } from '../MissingChart';
import { TreatmentsTab } from '../treatments/TreatmentsTab';
import { VitalsTab } from '../vitals/VitalsTab';
import { ActionsTab } from './actions/ActionsTab';
import { ChartHeader } from './ChartHeader';
import { ChatTab } from './chat/ChatTab';
import { CompletedBanner } from './CompletedBanner';
import { DeletionBanner } from './DeletionBanner';
import { DetailsTab } from './details/DetailsTab';
import { GuardianBanner } from './details/GuardianBanner';
import { ReaderBanner } from './ReaderBanner';
import { useAsked } from './useAsked';

const TABS = [
  { key: 'details', label: 'Details', Content: DetailsTab },
  { key: 'vitals', label: 'Vitals', Content: VitalsTab },
  { key: 'treatments', label: 'Treatments', Content: TreatmentsTab },
  { key: 'actions', label: 'Actions', Content: ActionsTab },
  { key: 'chat', label: 'Chat', Content: ChatTab },
] as const;

/**
 * Derived from TABS, so a new tab there extends the type by itself. This needs the "as const",
 * without which the key would be any string.
 */
type TabKey = (typeof TABS)[number]['key'];

/** The record of one patient. */
export function ChartDetailScreen({ route: { params } }: ScreenProps<ChartRoutes, 'ChartDetail'>) {
  useBlockAutoReload();
  return (
    <ChartProvider chartId={params.chartId}>
      <ChartRecord chartId={params.chartId} initialTab={params.initialTab} />
    </ChartProvider>
  );
}

/**
 * Separate from ChartDetailScreen because useChart needs the provider above the component that
 * calls it.
 */
function ChartRecord({ chartId, initialTab }: { chartId: string; initialTab?: TabKey }) {
  const { chart, vitals, oldSince } = useChart();
  const [active, setActive] = useState<TabKey>(initialTab ?? 'details');
  // Starts as true if the screen opens on the chat, since open may not have run by then.
  const [wasChatSeen, setChatSeen] = useState(initialTab === 'chat');
  const { shouldRemind } = useVitalReminder(vitals, chart);
  const unread = useLoaded(unreadInChart(chartId));
  const guardianChat = useGuardianThread(chartId);
  // The user's threads leave out patients who have left, and for a while also those who are back in care.
  const pastChat = useLoaded(chart?.minor ? chartChat(chartId, 'chart_guardian') : null);
  // Can pass open before its definition, because function declarations are hoisted.
  useAsked('initialTab', open);

  // A team of one has nobody to chat with, so the chat needs at least two members, a guardian's
  // thread or something unread.
  const hasTeam = (chart?.patientCareTeam.length ?? 0) > 1;
  // A current guardian thread goes before a past one. The unread flag counts by itself, so a
  // message waiting to be read keeps the tab in sight even for a team of one.
  const hasChat = hasTeam || Boolean(guardianChat ?? pastChat.data?.threadId) || unread.data;
  const alertTabs = new Set<TabKey>();
  if (shouldRemind) alertTabs.add('vitals');
  // The two sources are treated differently. The guardian's count marks the tab for as long as it
  // is above 0, while the loaded flag is ignored once the chat has been opened, as it may still
  // hold the answer from before.
  if (guardianChat?.unreadCount || (unread.data && !wasChatSeen)) alertTabs.add('chat');
  // Searches the full TABS, not the shortened list for the selector, so a screen opened on the
  // chat finds its content even while hasChat is still false. That and the type of active make the
  // "!" hold.
  const { Content } = TABS.find(({ key }) => key === active)!;

  function open(tab: TabKey) {
    setActive(tab);
    if (tab === 'chat') setChatSeen(true);
  }

  return (
    <Screen scroll={false} maxWidth={Infinity} header={<ChartHeader />}>
      {!chart ? (
        <MissingChart>
          <JoinButton chartId={chartId} />
        </MissingChart>
      ) : chart.isDeleted ? (
        <Notice icon="trash-outline" title="This chart was deleted" message="It can no longer be changed." />
      ) : (
        <>
          <OldDataLine since={oldSince} />
          <CompletedBanner />
          <DeletionBanner />
          <ReaderBanner />
          <UnsentLine chartId={chartId} />
          <Column background="surface">
            <Column maxWidth={FRAME_WIDTHS.text}>
              <TabSelector
                tabs={hasChat ? TABS : TABS.filter(({ key }) => key !== 'chat')}
                activeTab={active}
                onTabPress={(key) => open(key as TabKey)}
                alertTabs={alertTabs}
              />
            </Column>
          </Column>
          <BelowHeader>
            {(active === 'vitals' || active === 'treatments') && <GuardianBanner isPinned />}
            <Content key={active} />
          </BelowHeader>
        </>
      )}
    </Screen>
  );
}

/** Whether the care team or the guardian has written something that the user hasn't read. */
const unreadInChart = (chartId: string): Read<boolean> => ({
  name: ['chart-unread', chartId],
  // The answer is asked for one chart, and being in it at all counts as unread. The count itself
  // isn't used.
  load: async () => (await fetchChartThreadUnreadCounts([chartId])).has(chartId),
});

function JoinButton({ chartId }: { chartId: string }) {
  const { user, userProfile } = useAuth();
  const { isRefreshing, refresh } = useChart();
  async function join() {
    // Refreshes only after askToJoin gives a truthy answer. The new copy of the chart is what can
    // replace the missing one on screen.
    if (user && (await askToJoin({ chartId, userId: user.userId }))) await refresh();
  }
  return (
    userProfile?.charting && (
      <Button kind="secondary" label="Join the care team" busy={isRefreshing} onPress={() => void join()} />
    )
  );
}

/** The tabs fill what the header leaves, so nothing covers their top. Sheets still reach the device's edges. */
function BelowHeader({ children }: { children: ReactNode }) {
  // The same insets go out twice: whole through DeviceInsets, and with top set to 0 for the tabs.
  // With a top inset of 47, a tab would otherwise leave 47 points empty below the header.
  const insets = useSafeAreaInsets();
  return (
    <DeviceInsets value={insets}>
      <SafeAreaInsetsContext value={{ ...insets, top: 0 }}>{children}</SafeAreaInsetsContext>
    </DeviceInsets>
  );
}
