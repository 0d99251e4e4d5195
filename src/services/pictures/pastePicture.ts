import { getImageAsync, hasImageAsync } from 'expo-clipboard';

import type { LocalMedia } from './media';
import { keepPastedPicture } from './pastedFile';

/** Whether the clipboard has a picture. False if it doesn't say. */
export async function hasCopiedPicture(): Promise<boolean> {
  try {
    // Browsers that don't know this permission would ask the user each time, or never answer. Here they fail.
    await navigator.permissions?.query({ name: 'clipboard-read' as PermissionName });
    return await hasImageAsync();
  } catch {
    return false;
  }
}

/** The copied picture, or null when there is none or it can't be read. */
export async function pastePicture(): Promise<LocalMedia | null> {
  try {
    const copied = await getImageAsync({ format: 'png' });
    if (!copied) return null;
    const name = `clipboard_${Date.now()}.png`;
    const uri = await keepPastedPicture(copied.data.replace(/^data:image\/[\w.+-]+;base64,/, ''), name);
    return { uri, mimeType: 'image/png', name, ...copied.size };
  } catch {
    return null;
  }
}
