import { useEffect } from 'react';

import { Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useStatusInk } from '@/components/basics/useColor';
import { logOpening } from '@/contexts/charts/protocols';
import type { ScreenProps } from '@/lib/navigation/routes';
import { tint } from '@/theme/tint';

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
  const ink = useStatusInk(PURPLE);
  return (
    <Row gap={12} pad="md" radius="md" background={tint(PURPLE, '10')} border={tint(PURPLE, '40')}>
      <Icon name="shield-checkmark-outline" color={ink} />
      <Text fill weight="semiBold" color={ink}>
        Privacy-sensitive protocol — access logged
      </Text>
    </Row>
  );
}
