import { File, Paths } from 'expo-file-system';

/** Writes it where files are read from: a text of a picture's length is slow to hand on. */
export async function keepPastedPicture(dataUri: string): Promise<string> {
  const file = new File(Paths.cache, `pasted-${Date.now()}.png`);
  file.write(dataUri.replace(/^.*?,/, ''), { encoding: 'base64' });
  return file.uri;
}
