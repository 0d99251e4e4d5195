import {
  authenticateAsync,
  AuthenticationType,
  cancelAuthenticate,
  getEnrolledLevelAsync,
  hasHardwareAsync,
  isEnrolledAsync,
  SecurityLevel,
  supportedAuthenticationTypesAsync,
} from 'expo-local-authentication';

import type { BiometricType } from '@/lib/biometricType';

export interface DeviceSecurity {
  /** Whether the phone can recognize its user by finger or face, and has been set up for it. */
  isAvailable: boolean;
  type: BiometricType;
  /** Whether the phone has at least a PIN, a pattern or a password. */
  hasDeviceSecurity: boolean;
}

export async function readDeviceSecurity(): Promise<DeviceSecurity> {
  const [hasHardware, isEnrolled, level] = await Promise.all([
    hasHardwareAsync(),
    isEnrolledAsync(),
    getEnrolledLevelAsync(),
  ]);
  const isAvailable = hasHardware && isEnrolled;
  return {
    isAvailable,
    type: isAvailable ? await readBiometricType() : 'none',
    hasDeviceSecurity: level >= SecurityLevel.SECRET,
  };
}

async function readBiometricType(): Promise<BiometricType> {
  const kinds = await supportedAuthenticationTypesAsync();
  if (kinds.includes(AuthenticationType.FACIAL_RECOGNITION)) return 'faceid';
  return kinds.includes(AuthenticationType.FINGERPRINT) ? 'touchid' : 'none';
}

const PROMPTS = {
  enable: {
    promptMessage: 'Verify your identity to enable biometric login',
    fallbackLabel: 'Use passcode',
    cancelLabel: 'Cancel',
  },
  signIn: {
    promptMessage: 'Sign in to Sentrova',
    fallbackLabel: 'Use passcode',
    cancelLabel: 'Use password',
  },
  unlock: { promptMessage: 'Unlock Sentrova', cancelLabel: 'Use password' },
  saveSignature: { promptMessage: 'Authenticate to save your signature', cancelLabel: 'Cancel' },
  digitalId: {
    promptMessage: 'Verify your identity to view your Digital ID',
    fallbackLabel: 'Use Passcode',
    cancelLabel: 'Cancel',
  },
  useSignature: { promptMessage: 'Authenticate to use saved signature', cancelLabel: 'Cancel' },
};

/** Asks for the finger, the face or the phone's own code. False when the user cancels or isn't recognized. */
export async function authenticate(purpose: keyof typeof PROMPTS): Promise<boolean> {
  return (await authenticateOrTell(purpose)) === 'confirmed';
}

/** Nobody can tap a button under an open question. So after this long, the last one is over, or Android has lost it. */
const LOST_AFTER_MS = 2000;
let askedAt = 0;
let endedQuestions = 0;

/** Like `authenticate`, but tells a "Cancel" from a failure. */
export async function authenticateOrTell(
  purpose: keyof typeof PROMPTS,
): Promise<'confirmed' | 'cancelled' | 'failed'> {
  // Once Android has lost a question, it refuses all later ones until that one is ended (expo 10693).
  if (Date.now() - askedAt > LOST_AFTER_MS) {
    endedQuestions += 1;
    // Only Android knows this call.
    await cancelAuthenticate().catch(() => {});
  }
  askedAt = Date.now();
  const endedBefore = endedQuestions;
  const answer = await authenticateAsync({
    ...PROMPTS[purpose],
    disableDeviceFallback: false,
    // Samsung's phones lose a question when the user doesn't confirm their recognized face (expo 16705).
    requireConfirmation: false,
  });
  // Whoever asked the lost question has gone on since.
  if (endedQuestions !== endedBefore) return new Promise(() => {});
  if (answer.success) return 'confirmed';
  return answer.error === 'user_cancel' ? 'cancelled' : 'failed';
}
