import { secureStore } from '../device/secureStore';

const EMAIL_KEY = 'sentrova_bio_email';
const PASSWORD_KEY = 'sentrova_bio_password';

/** For signing in by fingerprint or face. */
export async function saveBiometricCredentials(email: string, password: string): Promise<void> {
  await secureStore.set(EMAIL_KEY, email);
  await secureStore.set(PASSWORD_KEY, password);
}

export async function getBiometricCredentials(): Promise<{ email: string; password: string } | null> {
  const email = await secureStore.get(EMAIL_KEY);
  const password = await secureStore.get(PASSWORD_KEY);
  return email && password ? { email, password } : null;
}

export async function clearBiometricCredentials(): Promise<void> {
  await secureStore.remove(EMAIL_KEY);
  await secureStore.remove(PASSWORD_KEY);
}
