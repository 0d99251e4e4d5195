/*
 * Shows the settings switch for biometric sign-in and asks for the password before anything is
 * turned on. The switch's position comes from the onboarding context, while the local `step`
 * decides whether the dialog is open and whether the switch can be used. Turning on leads through
 * the dialog to `enable`, which saves the email and password for later sign-ins. Turning off goes
 * straight to the context.
 */
import { useState } from 'react';

import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { PasswordField } from '@/components/fields/PasswordField';
import { Dialog } from '@/components/overlays/Dialog';
import { Text } from '@/components/basics/Text';
import { useAuth } from '@/contexts/session/AuthProvider';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { getBiometricDisplayName, getBiometricIconName } from '@/lib/biometricType';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { saveBiometricCredentials } from '@/services/signIn/savedCredentials';

import { SettingsSwitchRow } from './SettingsRow';

/** Turns the sign-in by finger or face on and off. */
export function BiometricRow() {
  const { user } = useAuth();
  const { biometric, enableBiometric, disableBiometric } = useOnboarding();
  // Turning on takes the step from `idle` to `password` to `working` and back; turning off skips
  // `password`. Each step but `idle` disables the switch, so no second toggle starts while one is
  // running.
  const [step, setStep] = useState<'idle' | 'password' | 'working'>('idle');
  const name = getBiometricDisplayName(biometric.type);

  async function enable(password: string) {
    setStep('working');
    try {
      // The order matters: an empty password stops here before `enableBiometric` is called, and
      // the credentials are saved only after that call has succeeded.
      if (password && (await enableBiometric()) && user?.email) {
        await saveBiometricCredentials(user.email, password);
      }
    } catch (error) {
      console.warn('[Settings] Enabling biometric sign-in failed:', messageOf(error));
      showAlert('Error', 'Failed to enable biometric login. Please try again.');
    }
    // Success, refusal and failure all arrive here, since the catch above doesn't rethrow. Without
    // this the switch would stay disabled.
    setStep('idle');
  }

  async function disable() {
    setStep('working');
    await disableBiometric();
    setStep('idle');
  }

  return (
    <>
      <SettingsSwitchRow
        icon={getBiometricIconName(biometric.type, true)}
        title={`Biometric Login (${name})`}
        subtitle={`Sign in with ${name} instead of typing your password`}
        value={biometric.isEnabled}
        disabled={step !== 'idle'}
        onValueChange={(on) => (on ? setStep('password') : void disable())}
      />
      {step === 'password' && <PasswordDialog onCancel={() => setStep('idle')} onEnable={enable} />}
    </>
  );
}

interface PasswordDialogProps {
  onCancel: () => void;
  onEnable: (password: string) => void;
}

function PasswordDialog({ onCancel, onEnable }: PasswordDialogProps) {
  const [password, setPassword] = useState('');
  return (
    <Dialog title="Enter Your Password" onClose={onCancel}>
      <Text color="textSecondary">
        Your password is needed to set up biometric login. It will be stored securely on this device.
      </Text>
      <PasswordField
        label="Password"
        placeholder="Password"
        value={password}
        onChangeText={setPassword}
        autoFocus
        returnKeyType="done"
        onSubmitEditing={() => onEnable(password)}
      />
      <Row gap="sm" justify="end">
        <Button kind="plain" label="Cancel" onPress={onCancel} />
        <Button label="Enable" onPress={() => onEnable(password)} />
      </Row>
    </Dialog>
  );
}
