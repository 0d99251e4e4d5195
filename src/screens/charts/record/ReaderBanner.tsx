/*
 * Compares the signed-in user with the chart's care team and shows a banner to those who are
 * outside it. Users with charting in their profile also get a button to join. After joining, the
 * refreshed chart lists them in its team, and the banner goes away by itself.
 */
import { writesInEveryChart } from '@/api/charts/rules/clinicalLead';
import { Button } from '@/components/basics/Button';
import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { askToJoin } from '@/components/charts/careTeamGate';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useAuth } from '@/contexts/session/AuthProvider';

import { RecordBanner } from './RecordBanner';

/** Tells users who may not document every patient that they aren't on this patient's care team. */
export function ReaderBanner() {
  const { chart, isCompleted, refresh } = useChart();
  const { user, userProfile } = useAuth();
  // A completed chart shows no invitation to join, as it is read-only. Waiting for the profile
  // keeps the banner from flashing up for users who may write in every chart.
  if (!chart || isCompleted || !user || !userProfile) return null;
  const { userId } = user;
  if (writesInEveryChart(userProfile) || chart.patientCareTeam.includes(userId)) return null;

  async function join(chartId: string, patientName: string) {
    // Without the refresh, the chart on screen would keep its old team and the banner would stay.
    if (await askToJoin({ chartId, patientName, userId })) await refresh();
  }
  return (
    <RecordBanner color="alert">
      <Row gap="sm" style={{ flexGrow: 1, flexBasis: 180, minHeight: 44 }}>
        <Icon name="eye-outline" size={24} color="alert" />
        <Text fill weight="medium">
          {`You aren't on this patient's care team.${userProfile.charting ? ' Join before you document.' : ''}`}
        </Text>
      </Row>
      {userProfile.charting && (
        <Button kind="secondary" label="Join" onPress={() => void join(chart.id, chart.patientRecord)} />
      )}
    </RecordBanner>
  );
}
