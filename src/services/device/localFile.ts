import { Directory, File, Paths } from 'expo-file-system';

export interface LocalFile {
  /** In bytes; null when the platform can't tell. */
  size: number | null;
  /** Its MIME type, in a browser. */
  type?: string;
  readBase64(): Promise<string>;
}

/** Opens a file that the user picked or the app made. */
export async function openLocalFile(uri: string): Promise<LocalFile> {
  const file = new File(uri);
  if (!file.exists) throw new Error('The file is no longer on this phone');
  return { size: file.size || null, readBase64: () => file.base64() };
}

/** Deletes a file that the app made for a moment, if it is still there. */
export function dropLocalFile(uri: string): void {
  const file = new File(uri);
  if (file.exists) file.delete();
}

/**
 * Deletes recordings that were lost when the app ended while somebody spoke. A recording that is still going on has just
 * been written to, and stays.
 */
export async function dropLostRecordings(): Promise<void> {
  const folder = new Directory(Paths.cache, 'Audio');
  for (const file of folder.exists ? folder.list() : []) {
    if (file instanceof File && (file.modificationTime ?? Infinity) < Date.now() - 60_000) file.delete();
  }
}

/** The address of what the camera has stored last since then. Null if the user took nothing: the camera's file is empty. */
export async function findTakenFile(since: number): Promise<string | null> {
  const folder = new Directory(Paths.cache, 'ImagePicker');
  let newest: File | null = null;
  for (const file of folder.exists ? folder.list() : []) {
    if (!(file instanceof File) || !file.size || timeOf(file) < since) continue;
    if (!newest || timeOf(file) > timeOf(newest)) newest = file;
  }
  return newest && newest.uri;
}

const timeOf = (file: File) => file.modificationTime ?? 0;
