import { File } from 'expo-file-system';

export interface LocalFile {
  /** In bytes; null when the platform can't tell. */
  size: number | null;
  readBase64(): Promise<string>;
}

/** A file that the user picked or the app made, by its uri. */
export async function openLocalFile(uri: string): Promise<LocalFile> {
  const file = new File(uri);
  if (!file.exists) throw new Error('The file is no longer on this phone');
  return { size: file.size || null, readBase64: () => file.base64() };
}

/** Of a file that the app made for a moment. It may be gone already. */
export function dropLocalFile(uri: string): void {
  const file = new File(uri);
  if (file.exists) file.delete();
}
