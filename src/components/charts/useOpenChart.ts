import { useNavigation } from '@react-navigation/native';

import { mayLookUpCharts } from '@/api/charts/chartLookup';
import { isOnCareTeam } from '@/api/charts/eventCharts';
import { writesInEveryChart } from '@/api/charts/rules/clinicalLead';
import type { UserProfile } from '@/api/userProfile';
import { useAuth } from '@/contexts/session/AuthProvider';

import { askToJoin } from './careTeamGate';

export interface ChartToOpen {
  chartId: string;
  patientName?: string;
  /** Whether the user is on the patient's care team. If this is left out, the server is asked. */
  isMine?: boolean;
  /**
   * Whether the chart is completed. People who may look up charts can read a completed one without joining the care team.
   */
  isCompleted?: boolean;
}

type Tab = 'details' | 'vitals' | 'treatments' | 'actions' | 'chat';

/** Opens a chart from a list. Users who need to be on the patient's care team and aren't are asked to join it first. */
export function useOpenChart(): (chart: ChartToOpen, initialTab?: Tab) => Promise<void> {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  const userId = user?.userId ?? '';

  return async ({ chartId, patientName, isMine, isCompleted }, initialTab) => {
    const mayOpen =
      needsNoTeam(userProfile) ||
      (isCompleted && mayLookUpCharts(userProfile)) ||
      // Without a network, nobody can look up the care team. The chart then opens and shows what the phone has.
      (isMine ?? (await isOnCareTeam(chartId, userId).catch(() => true))) ||
      (await askToJoin({ chartId, patientName, userId }));
    if (mayOpen) navigate('ChartDetail', { chartId, initialTab });
  };
}

/**
 * Users of a high level write in every chart. Users who don't document patients can't join a care team: the chart's own
 * screen checks whether they may read it.
 */
function needsNoTeam(profile: UserProfile | null): boolean {
  return profile !== null && (!profile.charting || writesInEveryChart(profile));
}
