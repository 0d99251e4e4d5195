import { File, Paths } from 'expo-file-system';

/** Writes it where files are read from: a text of a picture's length is slow to hand on. */
export async function keepPastedPicture(base64: string, name: string): Promise<string> {
  const file = new File(Paths.cache, name);
  file.write(base64, { encoding: 'base64' });
  return file.uri;
}
