import { secureStore } from '../device/secureStore';

const EMAIL_KEY = 'sentrova_bio_email';
const PASSWORD_KEY = 'sentrova_bio_password';

/** Stores what signing in by fingerprint or face needs. */
export async function saveBiometricCredentials(email: string, password: string): Promise<void> {
  await secureStore.set(EMAIL_KEY, email);
  await secureStore.set(PASSWORD_KEY, password);
}

export async function getBiometricCredentials(): Promise<{ email: string; password: string } | null> {
  const email = await secureStore.get(EMAIL_KEY);
  const password = await secureStore.get(PASSWORD_KEY);
  return email && password ? { email, password } : null;
}

/**
 * The stored credentials, if they belong to this email. Several people may share the phone, and only one of them signs in by
 * finger.
 */
export async function getBiometricCredentialsOf(email: string): ReturnType<typeof getBiometricCredentials> {
  const saved = await getBiometricCredentials();
  return saved?.email.toLowerCase() === email.toLowerCase() ? saved : null;
}

/** Call this after a sign-in or a reset, so that signing in by finger uses the new password. */
export async function renewBiometricCredentials(email: string, password: string): Promise<void> {
  if (await getBiometricCredentialsOf(email)) await saveBiometricCredentials(email, password);
}

export async function clearBiometricCredentials(): Promise<void> {
  await secureStore.remove(EMAIL_KEY);
  await secureStore.remove(PASSWORD_KEY);
}
