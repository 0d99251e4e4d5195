import { useEffect } from 'react';

import { useStatusInk } from '@/components/basics/useColor';
import { logOpening } from '@/contexts/charts/protocols';
import type { ScreenProps } from '@/lib/navigation/routes';
import { Remark } from '@/components/states/Remark';

import type { ChartRoutes } from '../routes';
import { Meanwhile, PendingProtocol } from './PendingProtocol';

const PURPLE = '#a855f7';

export function CodePurpleWizard({ route }: ScreenProps<ChartRoutes, 'CodePurpleWizard'>) {
  const { chartId } = route.params;
  useEffect(() => logOpening(chartId, 'code_purple'), [chartId]);
  return (
    <PendingProtocol
      title="CODE PURPLE"
      color={PURPLE}
      banner={<PrivacyBanner />}
      heading="Workflow Pending"
      state="The Code Purple workflow steps are being defined by Halvoric clinical operations."
      announcement="Once finalized, this screen will provide:"
      plans={[
        'Privacy-sensitive documentation workflow',
        'Appropriate personnel notification',
        'Chain of custody documentation',
        'Supervisor escalation pathway',
        'Required regulatory notifications',
      ]}
    >
      <Meanwhile
        hasIcon
        title="In the meantime"
        text="Follow your organization's existing Code Purple protocol. Document events in the Treatment Notes field and notify the appropriate supervisor directly."
      />
    </PendingProtocol>
  );
}

function PrivacyBanner() {
  return (
    <Remark isStrong icon="shield-checkmark-outline" color={useStatusInk(PURPLE)}>
      Privacy-sensitive protocol — access logged
    </Remark>
  );
}
