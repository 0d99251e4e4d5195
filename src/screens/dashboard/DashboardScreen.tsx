import { Column, Row } from '@/components/basics/Box';
import { MyChartsSection } from '@/components/charts/MyChartsSection';
import { UnfinishedChartsSection } from '@/components/charts/UnfinishedChartsSection';
import { ActiveIncidentBanner } from '@/components/crew/ActiveIncidentBanner';
import { AssignmentBannerRow } from '@/components/crew/assignment/AssignmentBannerRow';
import { ReaffirmInterestSection } from '@/components/marketplace/ReaffirmInterestSection';
import { Screen } from '@/components/screen/Screen';
import { Text } from '@/components/basics/Text';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { WrongClockLine } from '@/components/states/WrongClockLine';
import { RunningAdminTimesheet } from '@/components/timesheets/RunningAdminTimesheet';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { useRefresh } from '@/contexts/data/useRefresh';
import { useOnceShown } from '@/lib/state/useOnceShown';

import { NextShift } from './NextShift';
import { OtherCards, reloadOtherCards } from './otherCards';
import { ReceivePatient } from './ReceivePatient';
import { Shortcuts } from './Shortcuts';

/** Home: what the signed-in person needs next. */
export function DashboardScreen() {
  const { user, userProfile } = useAuth();
  const { refreshCurrentShift, oldSince } = useShift();
  const { isRefreshing, refresh } = useRefresh(() => {
    reloadOtherCards();
    return refreshCurrentShift();
  });
  const isShown = useOnceShown();
  const name = user?.firstName;

  return (
    <Screen maxWidth={FRAME_WIDTHS.wide} onRefresh={refresh} refreshing={isRefreshing} oldSince={oldSince}>
      <Column>
        <Text size="hero" weight="bold" color="textHeading" heading={2} maxFontSizeMultiplier={1.3}>
          {name ? `${greeting()}, ${name}` : greeting()}
        </Text>
        <Row justify="between">
          <Text color="textQuiet">{userProfile?.role}</Text>
          <OtherCards place="header" />
        </Row>
      </Column>
      <WrongClockLine />
      <CrewBanner />
      <ReceivePatient />
      <RunningAdminTimesheet marginTop={0} />
      {isShown && <ReaffirmInterestSection />}
      <Row wrap gap="lg" align="start">
        <NextShift />
        <Shortcuts />
      </Row>
      <OtherCards place="travel" />
      {userProfile?.charting && <Charts />}
      <OtherCards place="surveys" />
      <OtherCards place="feed" />
    </Screen>
  );
}

/** The patients of the shift that is worked, and those of earlier ones whose charts were left open. */
function Charts() {
  const { activeShift } = useShift();
  const isShown = useOnceShown();
  const isAtWork = activeShift?.status === 'checked_in' || activeShift?.status === 'in_route';
  const eventId = (isAtWork && activeShift.eventId) || undefined;
  return (
    <>
      {eventId && <MyChartsSection eventId={eventId} horizontalPadding={0} />}
      {isShown && <UnfinishedChartsSection excludeEventId={eventId} horizontalPadding={0} />}
    </>
  );
}

/** Where the crew terminal stands. */
function CrewBanner() {
  const { setSheetOpen } = useActiveAssignment();
  return (
    <>
      <ActiveIncidentBanner marginTop={0} onPress={() => setSheetOpen(true)} />
      <AssignmentBannerRow marginTop={0} enableFlagdown />
    </>
  );
}

function greeting(): string {
  const hour = new Date().getHours();
  if (hour < 5 || hour >= 18) return 'Good evening';
  return hour < 12 ? 'Good morning' : 'Good afternoon';
}
