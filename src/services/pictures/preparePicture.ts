import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';

import { openLocalFile } from '../device/localFile';

import type { LocalMedia } from './media';

const LONGEST_SIDE = 1600;
const JPEG_QUALITY = 0.7;
const SMALL_PNG_BYTES = 300_000;

/**
 * Makes a picture ready to leave the device: small, and without what the camera wrote into it, such as the place. A
 * small PNG stays one, since drawings and screenshots suffer as JPEG and hold no place.
 */
export async function preparePicture(picture: LocalMedia): Promise<LocalMedia> {
  if (picture.mimeType === 'image/gif') return picture;
  const original = await ImageManipulator.manipulate(picture.uri).renderAsync();
  const longest = Math.max(original.width, original.height);
  const isSmall = longest <= LONGEST_SIDE;
  if (picture.mimeType === 'image/png' && isSmall) {
    const size = picture.size ?? (await openLocalFile(picture.uri)).size ?? Infinity;
    if (size <= SMALL_PNG_BYTES) return { ...picture, size };
  }

  const scale = isSmall ? 1 : LONGEST_SIDE / longest;
  const [width, height] = [original.width, original.height].map((side) => Math.round(side * scale));
  const shown = isSmall
    ? original
    : await ImageManipulator.manipulate(picture.uri).resize({ width, height }).renderAsync();
  const saved = await shown.saveAsync({ format: SaveFormat.JPEG, compress: JPEG_QUALITY });
  const { size } = await openLocalFile(saved.uri);
  return {
    uri: saved.uri,
    mimeType: 'image/jpeg',
    name: `${picture.name.replace(/\.\w+$/, '') || 'photo'}.jpg`,
    width,
    height,
    size: size ?? undefined,
  };
}
