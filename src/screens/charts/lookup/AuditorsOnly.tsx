import { useNavigation } from '@react-navigation/native';
import type { ReactNode } from 'react';

import { mayLookUpCharts } from '@/api/charts/chartLookup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Notice } from '@/components/states/Notice';
import { useAuth } from '@/contexts/session/AuthProvider';

/** For users who aren't auditors, the children aren't drawn, and so ask the server for nothing. */
export function AuditorsOnly({ children }: { children: ReactNode }) {
  const navigation = useNavigation();
  const { userProfile } = useAuth();
  if (mayLookUpCharts(userProfile)) return children;
  return (
    <Screen header={<ScreenHeader title="Chart Lookup" onBack={navigation.goBack} />}>
      <Notice
        icon="lock-closed"
        title="Restricted"
        message="Chart Lookup is available only to QA/QI staff with chart auditing access. If you need access, contact your event-ops lead."
      />
    </Screen>
  );
}
