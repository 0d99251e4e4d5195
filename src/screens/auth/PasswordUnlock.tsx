import { useEffect, useState } from 'react';
import { TextInput } from 'react-native';

import { checkPassword } from '@/api/session/checkPassword';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { PasswordField } from '@/components/fields/PasswordField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { Text } from '@/components/basics/Text';
import { Remark } from '@/components/states/Remark';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { useSessionLock } from '@/contexts/session/SessionLockProvider';
import { getBiometricDisplayName } from '@/lib/biometricType';
import { colors } from '@/theme/tokens';

/** Opens the lock with the account's password. Phones without a PIN or biometrics offer no other way. */
export function PasswordUnlock({ onUseDevice }: { onUseDevice: () => void }) {
  const { user } = useAuth();
  const { biometric } = useOnboarding();
  const { unlock } = useSessionLock();
  const [password, setPassword] = useState('');
  const [checking, setChecking] = useState(false);
  const [error, setError] = useState<string | null>(null);
  const field = useFocusOnOpen();
  const biometricName = biometric.isAvailable ? getBiometricDisplayName(biometric.type) : null;

  // The keyboard closes while the password is checked, and is needed again after a wrong one.
  useEffect(() => {
    if (error) field.current?.focus();
  }, [error, field]);

  async function check() {
    if (!password.trim() || !user?.email) return;
    setError(null);
    setChecking(true);
    const refusal = await checkPassword(user.email, password);
    if (refusal === null) unlock();
    setError(refusal);
    setPassword('');
    setChecking(false);
  }

  return (
    <Column gap="md">
      {biometric.hasDeviceSecurity ? (
        <Button kind="plain" label={`← Use ${biometricName ?? 'passcode'} instead`} onPress={onUseDevice} />
      ) : (
        <Remark icon="information-circle" color={colors.hvBlue}>
          {`Set up a device PIN or ${biometricName ?? 'biometrics'} for faster unlock`}
        </Remark>
      )}
      <Column gap="md">
        {/* For the user name that a browser fills in with the password. Otherwise a field under the lock would get it. */}
        {globalThis.document && (
          <TextInput readOnly autoComplete="username" value={user?.email} style={{ display: 'none' }} />
        )}
        <PasswordField
          ref={field}
          label="Password"
          placeholder="Password"
          value={password}
          onChangeText={setPassword}
          readOnly={checking}
          returnKeyType="done"
          onSubmitEditing={check}
        />
        {error && (
          <Text role="alert" aria-live="polite" size="label" weight="medium" color="destructive">
            {error}
          </Text>
        )}
        <Button label="Unlock" busy={checking} disabled={!password.trim()} onPress={check} />
      </Column>
    </Column>
  );
}
