import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';

const MAX_SIDE = 1600;
const JPEG_QUALITY = 0.7;

/**
 * Shrinks a picture before it is sent. A changed uri always names a new JPEG file; a picture that is small enough, or
 * that can't be read, keeps its own.
 */
export async function downscaleImage(uri: string): Promise<string> {
  try {
    const picture = ImageManipulator.manipulate(uri);
    const { width, height } = await picture.renderAsync();
    const longest = Math.max(width, height);
    if (longest <= MAX_SIDE) return uri;

    picture.resize({ width: Math.round((width * MAX_SIDE) / longest) });
    const smaller = await picture.renderAsync();
    return (await smaller.saveAsync({ format: SaveFormat.JPEG, compress: JPEG_QUALITY })).uri;
  } catch {
    return uri;
  }
}
