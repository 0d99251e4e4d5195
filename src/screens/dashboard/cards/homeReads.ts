import { myActiveCharts, unfinishedCharts } from '@/api/charts/myCharts';
import { pendingReports } from '@/api/home/reportConfirmations';
import { activeSodEvents } from '@/api/home/runningEvents';
import { myTasks } from '@/api/home/tasks';
import { reaffirmations } from '@/api/marketplace/reads';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';

const RUNS_EVENTS_FROM = 3;
const LEADS_EVENTS_FROM = 4;
const RUNS_STORE_FROM = 5;

/** The event where somebody works, or to which they are on their way. */
export function useOwnEvent(): string | undefined {
  const { activeShift } = useShift();
  const isAtWork = activeShift?.status === 'checked_in' || activeShift?.status === 'in_route';
  return (isAtWork && activeShift.eventId) || undefined;
}

/** What the cards of the home page show. Null for cards that the user doesn't have. */
export function useHomeReads() {
  const { user, userProfile: profile } = useAuth();
  const eventId = useOwnEvent();
  const chartsOf = profile?.charting ? user?.userId : null;
  const runsEvents =
    profile && (profile.scheduling || profile.eventOps || profile.levelNumber >= RUNS_EVENTS_FROM);
  const runsStore = profile !== null && profile.uniformMgmt && profile.levelNumber >= RUNS_STORE_FROM;
  return {
    reports: runsEvents ? pendingReports : null,
    runningEvents: profile?.eventOps && profile.levelNumber >= LEADS_EVENTS_FROM ? activeSodEvents : null,
    tasks: user?.chatUserId ? myTasks(user.chatUserId, runsStore) : null,
    movedShifts: user?.userId ? reaffirmations(user.userId) : null,
    patients: chartsOf && eventId ? myActiveCharts(chartsOf, eventId) : null,
    openCharts: chartsOf ? unfinishedCharts(chartsOf) : null,
  };
}

/** The loads of the home page's cards. Cards without content take no room, so those that didn't load must be named. */
export function useMissingCards() {
  const reads = useHomeReads();
  return [
    { name: 'your patients', ...useLoadedOverScreens(reads.patients) },
    { name: 'open charts', ...useLoadedOverScreens(reads.openCharts) },
    { name: 'reports to confirm', ...useLoadedOverScreens(reads.reports) },
    { name: 'running events', ...useLoadedOverScreens(reads.runningEvents) },
    { name: 'your tasks', ...useLoadedOverScreens(reads.tasks) },
    { name: 'moved shifts', ...useLoadedOverScreens(reads.movedShifts) },
  ];
}
