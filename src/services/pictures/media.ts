/** A picture or a film on this device. */
export interface LocalMedia {
  uri: string;
  mimeType: string;
  name: string;
  width?: number;
  height?: number;
  /** In bytes, as far as it is known. */
  size?: number;
  /** Of a film. */
  durationMs?: number;
}

export type MediaKind = 'images' | 'videos';

const ENDINGS: Record<string, string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/gif': 'gif',
  'image/webp': 'webp',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'application/pdf': 'pdf',
};

export function endingOf(mimeType: string): string {
  return ENDINGS[mimeType] ?? mimeType.split('/').at(-1)!;
}
