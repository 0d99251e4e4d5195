import { whoWrites } from '../unsent/drafts';

import { authenticate, readDeviceSecurity } from './deviceAuth';
import { secureStore } from './secureStore';

/** The key from when all who share a phone had one signature. Nobody knows whose it is, so it is removed. */
const SHARED_KEY = 'sentrova_saved_provider_signature';
const ownKey = () => `${SHARED_KEY}_${whoWrites()}`;

export async function loadSavedSignature(): Promise<string | null> {
  return secureStore.get(ownKey()).catch(() => null);
}

/** Returns whether the signature was saved. */
export async function saveSignatureForLater(signature: string): Promise<boolean> {
  const key = ownKey();
  if (!(await isOwner('saveSignature'))) return false;
  return secureStore.set(key, signature).then(
    () => true,
    () => false,
  );
}

/** Null when there is no signature, or its owner doesn't confirm who they are. */
export async function applySavedSignatureWithAuth(): Promise<string | null> {
  await secureStore.remove(SHARED_KEY).catch(() => {});
  const signature = await loadSavedSignature();
  return signature && (await isOwner('useSignature')) ? signature : null;
}

export async function clearSavedSignature(): Promise<void> {
  await secureStore.remove(ownKey()).catch(() => {});
}

/** Whether the signature's owner confirms who they are. True on phones that can't recognize a finger or a face. */
async function isOwner(purpose: 'saveSignature' | 'useSignature'): Promise<boolean> {
  const { isAvailable } = await readDeviceSecurity();
  return !isAvailable || (await authenticate(purpose));
}
