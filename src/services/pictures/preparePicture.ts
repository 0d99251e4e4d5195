import { openLocalFile } from '../device/localFile';

import { openPicture } from './openPicture';
import type { LocalMedia } from './media';

const MAX_SIDE = 1600;
const MAX_BYTES = 400_000;
/**
 * These qualities are tried in turn until the picture is small enough. A crowd at night has so much grain that the first
 * won't do.
 */
const JPEG_QUALITIES = [0.7, 0.55, 0.4];
const SMALL_PNG_BYTES = 300_000;

/** The picture may be broken, or the phone has too little memory just now. */
export class UnopenedPicture extends Error {}

/**
 * Makes a picture ready to leave the device: small, and without what the camera wrote into it, such as the place. A GIF
 * stays as it is. So does a small PNG, since drawings and screenshots suffer as JPEG and hold no place.
 */
export async function preparePicture(picture: LocalMedia): Promise<LocalMedia> {
  if (picture.mimeType === 'image/gif') return picture;
  if (picture.mimeType === 'image/png') {
    const size = picture.size ?? (await openLocalFile(picture.uri)).size ?? Infinity;
    if (size <= SMALL_PNG_BYTES) return { ...picture, size };
  }

  const opened = await openPicture(picture.uri, MAX_SIDE).catch((cause: unknown) => {
    throw new UnopenedPicture("This picture can't be opened. Please choose another one.", { cause });
  });
  const { width, height, saveJpeg, close } = opened;
  try {
    let saved = { uri: '', size: Infinity };
    for (const quality of JPEG_QUALITIES) {
      if (saved.size > MAX_BYTES) saved = await saveJpeg(quality);
    }
    const name = `${picture.name.replace(/\.\w+$/, '') || 'photo'}.jpg`;
    return { ...saved, mimeType: 'image/jpeg', name, width, height };
  } finally {
    close();
  }
}
