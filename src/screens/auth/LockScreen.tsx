import { useEffect, useState } from 'react';
import { Image, Keyboard } from 'react-native';

import { Column, Row } from '../../components/Box';
import { Button } from '../../components/Button';
import { FullCover } from '../../components/FullCover';
import { Icon } from '../../components/Icon';
import { Screen } from '../../components/Screen';
import { Text } from '../../components/Text';
import { Touchable } from '../../components/Touchable';
import { useAuth } from '../../contexts/AuthProvider';
import { useOnboarding } from '../../contexts/OnboardingProvider';
import { useSessionLock } from '../../contexts/SessionLockProvider';
import { getBiometricDisplayName, getBiometricIconName } from '../../lib/biometricType';
import { showAlert } from '../../services/alert';
import { useAppSettings } from '../../theme/AppSettings';
import { colors } from '../../theme/tokens';
import { PasswordUnlock } from './PasswordUnlock';

/** Covers the app until its user shows who they are. */
export function LockScreen() {
  const { biometric } = useOnboarding();
  const [choosesPassword, setChoosesPassword] = useState(false);
  const isKeyboardShown = useKeyboardShown();

  return (
    <FullCover>
      <Screen maxWidth={480}>
        <Column justify="center" gap="xl" style={{ flexGrow: 1 }}>
          <Column align="center" gap="md">
            <AppBadge />
            <Column align="center" gap="sm">
              <Row gap="sm">
                <Icon name="lock-closed" size={24} color={colors.hvRed} />
                <Text size="hero" weight="bold" color="textHeading" accessibilityRole="header">
                  Session Locked
                </Text>
              </Row>
              <Text color="textSecondary" align="center">
                Authenticate to access Sentrova
              </Text>
            </Column>
          </Column>
          {choosesPassword || !biometric.hasDeviceSecurity ? (
            <PasswordUnlock onUseDevice={() => setChoosesPassword(false)} />
          ) : (
            <DeviceUnlock onUsePassword={() => setChoosesPassword(true)} />
          )}
        </Column>
        {!isKeyboardShown && <SignOutButton />}
      </Screen>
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

function SignOutButton() {
  const { logout } = useAuth();
  const ask = () =>
    showAlert('Sign Out', 'Are you sure you want to sign out?', [
      { text: 'Cancel', style: 'cancel' },
      { text: 'Sign Out', style: 'destructive', onPress: () => void logout() },
    ]);
  return (
    <Touchable onPress={ask} style={{ alignItems: 'center' }}>
      <Text size="action" weight="semiBold" color="destructive">
        Sign Out
      </Text>
    </Touchable>
  );
}

function AppBadge() {
  const { logos, themeMode } = useAppSettings();
  const ownIcon =
    themeMode === 'dark'
      ? require('../../../assets/hv-icon-white.png')
      : require('../../../assets/icon-logo.png');
  return (
    <Column
      align="center"
      justify="center"
      background="card"
      border
      style={{ width: 112, height: 112, borderRadius: 56, overflow: 'hidden' }}
    >
      <Image
        source={logos.iconLogo ? { uri: logos.iconLogo } : ownIcon}
        resizeMode="contain"
        style={{ width: 72, height: 72 }}
      />
    </Column>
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
