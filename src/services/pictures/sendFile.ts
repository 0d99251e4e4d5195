import { File } from 'expo-file-system';

import type { FileRequest, FileAnswer } from './uploadFile';

/** The phone reads the file piece by piece, so a long film needs no memory. */
export async function sendFile({ url, uri, headers, onProgress, signal }: FileRequest): Promise<FileAnswer> {
  return new File(uri).upload(url, {
    headers,
    signal,
    onProgress: ({ bytesSent, totalBytes }) => totalBytes > 0 && onProgress?.(bytesSent / totalBytes),
  });
}
