import { getImageAsync, hasImageAsync } from 'expo-clipboard';

import { keepPastedPicture } from './pastedFile';
import type { LocalMedia } from './media';
import { preparePicture } from './preparePicture';

/** The copied picture, or null when something else or nothing was copied. */
export async function pastePicture(): Promise<LocalMedia | null> {
  if (!(await hasImageAsync().catch(() => false))) return null;
  const copied = await getImageAsync({ format: 'png' }).catch(() => null);
  if (!copied) return null;
  const uri = await keepPastedPicture(copied.data);
  const { width, height } = copied.size;
  return preparePicture({ uri, mimeType: 'image/png', name: 'pasted.png', width, height });
}
