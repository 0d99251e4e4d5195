import { ImageManipulator, SaveFormat } from 'expo-image-manipulator';

const MAX_SIDE = 1600;
const JPEG_QUALITY = 0.7;

/**
 * Shrinks a picture before it is sent, and writes also a small one anew: the camera puts into it where it was taken.
 * Only what can't be read as a picture keeps its own uri.
 */
export async function downscaleImage(uri: string): Promise<string> {
  try {
    const picture = ImageManipulator.manipulate(uri);
    const { width, height } = await picture.renderAsync();
    const longest = Math.max(width, height);
    if (longest > MAX_SIDE) picture.resize({ width: Math.round((width * MAX_SIDE) / longest) });
    const sent = await picture.renderAsync();
    return (await sent.saveAsync({ format: SaveFormat.JPEG, compress: JPEG_QUALITY })).uri;
  } catch {
    return uri;
  }
}
