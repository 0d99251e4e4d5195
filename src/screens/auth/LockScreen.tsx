import { useEffect, useState } from 'react';
import { Keyboard } from 'react-native';

import { Column, Disc, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { Icon } from '@/components/basics/Icon';
import { Logo } from '@/components/basics/Logo';
import { CallNumberAlert } from '@/components/crew/alerts/CallNumberAlert';
import { FullCover } from '@/components/overlays/FullCover';
import { FRAME_WIDTHS } from '@/components/screen/frameWidths';
import { Screen } from '@/components/screen/Screen';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { SHOWN_WHEN_LOCKED, useSignOut } from '@/components/useSignOut';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { useSessionLock } from '@/contexts/session/SessionLockProvider';
import { getBiometricDisplayName, getBiometricIconName } from '@/lib/biometricType';
import { holdAlerts } from '@/services/alertQueue';
import { useAppSettings } from '@/theme/AppSettings';
import { colors } from '@/theme/tokens';

import { PasswordUnlock } from './PasswordUnlock';

/** Covers the app until somebody unlocks it or signs out. */
export function LockScreen() {
  const { user } = useAuth();
  const { biometric } = useOnboarding();
  const [choosesPassword, setChoosesPassword] = useState(false);
  const isKeyboardShown = useKeyboardShown();
  const signOut = useSignOut();
  useEffect(() => holdAlerts(SHOWN_WHEN_LOCKED), []);
  // The keyboard closes only after the cover has opened. So the cover knows which field had the focus, and returns it there.
  useEffect(() => Keyboard.dismiss(), []);

  return (
    <FullCover isLock>
      <Screen maxWidth={FRAME_WIDTHS.narrow}>
        <Column justify="center" gap="xl" style={{ flexGrow: 1 }}>
          <Column align="center" gap="md">
            <AppBadge />
            <Column align="center" gap="sm">
              <Row gap="sm">
                <Icon name="lock-closed" size={24} color={colors.hvRed} />
                <Text size="hero" weight="bold" color="textHeading" heading={1}>
                  Session Locked
                </Text>
              </Row>
              <Text color="textSecondary" align="center">
                Authenticate to access Sentrova
              </Text>
              {/* Names the account, as the lock also opens for other people who share the device. */}
              {user?.email && (
                <Text size="note" color="textSecondary" align="center">
                  Signed in as {user.email}
                </Text>
              )}
            </Column>
          </Column>
          {choosesPassword || !biometric.hasDeviceSecurity ? (
            <PasswordUnlock onUseDevice={() => setChoosesPassword(false)} />
          ) : (
            <DeviceUnlock onUsePassword={() => setChoosesPassword(true)} />
          )}
        </Column>
        {!isKeyboardShown && (
          <TextButton
            label="Sign Out"
            color="destructive"
            style={{ alignItems: 'center' }}
            onPress={signOut}
          />
        )}
      </Screen>
      <CallNumberAlert />
    </FullCover>
  );
}

function DeviceUnlock({ onUsePassword }: { onUsePassword: () => void }) {
  const { biometric, authenticateWithDeviceAuth } = useOnboarding();
  const { unlock } = useSessionLock();
  const name = biometric.isAvailable ? getBiometricDisplayName(biometric.type) : 'passcode';
  return (
    <Column gap="sm">
      <Button
        icon={biometric.isAvailable ? getBiometricIconName(biometric.type) : 'keypad-outline'}
        label={`Unlock with ${name}`}
        onPress={async () => {
          if (await authenticateWithDeviceAuth()) unlock();
        }}
      />
      <Button kind="plain" label="Use password instead" onPress={onUsePassword} />
    </Column>
  );
}

function AppBadge() {
  const { logos } = useAppSettings();
  return (
    <Disc size={112} background="card" border style={{ overflow: 'hidden' }}>
      <Logo size={72} custom={logos.iconLogo} />
    </Disc>
  );
}

function useKeyboardShown(): boolean {
  const [isShown, setShown] = useState(Keyboard.isVisible());
  useEffect(() => {
    const listeners = [
      Keyboard.addListener('keyboardDidShow', () => setShown(true)),
      Keyboard.addListener('keyboardDidHide', () => setShown(false)),
    ];
    return () => listeners.forEach((listener) => listener.remove());
  }, []);
  return isShown;
}
