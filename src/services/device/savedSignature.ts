import { authenticate, readDeviceSecurity } from './deviceAuth';
import { secureStore } from './secureStore';

/** One signature for the phone, whoever signs in on it. */
const KEY = 'sentrova_saved_provider_signature';

export async function loadSavedSignature(): Promise<string | null> {
  return secureStore.get(KEY).catch(() => null);
}

/** False when it was not saved. */
export async function saveSignatureForLater(signature: string): Promise<boolean> {
  if (!(await isOwner('saveSignature'))) return false;
  return secureStore.set(KEY, signature).then(
    () => true,
    () => false,
  );
}

/** Null when there is none, and when its owner doesn't show up. */
export async function applySavedSignatureWithAuth(): Promise<string | null> {
  const signature = await loadSavedSignature();
  return signature && (await isOwner('useSignature')) ? signature : null;
}

export async function clearSavedSignature(): Promise<void> {
  await secureStore.remove(KEY).catch(() => {});
}

/** Asks for a finger or a face on phones that know one. */
async function isOwner(purpose: 'saveSignature' | 'useSignature'): Promise<boolean> {
  const { isAvailable } = await readDeviceSecurity();
  return !isAvailable || (await authenticate(purpose));
}
