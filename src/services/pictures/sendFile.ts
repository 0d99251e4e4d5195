import { File } from 'expo-file-system';

import { openLocalFile } from '../device/localFile';

import type { FileRequest, FileAnswer } from './uploadFile';

/** The phone reads the file piece by piece, so a long film needs no memory. */
export async function sendFile({ url, uri, headers, onProgress, signal }: FileRequest): Promise<FileAnswer> {
  try {
    return await new File(uri).upload(url, {
      headers,
      signal,
      onProgress: ({ bytesSent, totalBytes }) => totalBytes > 0 && onProgress?.(bytesSent / totalBytes),
    });
  } catch (cause) {
    // It fails alike without the file and without a network, in the system's own words. Without the file, this does too.
    await openLocalFile(uri);
    throw new TypeError('Network request failed', { cause });
  }
}
