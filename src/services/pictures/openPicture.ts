import { Image } from 'expo-image';
import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';

import { openLocalFile } from '../device/localFile';

export interface OpenPicture {
  width: number;
  height: number;
  saveJpeg(quality: number): Promise<{ uri: string; size: number }>;
  /** Frees its memory, of which a phone has little for large pictures. */
  close(): void;
}

/** Opens a picture, turned upright, and shrinks it if a side is longer than `longestSide`. */
export async function openPicture(uri: string, longestSide: number): Promise<OpenPicture> {
  let source = ImageManipulator.manipulate(uri);
  let picture = await source.renderAsync().catch(async () => {
    source.release();
    source = ImageManipulator.manipulate(await loadSmaller(uri, longestSide));
    return source.renderAsync();
  });
  const { width, height } = picture;
  if (Math.max(width, height) > longestSide) {
    picture.release();
    source.resize(width > height ? { width: longestSide } : { height: longestSide });
    picture = await source.renderAsync();
  }
  return {
    width: picture.width,
    height: picture.height,
    async saveJpeg(quality) {
      const saved = await picture.saveAsync({ format: SaveFormat.JPEG, compress: quality });
      return { uri: saved.uri, size: (await openLocalFile(saved.uri)).size ?? 0 };
    },
    close() {
      picture.release();
      source.release();
    },
  };
}

/**
 * Makes a picture smaller while it is read, as some phones can't open a large photo that was taken sideways. This leaves a
 * copy on the phone and can't take animated pictures, so it is only for pictures that don't open otherwise.
 */
const loadSmaller = (uri: string, longestSide: number) =>
  Image.loadAsync(uri, { maxWidth: longestSide, maxHeight: longestSide });
