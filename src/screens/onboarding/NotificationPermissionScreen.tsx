import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { colors } from '@/theme/tokens';

import { PermissionButtons } from './PermissionButtons';
import { PictureCircle } from './PictureCircle';
import { StepFrame } from './StepFrame';

interface NotificationPermissionScreenProps {
  onContinue: () => void;
  onSkip: () => void;
}

export function NotificationPermissionScreen({ onContinue, onSkip }: NotificationPermissionScreenProps) {
  const { permissions, requestNotificationPermission } = useOnboarding();
  return (
    <StepFrame
      picture={<PhoneWithNotification />}
      title={'Get alerts when you\nneed them most'}
      text="Enable notifications so you don't miss shift updates, dispatch messages, and important operational alerts."
      buttons={
        <PermissionButtons
          state={permissions.notifications}
          askLabel="Allow Notifications"
          grantedLabel="Notifications Enabled"
          ask={requestNotificationPermission}
          onContinue={onContinue}
          onSkip={onSkip}
        />
      }
    />
  );
}

function PhoneWithNotification() {
  return (
    <PictureCircle badge={{ icon: 'notifications', color: colors.hvRed, hasDot: true }}>
      <Column
        align="center"
        background="background"
        border="textSecondary"
        style={{ width: 110, height: 154, borderRadius: 18, borderWidth: 3 }}
      >
        <Column background="textSecondary" style={{ width: 30, height: 5, marginTop: 7, borderRadius: 3 }} />
      </Column>
      <Row
        pad="sm"
        gap="sm"
        background="surface"
        border
        style={{
          position: 'absolute',
          top: 70,
          width: 180,
          borderRadius: 14,
          boxShadow: '0 6px 18px #00000040',
        }}
      >
        <Column center radius="sm" background={colors.hvRed} style={{ width: 32, height: 32 }}>
          <Icon name="medical" size={18} color={colors.white} />
        </Column>
        <Column fill>
          <Text size="caption" weight="bold" allowFontScaling={false} numberOfLines={1}>
            Shift Update
          </Text>
          <Text size="tiny" color="textSecondary" allowFontScaling={false} numberOfLines={1}>
            Your shift at Pier 9…
          </Text>
        </Column>
      </Row>
    </PictureCircle>
  );
}
