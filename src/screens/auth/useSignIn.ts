import { useEffect, useState } from 'react';

import { useAuth } from '@/contexts/session/AuthProvider';
import { useOnboarding } from '@/contexts/session/OnboardingProvider';
import { getBiometricDisplayName } from '@/lib/biometricType';
import { explainError, messageOf } from '@/lib/text/errorText';
import { askFirst } from '@/services/ask';
import { getBiometricCredentials, saveBiometricCredentials } from '@/services/signIn/savedCredentials';

/** Signs in with a password or with biometrics, one at a time. The main screens then replace the sign-in screen. */
export function useSignIn() {
  const { login } = useAuth();
  const { biometric, authenticateWithBiometric, enableBiometric, disableBiometric } = useOnboarding();
  const [running, setRunning] = useState<'password' | 'biometric' | null>(null);
  const [error, setError] = useState<string | null>(null);
  /** The address of the account that biometrics open. */
  const [savedEmail, setSavedEmail] = useState<string>();
  useEffect(() => {
    getBiometricCredentials()
      .then((saved) => setSavedEmail(saved?.email))
      .catch(warn);
  }, []);

  async function signInWithPassword(email: string, password: string): Promise<void> {
    if (!email || !password) {
      setError('Please enter both email and password.');
      return;
    }
    setError(null);
    setRunning('password');
    try {
      await login(email, password);
      await prepareBiometric(email, password).catch(warn);
    } catch (failure) {
      setError(textOf(failure));
    }
    setRunning(null);
  }

  /** Saves the password, or offers to, so that the next sign-in can use biometrics. */
  async function prepareBiometric(email: string, password: string): Promise<void> {
    if (!biometric.isAvailable) return;
    if (!biometric.isEnabled) offerBiometric(email, password);
    else if (!(await getBiometricCredentials())) await saveBiometricCredentials(email, password);
  }

  function offerBiometric(email: string, password: string): void {
    const name = getBiometricDisplayName(biometric.type);
    async function enable() {
      if (await enableBiometric()) await saveBiometricCredentials(email, password);
    }
    askFirst(`Enable ${name}?`, `Sign in faster next time using ${name} instead of your password.`, {
      yes: 'Enable',
      no: 'Not Now',
      then: () => enable().catch(warn),
    });
  }

  async function signInWithBiometric(): Promise<void> {
    setError(null);
    setRunning('biometric');
    try {
      if (await authenticateWithBiometric()) setError(await signInWithSavedPassword());
    } catch (failure) {
      warn(failure);
    }
    setRunning(null);
  }

  /** Null when it worked, or else a text for the user. */
  async function signInWithSavedPassword(): Promise<string | null> {
    const saved = await getBiometricCredentials();
    if (!saved) return 'Please sign in with your password to set up biometric login.';
    try {
      await login(saved.email, saved.password);
      return null;
    } catch (failure) {
      // Without a network the server hasn't refused the saved password, so it stays.
      if (textOf(failure).includes('check your connection')) return textOf(failure);
      await disableBiometric();
      return 'Your password may have changed. Please sign in with your password.';
    }
  }

  return { running, error, savedEmail, signInWithPassword, signInWithBiometric };
}

function textOf(failure: unknown): string {
  return explainError(failure, 'An unexpected error occurred.');
}

function warn(failure: unknown): void {
  console.warn('[Login]', messageOf(failure));
}
