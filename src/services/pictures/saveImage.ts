import { showAlert } from '../alert';

import { shareImage } from './shareImage';

export const IMAGE_DOWNLOAD_MIN_LEVEL = 3;

const ENDINGS = ['png', 'gif', 'webp', 'heic', 'jpg'];

export function canDownloadImages(userLevel: unknown): boolean {
  return typeof userLevel === 'number' && userLevel >= IMAGE_DOWNLOAD_MIN_LEVEL;
}

/** Lets the user save a picture, on a phone through its share sheet. Tells them if that fails. */
export async function saveImageToDevice(
  url: string,
  userLevel: unknown,
  { mimeType }: { mimeType?: string } = {},
): Promise<boolean> {
  if (!canDownloadImages(userLevel) || !url) return false;
  try {
    const address = url.startsWith('//') ? `https:${url}` : url;
    await shareImage(address, `image-${Date.now()}.${guessExtension(address, mimeType)}`);
    return true;
  } catch {
    showAlert('Could not save image', 'The image could not be downloaded. Please try again.', [
      { text: 'OK' },
    ]);
    return false;
  }
}

export function guessExtension(url: string, mimeType?: string): string {
  const type = mimeType?.toLowerCase().replace('jpeg', 'jpg');
  const ending = url.split('?')[0]!.split('#')[0]!.split('.').at(-1)!.toLowerCase().replace('jpeg', 'jpg');
  return ENDINGS.find((known) => type?.includes(known)) ?? ENDINGS.find((known) => ending === known) ?? 'jpg';
}
