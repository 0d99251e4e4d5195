import { Directory, File, Paths } from 'expo-file-system';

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

/** Of these nothing tells any more: the app ended while somebody spoke. One that is being made has just been written to. */
export async function dropLostRecordings(): Promise<void> {
  const folder = new Directory(Paths.cache, 'Audio');
  for (const file of folder.exists ? folder.list() : []) {
    if (file instanceof File && (file.modificationTime ?? Infinity) < Date.now() - 60_000) file.delete();
  }
}
