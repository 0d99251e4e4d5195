import { File } from 'expo-file-system';

import { openLocalFile } from '../device/localFile';

import type { FileRequest, FileAnswer } from './uploadFile';

/** Sends a file. The phone reads it piece by piece, so even a long film needs little memory. */
export async function sendFile({ url, uri, headers, onProgress, signal }: FileRequest): Promise<FileAnswer> {
  try {
    return await new File(uri).upload(url, {
      headers,
      signal,
      onProgress: ({ bytesSent, totalBytes }) => totalBytes > 0 && onProgress?.(bytesSent / totalBytes),
    });
  } catch (cause) {
    // The upload fails in the same way without the file as without a network. If the file is missing, opening it fails here
    // and says so.
    await openLocalFile(uri);
    throw new TypeError('Network request failed', { cause });
  }
}
