import { useState } from 'react';

import { READER_LEVEL } from '@/api/feed/posts';
import type { ReportConfirmationRequest } from '@/api/home/reportConfirmations';
import { canMarkEnRoute } from '@/api/shifts/timing';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { MyChartsSection } from '@/components/charts/MyChartsSection';
import { UnfinishedChartsSection } from '@/components/charts/UnfinishedChartsSection';
import { ReaffirmInterestSection } from '@/components/marketplace/ReaffirmInterestSection';
import { FrameShare } from '@/components/screen/Columns';
import { STICKY_HEADER_FADE_HEIGHT } from '@/components/screen/StickyHeader';
import { useResponsive } from '@/components/screen/useResponsive';
import { ErrorState } from '@/components/states/ErrorState';
import { WrongClockLine } from '@/components/states/WrongClockLine';
import { useRefresh } from '@/contexts/data/useRefresh';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useOnceShown } from '@/lib/state/useOnceShown';
import { useServerNow } from '@/contexts/data/useServerNow';
import { whileSeen } from '@/lib/whileSeen';
import { useAppSettings } from '@/theme/AppSettings';

import { AlertStack } from './alerts/AlertStack';
import { useDashboardAlerts } from './alerts/useDashboardAlerts';
import { AttentionItemsSection } from './cards/AttentionItemsSection';
import { DashboardInfoCard } from './cards/DashboardInfoCard';
import { useOwnEvent } from './cards/homeReads';
import { MyTasksCard } from './cards/MyTasksCard';
import { SodEventCard } from './cards/SodEventCard';
import { useWelcome } from './cards/useWelcome';
import { WelcomeCard } from './cards/WelcomeCard';
import { EventModeBody } from './console/EventModeBody';
import { OtherCards } from './otherCards';
import { Sections } from './page/Sections';
import { Settled } from './page/Settled';
import type { Collapse } from './page/useCollapse';
import { ShiftCarousel, ShiftPager } from './shifts/ShiftCarousel';
import { shiftList } from './shifts/shiftList';
import { PendingReportConfirmationsCard } from './reports/PendingReportConfirmationsCard';
import { Shortcuts } from './Shortcuts';

/** The key of the console in both orders of the cards, so that turning a tablet closes nothing that was opened in it. */
const AT_WORK = 'work';

interface HomeCardsProps {
  collapse: Collapse;
  margin: number;
  maxWidth: number;
  /** Opens a report that waits for its check. */
  onReview: (report: ReportConfirmationRequest) => void;
}

