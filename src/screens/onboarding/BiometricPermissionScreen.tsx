import { useEffect, useEffectEvent, useState } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Spinner } from '@/components/basics/Spinner';
import { Text } from '@/components/basics/Text';
import { getBiometricDisplayName, getBiometricIconName, type BiometricType } from '@/lib/biometricType';
import { messageOf } from '@/lib/text/errorText';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { authenticate, readDeviceSecurity } from '@/services/device/deviceAuth';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';

import { StepFrame } from './StepFrame';

const ANSWER_LIMIT_MS = 3000;

const REASONS: { icon: IconName; text: string }[] = [
  { icon: 'flash', text: 'Sign in instantly without typing your password' },
  { icon: 'shield-checkmark', text: 'Protect your Digital ID with biometric verification' },
  { icon: 'lock-closed', text: 'Your biometric data stays on your device' },
];

interface BiometricPermissionScreenProps {
  /** Called once the user wants biometrics and has shown who they are. */
  onContinue: (enabled: true) => void;
  onSkip: () => void;
}

export function BiometricPermissionScreen({ onContinue, onSkip }: BiometricPermissionScreenProps) {
  const type = useBiometricType(onSkip);
  const [busy, setBusy] = useState(false);

  if (type === null) {
    return (
      <Column fill center>
        <Spinner size="large" color={colors.hvRed} />
      </Column>
    );
  }

  const name = getBiometricDisplayName(type);
  const icon = getBiometricIconName(type);

  async function enable() {
    setBusy(true);
    try {
      if (await authenticate('enable')) onContinue(true);
      else setBusy(false);
    } catch (error) {
      console.warn('[Biometric] Error:', messageOf(error));
      setBusy(false);
    }
  }

  return (
    <StepFrame
      picture={<IconDisc icon={icon} color={colors.hvRed} size={120} />}
      title={`Enable ${name}`}
      text={`Use ${name} to quickly and securely sign in to Sentrova and access your Digital ID.`}
      buttons={
        <>
          <Button icon={icon} label={`Enable ${name}`} busy={busy} onPress={enable} />
          <Button kind="plain" label="Not now" disabled={busy} onPress={onSkip} />
        </>
      }
    >
      <Column gap="md" style={{ alignSelf: 'stretch' }}>
        {REASONS.map((reason) => (
          <Reason key={reason.icon} {...reason} />
        ))}
      </Column>
    </StepFrame>
  );
}

function Reason({ icon, text }: { icon: IconName; text: string }) {
  return (
    <Row gap="md">
      <Column center radius="md" background={tint(colors.hvRed, '26')} style={{ width: 44, height: 44 }}>
        <Icon name={icon} size={22} color={colors.hvRed} />
      </Column>
      <Text fill>{text}</Text>
    </Row>
  );
}

/** The phone's kind of biometrics; null until the phone has told. If it has none or never tells, the step is passed over. */
function useBiometricType(onMissing: () => void): BiometricType | null {
  const [type, setType] = useState<BiometricType | null>(null);
  const passOver = useEffectEvent(onMissing);
  useEffect(() => {
    let isShowing = true;
    withTimeLimit(readDeviceSecurity(), ANSWER_LIMIT_MS, 'The device')
      .catch((error) => console.warn('[Biometric] Error checking:', messageOf(error)))
      .then((security) => {
        if (!isShowing) return;
        if (security?.isAvailable) setType(security.type);
        else passOver();
      });
    return () => {
      isShowing = false;
    };
  }, []);
  return type;
}
