import { File, Paths } from 'expo-file-system';

/** Writes a pasted picture into a file, since such a long text is slow to pass on. */
export async function keepPastedPicture(base64: string, name: string): Promise<string> {
  const file = new File(Paths.cache, name);
  file.write(base64, { encoding: 'base64' });
  return file.uri;
}