/** The cards of the home page, in the order that fits the work and the window. */
export function HomeCards({ collapse, margin, maxWidth, onReview }: HomeCardsProps) {
  const { isTablet, isLandscape } = useResponsive();
  const level = useAuth().userProfile?.levelNumber ?? 0;
  const showInsidePerimeter = useAppSettings().dashboardPrefs.showInsidePerimeter && level >= READER_LEVEL;
  const { activeShift, shiftAtWork, upcomingShifts, isLoadingShift, couldNotLoadShifts, oldSince } =
    useShift();
  // Whoever was told before that they have no shifts keeps the photos, also while a later answer fails to come.
  const areShiftsUnknown = couldNotLoadShifts && !oldSince;
  // Some cards may come a moment after the shift.
  const isShown = useOnceShown();
  const now = useServerNow();
  const shifts = shiftList(activeShift, upcomingShifts, now);
  const [openCharts, setOpenCharts] = useState(0);
  const [inCare, setInCare] = useState(0);
  const [shown, setShown] = useState<string>();
  const { alerts, dismiss } = useDashboardAlerts();
  // Whoever works in a tent has to see who is coming, before all the patients who are there.
  const seesPatientsFirst = shiftAtWork !== null && !shiftAtWork.facilityId?.trim();
  const hasShifts = shifts.length > 0 || isLoadingShift;

  const running = isShown && <SodEventCard excludeEventIds={shifts.map(({ eventId }) => eventId)} />;
  const alertStack = <AlertStack alerts={alerts} onDismiss={dismiss} />;
  const attention = isShown && <AttentionItemsSection />;
  const patients = <Patients onCount={setInCare} />;
  const openOnes = isShown && <OpenCharts onCount={setOpenCharts} />;
  // Whoever has patients at their event isn't drawn to photos.
  const feed = isShown && !(shiftAtWork && inCare > 0) && <OtherCards place="feed" />;
  const greeting = <Greeting openCharts={openCharts} upcoming={shifts.length} />;
  const top = (
    <>
      <WrongClockLine />
      {isShown && <PendingReportConfirmationsCard onReview={onReview} />}
    </>
  );

  if (isTablet && isLandscape) {
    return (
      <Column gap="md">
        <Settled key={AT_WORK} maxWidth={maxWidth} onShown={() => setShown(AT_WORK)}>
          {top}
          <FrameShare value={0.5}>
            <Row gap="xl" align="start">
              <Column fill gap="md">
                {shiftAtWork && <EventModeBody shift={shiftAtWork} />}
                {shiftAtWork && alertStack}
                {isShown && <ReaffirmInterestSection />}
                {shiftAtWork ? (
                  <>
                    <OtherCards place="travel" />
                    {isShown && <MyTasksCard />}
                  </>
                ) : showInsidePerimeter && !areShiftsUnknown ? (
                  feed
                ) : (
                  greeting
                )}
              </Column>
              <Column fill gap="md">
                {!shiftAtWork && (
                  <>
                    {running}
                    {hasShifts && <ShiftPager shifts={shifts} />}
                    {alertStack}
                  </>
                )}
                {seesPatientsFirst && patients}
                {attention}
                {!seesPatientsFirst && patients}
                {openOnes}
                {shiftAtWork && <OtherCards place="surveys" />}
                <Shortcuts />
              </Column>
            </Row>
          </FrameShare>
          {shiftAtWork && (
            <>
              {running}
              {feed}
            </>
          )}
        </Settled>
      </Column>
    );
  }

  const carousel = !shiftAtWork && hasShifts && (
    <ShiftCarousel shifts={shifts} progress={collapse.progress} margin={margin} />
  );
  // People at work or about to set out look for their shift first, and its buttons mustn't move. Other cards come below it.
  const isDue = shifts[0] ? canMarkEnRoute(shifts[0], now) : isLoadingShift;
  const asked = (
    <>
      {isShown && <MyTasksCard />}
      {isShown && <ReaffirmInterestSection />}
      {!shiftAtWork && running}
    </>
  );
  const first = carousel ? 'shifts' : shiftAtWork ? AT_WORK : 'nothing';
  return (
    <Column gap="md">
      <Settled key={first} onShown={() => setShown(first)}>
        {carousel ? (
          <Column
            gap="md"
            onLayout={whileSeen(({ height }) => collapse.setEnd(height + STICKY_HEADER_FADE_HEIGHT))}
          >
            {top}
            {!isDue && asked}
            {carousel}
          </Column>
        ) : (
          top
        )}
        {shiftAtWork && (
          <FrameShare value={1}>
            <Row>
              <Column fill gap="md">
                <EventModeBody shift={shiftAtWork} />
              </Column>
            </Row>
          </FrameShare>
        )}
        {!hasShifts && (
          <>
            {asked}
            <Shortcuts />
            {greeting}
          </>
        )}
      </Settled>
      <Settled isHeldBack={shown !== first}>
        {shiftAtWork && (
          <>
            {alertStack}
            {seesPatientsFirst && patients}
            {attention}
            {!seesPatientsFirst && patients}
          </>
        )}
        {hasShifts && (isDue || !carousel) && asked}
        {!shiftAtWork && alertStack}
        <OtherCards place="travel" />
        <Sections
          sections={[
            ...(shiftAtWork
              ? [{ key: 'running', content: running }]
              : [{ key: 'attention', content: attention }]),
            {
              key: 'charts',
              hasLine: true,
              content: (
                <Column gap="lg">
                  {!shiftAtWork && patients}
                  {openOnes}
                </Column>
              ),
            },
            { key: 'surveys', hasLine: true, content: <OtherCards place="surveys" /> },
          ]}
        />
        {hasShifts && <Shortcuts />}
        {feed}
      </Settled>
    </Column>
  );
}

/** For people without a shift. On a tablet held sideways, it may also stand beside shifts that are still ahead. */
function Greeting({ openCharts, upcoming }: { openCharts: number; upcoming: number }) {
  const { user } = useAuth();
  const { couldNotLoadShifts, refreshCurrentShift } = useShift();
  const { isRefreshing, refresh } = useRefresh(refreshCurrentShift);
  const { isWanted, dismiss } = useWelcome();
  const firstName = user?.firstName || 'there';
  if (couldNotLoadShifts) {
    return (
      <Card pad={0}>
        <ErrorState onRetry={refresh} retrying={isRefreshing} />
      </Card>
    );
  }
  if (isWanted === undefined) return null;
  if (isWanted) return <WelcomeCard firstName={firstName} onDismiss={dismiss} />;
  return (
    <DashboardInfoCard
      firstName={firstName}
      unfinishedChartCount={openCharts}
      upcomingShiftCount={upcoming}
    />
  );
}

/** The user's patients at the event where they work. */
function Patients({ onCount }: { onCount: (count: number) => void }) {
  const { userProfile } = useAuth();
  const eventId = useOwnEvent();
  if (!userProfile?.charting || !eventId) return null;
  return <MyChartsSection eventId={eventId} horizontalPadding={0} onChartsLoaded={onCount} />;
}

/** The user's charts of earlier shifts that were left open. */
function OpenCharts({ onCount }: { onCount: (count: number) => void }) {
  const { userProfile } = useAuth();
  const eventId = useOwnEvent();
  if (!userProfile?.charting) return null;
  return <UnfinishedChartsSection excludeEventId={eventId} horizontalPadding={0} onCountChange={onCount} />;
}
