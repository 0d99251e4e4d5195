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
  /** Of the care team. Left out where it isn't known: it is looked up then. */
  isMine?: boolean;
  /** Whoever may look up charts reads a closed one without joining. */
  isCompleted?: boolean;
}

type Tab = 'details' | 'vitals' | 'treatments' | 'actions' | 'chat';

/** Opens a chart from a list. Who isn't on the patient's care team is asked to join it first. */
export function useOpenChart(): (chart: ChartToOpen, initialTab?: Tab) => Promise<void> {
  const { navigate } = useNavigation();
  const { user, userProfile } = useAuth();
  const userId = user?.userId ?? '';

  return async ({ chartId, patientName, isMine, isCompleted }, initialTab) => {
    const mayOpen =
      needsNoTeam(userProfile) ||
      (isCompleted && mayLookUpCharts(userProfile)) ||
      // Without a network the chart itself tells what it can.
      (isMine ?? (await isOnCareTeam(chartId, userId).catch(() => true))) ||
      (await askToJoin({ chartId, patientName, userId }));
    if (mayOpen) navigate('ChartDetail', { chartId, initialTab });
  };
}

/** Who documents nobody has no team to join: the chart itself says whether it is open to them. */
function needsNoTeam(profile: UserProfile | null): boolean {
  return profile !== null && (!profile.charting || writesInEveryChart(profile));
}
