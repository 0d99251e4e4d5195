import { useEffect, useState } from 'react';

import type { BiometricType } from '@/lib/biometricType';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { authenticateOrTell, readDeviceSecurity } from '@/services/device/deviceAuth';

interface IdentityGate {
  state: 'checking' | 'locked' | 'unlocked';
  kind: BiometricType;
  isAuthenticating: boolean;
  authenticate: () => Promise<void>;
}

/** A phone that can check a finger or a face does so before the digital ID shows, and after another screen covered it. */
export function useIdentityGate(isInFront: boolean, onGiveUp: () => void): IdentityGate {
  const [state, setState] = useState<IdentityGate['state']>('checking');
  const [kind, setKind] = useState<BiometricType>('none');
  const [isAuthenticating, setAuthenticating] = useState(false);

  useEffect(() => {
    readDeviceSecurity().then(
      ({ isAvailable, type }) => {
        setKind(type);
        setState(isAvailable ? 'locked' : 'unlocked');
      },
      (error) => {
        console.warn('[DigitalID] Error checking biometrics:', messageOf(error));
        setState('unlocked');
      },
    );
  }, []);
  if (!isInFront && kind !== 'none' && state === 'unlocked') setState('locked');

  async function authenticate() {
    if (isAuthenticating) return;
    setAuthenticating(true);
    try {
      const answer = await authenticateOrTell('digitalId');
      if (answer === 'confirmed') setState('unlocked');
      else if (answer === 'cancelled') onGiveUp();
      else {
        showAlert('Authentication Failed', 'Unable to verify your identity. Please try again.', [
          { text: 'Cancel', style: 'cancel', onPress: onGiveUp },
          { text: 'Try Again' },
        ]);
      }
    } catch (error) {
      console.warn('[DigitalID] Authentication error:', messageOf(error));
      showAlert('Error', 'Authentication failed. Please try again.');
    } finally {
      setAuthenticating(false);
    }
  }
  return { state, kind, isAuthenticating, authenticate };
}
