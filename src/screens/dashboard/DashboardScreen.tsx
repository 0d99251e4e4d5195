import { Column, Row } from '../../components/basics/Box';
import { ActiveIncidentBanner } from '../../components/crew/ActiveIncidentBanner';
import { AssignmentBannerRow } from '../../components/crew/assignment/AssignmentBannerRow';
import { Screen } from '../../components/screen/Screen';
import { Text } from '../../components/basics/Text';
import { FRAME_WIDTHS } from '../../components/screen/frameWidths';
import { WrongClockLine } from '../../components/states/WrongClockLine';
import { RunningAdminTimesheet } from '../../components/timesheets/RunningAdminTimesheet';
import { useActiveAssignment } from '../../contexts/crew/ActiveAssignmentProvider';
import { useAuth } from '../../contexts/session/AuthProvider';
import { useShift } from '../../contexts/shifts/ShiftProvider';
import { useRefresh } from '../../contexts/data/useRefresh';
import { NextShift } from './NextShift';
import { Shortcuts } from './Shortcuts';

/** Home: what the signed-in person needs next. */
export function DashboardScreen() {
  const { user, userProfile } = useAuth();
  const { refreshCurrentShift, oldSince } = useShift();
  const { isRefreshing, refresh } = useRefresh(refreshCurrentShift);
  const name = user?.firstName;

  return (
    <Screen maxWidth={FRAME_WIDTHS.wide} onRefresh={refresh} refreshing={isRefreshing} oldSince={oldSince}>
      <Column>
        <Text size="hero" weight="bold" color="textHeading" heading={2}>
          {name ? `${greeting()}, ${name}` : greeting()}
        </Text>
        <Text color="textQuiet">{userProfile?.role}</Text>
      </Column>
      <WrongClockLine />
      <CrewBanner />
      <RunningAdminTimesheet marginTop={0} />
      <Row wrap gap="lg" align="start">
        <NextShift />
        <Shortcuts />
      </Row>
    </Screen>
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
