import type { LocalFile } from './localFile';

/** Picked files are blobs in a browser, which reads them by their address. */
export async function openLocalFile(uri: string): Promise<LocalFile> {
  const blob = await (await fetch(uri)).blob();
  return { size: blob.size, type: blob.type, readBase64: () => toBase64(blob) };
}

function toBase64(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result).replace(/^.*?,/, ''));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

export function dropLocalFile(uri: string): void {
  URL.revokeObjectURL(uri);
}

/** Nothing to do: recordings are gone when the page is closed. */
export async function dropLostRecordings(): Promise<void> {}

/** Nothing: a page goes on while the camera is open. */
export async function findTakenFile(): Promise<string | null> {
  return null;
}
